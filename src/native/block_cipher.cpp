/*
 * Derives a fixed table at compile time, from which both the cipher and the string hash draw their
 * words. Both directions of the cipher run the same loop and differ only in which side of a word
 * feeds the chain.
 */
#include "native/block_cipher.h"

#include <bit>
#include <cstring>

namespace native {
namespace {

// Words are copied in the machine's own byte order, so another order would give different data.
static_assert(std::endian::native == std::endian::little);

constexpr CryptTable make_table() {
    CryptTable table{};
    std::uint32_t state = 0x00100001;
    const auto half = [&] {
        state = (state * 125 + 3) % 0x2AAAAB;
        return state & 0xFFFF;
    };
    for (std::size_t column = 0; column < 256; ++column) {
        for (std::size_t row = 0; row < 5; ++row) {
            // Drawn in a statement of its own: within one expression the order of the two draws
            // would be unspecified, and the table with it.
            const std::uint32_t high = half();
            table[column + 256 * row] = high << 16 | half();
        }
    }
    return table;
}

constexpr std::uint32_t kChainStart = 0xEEEEEEEE;
constexpr std::size_t kCipherRow = 4 * 256;

template <bool kEncipher>
void run(std::span<std::uint8_t> data, std::uint32_t seed) {
    std::uint32_t chain = kChainStart;
    std::uint8_t* const end = data.data() + data.size() / 4 * 4;
    for (std::uint8_t* at = data.data(); at != end; at += 4) {
        chain += crypt_table[kCipherRow + (seed & 0xFF)];
        std::uint32_t word;
        // Copied, since the bytes needn't be aligned for a 32-bit read.
        std::memcpy(&word, at, 4);
        const std::uint32_t turned = word ^ (seed + chain);
        std::memcpy(at, &turned, 4);
        seed = ((~seed << 21) + 0x11111111) | seed >> 11;
        // Both directions add the plain word, which is the input when enciphering and the result
        // when deciphering; so their chains stay equal.
        chain += (kEncipher ? word : turned) + (chain << 5) + 3;
    }
}

}  // namespace

// Being constant-initialized, the table is there even for initializers of other globals.
constinit const CryptTable crypt_table = make_table();

void encipher(std::span<std::uint8_t> data, std::uint32_t seed) { run<true>(data, seed); }

void decipher(std::span<std::uint8_t> data, std::uint32_t seed) { run<false>(data, seed); }

std::uint32_t hash_string(std::uint32_t type, std::u16string_view text) {
    std::uint32_t hash = 0x7FED7FED;
    std::uint32_t chain = kChainStart;
    for (const char16_t unit : text) {
        // Letters far beyond the first 256 would lead past the table's end.
        hash = crypt_table[(type * 256 + unit) % crypt_table.size()] ^ (hash + chain);
        chain += unit + hash + (chain << 5) + 3;
    }
    return hash;
}

}  // namespace native
