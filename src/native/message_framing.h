// How messages lie in the byte stream between client and game server: the length in bytes as a
// little-endian 32-bit number, then the message. Empty messages are messages too.
#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "native/byte_queue.h"

namespace native {

// A peer that announces a longer one is not speaking this protocol.
inline constexpr std::uint32_t kMostMessageBytes = 1 << 20;

void append_message(ByteQueue& stream, std::span<const std::uint8_t> message);

// The next whole message at the front of the stream, which it is taken from; none until enough has
// arrived, and never again once the stream is broken.
std::optional<std::span<const std::uint8_t>> take_message(ByteQueue& stream);

// Whether the stream goes on with a message that is too long.
bool is_broken(const ByteQueue& stream);

}  // namespace native
