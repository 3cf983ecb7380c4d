// The program's options, each `--key=value`. Others are ignored.
#pragma once

#include <algorithm>
#include <cstdlib>
#include <string>
#include <string_view>

namespace client {

class Options {
public:
    Options(int count, char** words) : count_(count), words_(words) {}

    std::string text(std::string_view key, std::string_view otherwise = "") const {
        for (int i = 1; i < count_; ++i) {
            std::string_view word = words_[i];
            if (!word.starts_with("--")) continue;
            word.remove_prefix(2);
            if (word.starts_with(key) && word.substr(key.size()).starts_with('=')) {
                return std::string(word.substr(key.size() + 1));
            }
        }
        return std::string(otherwise);
    }

    bool has(std::string_view word) const {
        return std::find(words_ + 1, words_ + count_, word) != words_ + count_;
    }

    int number(std::string_view key, int otherwise) const {
        const std::string found = text(key);
        return found.empty() ? otherwise : std::atoi(found.c_str());
    }

private:
    int count_;
    char** words_;
};

}  // namespace client
