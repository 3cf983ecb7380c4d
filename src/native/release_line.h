// How the studio marks the code that it releases, as its writer and the client share it. The file
// ends with one more line, which Lua takes for a comment and the package reader passes over:
//
//     --released /scriptspak/android/game.pak 12 <signature>
//
// It names the resource that the file is, and its version. The signature is an Ed25519 signature of
// everything before it, as 128 hexadecimal digits.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace native {

constexpr std::string_view kReleaseMark = "\n--released ";
constexpr std::size_t kSignatureDigits = 128;

// What stands between a file's content and the signature.
inline std::string release_line(std::string_view path, int version) {
    return std::string(kReleaseMark).append(path) + ' ' + std::to_string(version) + ' ';
}

// What the Lua part of a launch answer is released as, and the member of the JSON part that has its
// line.
constexpr std::string_view kLaunchSettings = "/launch", kLaunchMember = "lua_release";

// Whether the client runs a resource as scripts.
inline bool holds_scripts(std::string_view path) {
    return path.ends_with(".lua") || path.ends_with(".pak");
}

}  // namespace native
