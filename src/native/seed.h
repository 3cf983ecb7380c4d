// The seed that script packages are enciphered with. Packages whose writer had a key file take it
// from that file's text, all others from the library. Seeds never go to a log. Any thread.
#pragma once

#include <cstdint>
#include <string_view>

namespace native {

// The library's own seed, for packages written without a key file. A setting: a game whose packages
// have a seed of their own sets it before the first one is read.
std::uint32_t GetEnctyptSeed();
void set_encrypt_seed(std::uint32_t seed);

// The seed that a key file's text stands for. White space at its end doesn't count.
std::uint32_t seed_from_text(std::string_view text);

}  // namespace native
