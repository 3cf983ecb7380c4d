// Code that the client downloads is run only if the studio released it. Such a file ends with an
// Ed25519 signature of everything before it, 64 bytes long:
//
//     if (const auto code = released_content(file)) run(*code);
//
// The key to check it with is built in: `cmake -DCLIENT_RELEASE_KEY=<64 hexadecimal digits>`.
// Without a key nothing counts as released.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>

namespace client {

extern std::string release_key;  // hexadecimal digits

// The content without its signature; none when the studio didn't sign it.
std::optional<std::span<const std::uint8_t>> released_content(std::span<const std::uint8_t> file);

}  // namespace client
