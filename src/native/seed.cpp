/*
 * Keeps one process-wide seed in an atomic that any thread may read or replace, and hashes a key
 * file's text into a seed.
 */
#include "native/seed.h"

#include <atomic>
#include <span>
#include <string>

#include "native/block_cipher.h"

namespace native {

namespace {

std::atomic<std::uint32_t> encrypt_seed = 0x2F6C7561;

}  // namespace

std::uint32_t GetEnctyptSeed() { return encrypt_seed; }

void set_encrypt_seed(std::uint32_t seed) { encrypt_seed = seed; }

std::uint32_t seed_from_text(std::string_view text) {
    // For nothing but white space the search gives npos, and npos + 1 wraps to 0, which leaves an
    // empty text.
    text = text.substr(0, text.find_last_not_of(" \t\r\n") + 1);
    const std::span bytes(reinterpret_cast<const unsigned char*>(text.data()), text.size());
    return hash_string(3, std::u16string(bytes.begin(), bytes.end()));
}

}  // namespace native
