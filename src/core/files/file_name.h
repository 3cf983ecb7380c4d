// The names in a path, whichever way its slashes lean:
//
//     file_name("ui/hero.png")           hero.png
//     bare_file_name("ui/hero.png")      hero, which is also how assets are named after their files
#pragma once

#include <string_view>

namespace client {

inline std::string_view file_name(std::string_view path) {
    return path.substr(path.find_last_of("/\\") + 1);
}

inline std::string_view bare_file_name(std::string_view path) {
    const std::string_view name = file_name(path);
    return name.substr(0, name.rfind('.'));
}

}  // namespace client
