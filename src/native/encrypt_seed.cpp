/*
 * Holds one atomic seed for the whole process, so threads may read and set it concurrently.
 */
#include "native/encrypt_seed.h"

#include <atomic>

namespace native {
namespace {

std::atomic<std::uint32_t> encrypt_seed{0x6B43A9B5};

}  // namespace

std::uint32_t GetEnctyptSeed() { return encrypt_seed; }

void set_encrypt_seed(std::uint32_t seed) { encrypt_seed = seed; }

}  // namespace native
