// `Waiters<T>`: those who wait for something that is on its way, by its key.
//
//     if (waiting.add(key, widget)) start_loading(key);       // the first one starts it
//     for (auto& widget : waiting.take(key)) serve(widget);   // it has come, or has failed
//
// A key is on its way from its first `add` or `expect` until `take`, which is the only way out:
// so whoever is served may ask for the same key anew.
#pragma once

#include <algorithm>
#include <string>
#include <unordered_map>
#include <vector>

namespace client {

template <typename T>
class Waiters {
public:
    // Both answer whether the key wasn't on its way before.
    bool expect(const std::string& key) { return lists_.try_emplace(key).second; }
    bool add(const std::string& key, T waiter) {
        const auto [list, is_new] = lists_.try_emplace(key);
        list->second.push_back(std::move(waiter));
        return is_new;
    }

    bool coming(const std::string& key) const { return lists_.contains(key); }
    std::vector<T> waiting(const std::string& key) const {
        const auto list = lists_.find(key);
        return list == lists_.end() ? std::vector<T>() : list->second;
    }
    bool waits(const std::string& key, const T& waiter) const {
        const auto list = lists_.find(key);
        return list != lists_.end() && std::ranges::count(list->second, waiter) > 0;
    }
    void remove(const std::string& key, const T& waiter) {
        const auto list = lists_.find(key);
        if (list != lists_.end()) std::erase(list->second, waiter);
    }

    std::vector<T> take(const std::string& key) {
        auto list = lists_.extract(key);
        return list ? std::move(list.mapped()) : std::vector<T>();
    }

private:
    std::unordered_map<std::string, std::vector<T>> lists_;
};

}  // namespace client
