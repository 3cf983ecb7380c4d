// `NameTable`: gives each name a small number, the same for the life of the process. Any thread.
#pragma once

#include <deque>
#include <mutex>
#include <string>
#include <string_view>
#include <unordered_map>

namespace engine {

class NameTable {
public:
    int number(std::string_view name) {
        const std::lock_guard lock(mutex_);
        const auto found = numbers_.find(name);
        if (found != numbers_.end()) return found->second;
        names_.emplace_back(name);
        const int number = static_cast<int>(names_.size()) - 1;
        numbers_.emplace(names_.back(), number);
        return number;
    }

    // Empty for a number that was never given.
    const std::string& name(int number) const {
        static const std::string none;
        const std::lock_guard lock(mutex_);
        const auto index = static_cast<std::size_t>(number);
        return index < names_.size() ? names_[index] : none;
    }

    int size() const {
        const std::lock_guard lock(mutex_);
        return static_cast<int>(names_.size());
    }

private:
    mutable std::mutex mutex_;
    std::deque<std::string> names_;  // its texts never move, so that the map can look into them
    std::unordered_map<std::string_view, int> numbers_;
};

}  // namespace engine
