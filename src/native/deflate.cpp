/*
 * Runs zlib over the caller's two buffers in a single `Z_FINISH` call for each direction. Only
 * `Z_STREAM_END` counts as success, so too little room and damaged or truncated input all end as
 * failure.
 */
#include "native/deflate.h"

#include <zlib.h>

namespace native {
namespace {

// zlib refuses a null address even for no bytes at all.
std::uint8_t nothing;

// A null address must come with a length of 0, as only one shared byte stands behind the
// replacement.
template <typename Byte>
Byte* address(Byte* bytes) {
    return bytes ? bytes : &nothing;
}

z_stream stream(const std::uint8_t* in, std::int32_t inLen, std::uint8_t* out,
                std::int32_t outLen) {
    // The zeroed allocator fields make zlib use its own default allocation.
    z_stream z{};
    z.next_in = const_cast<Bytef*>(address(in));
    z.avail_in = static_cast<uInt>(inLen);
    z.next_out = address(out);
    z.avail_out = static_cast<uInt>(outLen);
    return z;
}

}  // namespace

std::int32_t Deflate(std::uint8_t* compr, std::int32_t comprLen, const std::uint8_t* uncompr,
                     std::int32_t uncomprLen) {
    // A negative length would become a huge unsigned one in `stream`.
    if (comprLen < 0 || uncomprLen < 0) return -1;
    z_stream z = stream(uncompr, uncomprLen, compr, comprLen);
    if (deflateInit(&z, 1) != Z_OK) return -1;
    const bool complete = deflate(&z, Z_FINISH) == Z_STREAM_END;
    // Frees zlib's state after a failure too; `avail_out` can still be read afterwards.
    deflateEnd(&z);
    return complete ? comprLen - static_cast<std::int32_t>(z.avail_out) : -1;
}

std::int32_t Inflate(const std::uint8_t* compr, std::int32_t comprLen, std::uint8_t* uncompr,
                     std::int32_t uncomprLen) {
    if (comprLen < 0 || uncomprLen < 0) return -1;
    const bool complete = inflated_length({compr, static_cast<std::size_t>(comprLen)},
                                          {uncompr, static_cast<std::size_t>(uncomprLen)})
                              .has_value();
    // Plain data of 100 bytes in a buffer of 256 gives 256 here, whereas `inflated_length` gives
    // 256 - 156 = 100.
    return complete ? uncomprLen : -1;
}

std::optional<std::size_t> inflated_length(std::span<const std::uint8_t> packed,
                                           std::span<std::uint8_t> plain) {
    z_stream z = stream(packed.data(), static_cast<std::int32_t>(packed.size()), plain.data(),
                        static_cast<std::int32_t>(plain.size()));
    if (inflateInit(&z) != Z_OK) return std::nullopt;
    const bool complete = inflate(&z, Z_FINISH) == Z_STREAM_END;
    inflateEnd(&z);
    if (!complete) return std::nullopt;
    return plain.size() - z.avail_out;
}

}  // namespace native
