/*
 * Puts a length before each outgoing message and cuts incoming bytes back into messages. A length
 * beyond the limit blocks the queue for good, since nothing is dropped from it then.
 */
#include "native/message_framing.h"

#include <cstring>

namespace native {
namespace {

constexpr std::size_t kHeader = sizeof(std::uint32_t);

std::optional<std::uint32_t> announced(std::span<const std::uint8_t> stream) {
    if (stream.size() < kHeader) return std::nullopt;
    std::uint32_t length;
    std::memcpy(&length, stream.data(), kHeader);
    return length;
}

}  // namespace

void append_message(ByteQueue& stream, std::span<const std::uint8_t> message) {
    const auto length = static_cast<std::uint32_t>(message.size());
    const std::span<std::uint8_t> room = stream.room(kHeader + message.size());
    std::memcpy(room.data(), &length, kHeader);
    std::copy_n(message.data(), message.size(), room.data() + kHeader);
    stream.added(kHeader + message.size());
}

std::optional<std::span<const std::uint8_t>> take_message(ByteQueue& stream) {
    const std::span<const std::uint8_t> bytes = stream.bytes();
    const std::optional<std::uint32_t> length = announced(bytes);
    // The subtraction can't wrap: there is a length only when the header's four bytes are there.
    if (!length || is_broken(stream) || bytes.size() - kHeader < *length) return std::nullopt;
    // The view was made before this and is used after it, so dropping must leave the bytes in
    // place.
    stream.drop(kHeader + *length);
    return bytes.subspan(kHeader, *length);
}

bool is_broken(const ByteQueue& stream) {
    return announced(stream.bytes()).value_or(0) > kMostMessageBytes;
}

}  // namespace native
