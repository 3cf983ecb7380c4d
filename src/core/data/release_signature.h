// Code that the client downloads is run only if the studio released it. The file's last line says
// so, signed with the studio's key (`native/release_line.h`):
//
//     const auto released = released_code(file, "/misc/android/zyn.bytes");
//     if (released) run(released->code);
//
// The key to check it with is built in: `cmake -DCLIENT_RELEASE_KEY=<64 hexadecimal digits>`.
// `tools/release_signer` makes it, and signs. Without a key no native code counts as released, and
// scripts run as they come.
//
// The signature promises that whoever holds the studio's key released exactly this content, as this
// resource and with this version. So nobody else on the way can have a program run here, pass one
// package off as another, or put an older release in place of a newer one.
//
// It doesn't promise that there is nothing newer: who is on the way can keep updates back, or send
// the settings of an earlier launch answer again. Nor does it cover pictures, maps, models and the
// lists of files: only a launch service that is asked over https vouches for these. A key belongs
// to one game, since the signature doesn't name the game.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "core/data/bytes.h"

namespace client {

extern std::string release_key;  // hexadecimal digits

struct ReleasedCode {
    std::span<const std::uint8_t> code;  // the file without its last line
    int version = 0;
};

// None when the studio didn't release the file as the resource with that path.
std::optional<ReleasedCode> released_code(std::span<const std::uint8_t> file,
                                          std::string_view path);

// Whether a downloaded script or package of scripts may be run.
bool may_run_script(std::span<const std::uint8_t> file, std::string_view path);

}  // namespace client
