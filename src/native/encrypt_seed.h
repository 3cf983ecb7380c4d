// The encryption seed that scripts ask the native library for. It is a setting: whoever builds a
// client with a seed of its own sets it before the scripts start. It never goes into a log.
#pragma once

#include <cstdint>

namespace native {

std::uint32_t GetEnctyptSeed();
void set_encrypt_seed(std::uint32_t seed);

}  // namespace native
