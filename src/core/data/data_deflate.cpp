#include "core/data/data_deflate.h"

#include <limits>

#include "native/deflate.h"

namespace client {
namespace {

constexpr std::size_t kMost = std::numeric_limits<std::int32_t>::max();

}  // namespace

std::optional<std::vector<std::uint8_t>> DataDeflate::Deflate(std::span<const std::uint8_t> plain) {
    // What deflate stores at worst: the data, a few bytes for each block, header and trailer.
    const std::size_t room = plain.size() + plain.size() / 1000 + 64;
    if (room > kMost) return std::nullopt;
    std::vector<std::uint8_t> packed(room);
    const std::int32_t length =
        native::Deflate(packed.data(), static_cast<std::int32_t>(room), plain.data(),
                        static_cast<std::int32_t>(plain.size()));
    if (length < 0) return std::nullopt;
    packed.resize(static_cast<std::size_t>(length));
    return packed;
}

bool DataDeflate::Inflate(std::span<const std::uint8_t> packed, std::span<std::uint8_t> plain) {
    if (packed.size() > kMost || plain.size() > kMost) return false;
    return native::Inflate(packed.data(), static_cast<std::int32_t>(packed.size()), plain.data(),
                           static_cast<std::int32_t>(plain.size())) >= 0;
}

}  // namespace client
