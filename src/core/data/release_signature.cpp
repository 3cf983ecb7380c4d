#include "core/data/release_signature.h"

#include <openssl/evp.h>

#include <array>
#include <charconv>
#include <memory>

#include "engine/reset.h"

namespace client {
namespace {

constexpr std::size_t kSignature = 64;
using Key = std::array<std::uint8_t, 32>;

template <auto Free>
struct FreeWith {
    template <typename T>
    void operator()(T* object) const {
        Free(object);
    }
};

std::optional<Key> read_key(const std::string& digits) {
    Key key;
    if (digits.size() != 2 * key.size()) return {};
    for (std::size_t i = 0; i < key.size(); ++i) {
        const char* const start = digits.data() + 2 * i;
        if (std::from_chars(start, start + 2, key[i], 16).ptr != start + 2) return {};
    }
    return key;
}

}  // namespace

std::string release_key = CLIENT_RELEASE_KEY;
static const engine::Reset reset{release_key};

std::optional<std::span<const std::uint8_t>> released_content(std::span<const std::uint8_t> file) {
    const std::optional<Key> key = read_key(release_key);
    if (!key || file.size() < kSignature) return {};
    const auto content = file.first(file.size() - kSignature);
    const auto signature = file.last(kSignature);
    const std::unique_ptr<EVP_PKEY, FreeWith<EVP_PKEY_free>> public_key(
        EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, key->data(), key->size()));
    const std::unique_ptr<EVP_MD_CTX, FreeWith<EVP_MD_CTX_free>> context(EVP_MD_CTX_new());
    if (!public_key || !context ||
        EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, public_key.get()) != 1 ||
        EVP_DigestVerify(context.get(), signature.data(), signature.size(), content.data(),
                         content.size()) != 1) {
        return {};
    }
    return content;
}

}  // namespace client
