// The block cipher of script packages, saved tables and other enciphered files, with the string
// hash that shares its table.
//
//     native::encipher(bytes, seed);   native::decipher(bytes, seed);   // in place, same length
//
// It works on whole little-endian 32-bit words, each chained to the ones before it; the last one to
// three bytes stay as they are. The same seed gives the data back. It keeps files from being read
// in passing and protects nothing against an attacker. Keeps no state; any thread.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

namespace native {

// Five rows of 256 words: one for each hash type, the last of them also for the cipher.
using CryptTable = std::array<std::uint32_t, 1280>;
extern const CryptTable crypt_table;

void encipher(std::span<std::uint8_t> data, std::uint32_t seed);
void decipher(std::span<std::uint8_t> data, std::uint32_t seed);

// The hash of a text's UTF-16 units for row `type` (0 to 4). Letter case counts.
std::uint32_t hash_string(std::uint32_t type, std::u16string_view text);

}  // namespace native
