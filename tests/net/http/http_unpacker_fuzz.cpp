// Any packed answer, cut into pieces of any size, unpacks as it does in one piece. The first byte
// is the pieces' length; an odd one is for "gzip".

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <vector>

#include "net/http/http_unpacker.h"

namespace {

using Bytes = std::vector<std::uint8_t>;

// None when it is damaged or ends early.
std::optional<Bytes> unpacked(const char* encoding, std::span<const std::uint8_t> packed,
                              std::size_t piece) {
    client::HttpUnpacker unpacker(encoding);
    Bytes plain;
    const auto take = [&plain](std::span<const std::uint8_t> bytes) {
        plain.insert(plain.end(), bytes.begin(), bytes.end());
        return true;
    };
    while (!packed.empty()) {
        const auto next = packed.first(std::min(piece, packed.size()));
        packed = packed.subspan(next.size());
        if (!unpacker.write(next, take)) return {};
    }
    if (!unpacker.is_whole()) return {};
    return plain;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size == 0) return 0;
    const char* const encoding = data[0] % 2 ? "gzip" : "deflate";
    const std::span packed(data + 1, size - 1);
    if (unpacked(encoding, packed, data[0] + 1) != unpacked(encoding, packed, size)) std::abort();
    return 0;
}
