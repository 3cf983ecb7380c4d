#include "native/seed.h"

#include <string>

#include "native/block_cipher.h"

namespace native {

std::uint32_t GetEnctyptSeed() { return 0x2F6C7561; }

std::uint32_t seed_from_text(std::string_view text) {
    text = text.substr(0, text.find_last_not_of(" \t\r\n") + 1);
    const std::basic_string_view bytes(reinterpret_cast<const unsigned char*>(text.data()),
                                       text.size());
    return hash_string(3, std::u16string(bytes.begin(), bytes.end()));
}

}  // namespace native
