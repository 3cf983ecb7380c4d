// `is_named_as_picture`: finds the pictures that would be left out without a word. Writers and the
// game know one by the end of its name: ".png" or ".jpg", in small letters.
//
//     if (is_unread(file) && is_named_as_picture(file)) refuse(file, kPictureNames);
#pragma once

#include <filesystem>
#include <string_view>

namespace tools {

// Whether an author would take the file for a picture: "apple.PNG" and "apple.bmp" too.
bool is_named_as_picture(const std::filesystem::path& file);

inline constexpr std::string_view kPictureNames =
    R"(a picture has to be PNG or JPEG here, and to end in ".png" or ".jpg")";

}  // namespace tools
