/*
 * Judges a file by its extension alone, put in small letters and looked up in a fixed list; the
 * content is never read, and no extension means no picture.
 */
#include "tools/picture_name.h"

#include <algorithm>
#include <cctype>
#include <string>

namespace tools {

bool is_named_as_picture(const std::filesystem::path& file) {
    constexpr std::string_view kEndings[]{".png", ".jpg", ".jpeg", ".webp", ".bmp",
                                          ".gif", ".tga", ".tif",  ".tiff"};
    std::string ending = file.extension();
    std::ranges::transform(ending, ending.begin(), [](unsigned char c) { return std::tolower(c); });
    return std::ranges::find(kEndings, ending) != std::end(kEndings);
}

}  // namespace tools
