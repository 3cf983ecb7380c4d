// The client's data cipher, and the buffers that carry a header to say that they are enciphered.
//
//     DataEncrypt::EncryptHashTableData(bytes, seed);       // in place, same length
//     DataEncrypt::LoadEncryptBufferFromMemory(bytes);      // plain data afterwards, either way
//
// An enciphered buffer is 12 bytes of header and the enciphered data. All numbers are little-endian
// 32-bit words: the mark 8888, the writer's text key, the length of the plain data. Buffers are
// written only while `TextEncrypt::Enabled`; one that was written under another key counts as
// plain.
//
// The cipher and the hash keep no state; any thread.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

#include "core/data/bytes.h"

namespace client {

// The key of enciphered buffers, the same for all that one installed package writes and reads. It
// is derived from the package's name at start-up, before any file is touched, and never logged.
struct TextEncrypt {
    static inline std::uint32_t Key = 0;
    static inline bool Enabled = false;
};

class DataEncrypt {
public:
    static void EncryptHashTableData(std::span<std::uint8_t> data, std::uint32_t seed);
    static void DecryptHashTableData(std::span<std::uint8_t> data, std::uint32_t seed);

    // The hash of a text for row `type`, 0 to 4. Letter case counts.
    static std::uint32_t HashString(std::uint32_t type, std::string_view text);

    // The word at `startIndex`; 0 and a warning when there is none.
    static std::uint32_t ToUInt32(std::span<const std::uint8_t> bytes, std::size_t startIndex);
    static std::array<std::uint8_t, 4> GetBytes(std::uint32_t value);

    static constexpr std::size_t kHeaderSize = 12;
    static bool IsBufferEncrypt(std::span<const std::uint8_t> bytes);
    // The buffer that the readers below unwrap.
    static Bytes MakeEncryptBuffer(std::span<const std::uint8_t> plain);

    // Unwraps a buffer that is known to be enciphered.
    static void LoadEncryptBuffer(Bytes& bytes);
    // Unwraps the buffer if it is an enciphered one, and says whether it was.
    static bool LoadEncryptBufferFromMemory(Bytes& bytes);
};

}  // namespace client
