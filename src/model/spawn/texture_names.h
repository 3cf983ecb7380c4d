// How the assets of a model's material are named after their bundles.
#pragma once

#include <string>
#include <string_view>

#include "core/files/file_name.h"

namespace client {

// "hero_coat" for "hero_coat_mat".
inline std::string material_name_in(std::string_view resName) {
    constexpr std::string_view kMark = "_mat";
    std::string name(bare_file_name(resName));
    for (std::size_t at = 0; (at = name.find(kMark, at)) != name.npos;)
        name.erase(at, kMark.size());
    return name;
}

// "wool" for "wool_png".
inline std::string texture_name_in(std::string_view path) {
    constexpr std::size_t kEnding = 4;
    const std::string_view name = bare_file_name(path);
    return std::string(name.substr(0, name.size() < kEnding ? 0 : name.size() - kEnding));
}

}  // namespace client
