#include "core/data/release_signature.h"

#include <openssl/evp.h>

#include <array>
#include <charconv>
#include <memory>

#include "engine/reset.h"
#include "native/release_line.h"

namespace client {
namespace {

using Key = std::array<std::uint8_t, 32>;
using Signature = std::array<std::uint8_t, native::kSignatureDigits / 2>;

template <auto Free>
struct FreeWith {
    template <typename T>
    void operator()(T* object) const {
        Free(object);
    }
};

template <typename Numbers>
std::optional<Numbers> read_digits(std::string_view digits) {
    Numbers numbers;
    if (digits.size() != 2 * numbers.size()) return {};
    for (std::size_t i = 0; i < numbers.size(); ++i) {
        const char* const start = digits.data() + 2 * i;
        if (std::from_chars(start, start + 2, numbers[i], 16).ptr != start + 2) return {};
    }
    return numbers;
}

bool is_signed(std::string_view content, std::string_view digits) {
    const auto key = read_digits<Key>(release_key);
    const auto signature = read_digits<Signature>(digits);
    if (!key || !signature) return false;
    const std::unique_ptr<EVP_PKEY, FreeWith<EVP_PKEY_free>> public_key(
        EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, key->data(), key->size()));
    const std::unique_ptr<EVP_MD_CTX, FreeWith<EVP_MD_CTX_free>> context(EVP_MD_CTX_new());
    return public_key && context &&
           EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, public_key.get()) == 1 &&
           EVP_DigestVerify(context.get(), signature->data(), signature->size(),
                            as_bytes(content).data(), content.size()) == 1;
}

}  // namespace

std::string release_key = CLIENT_RELEASE_KEY;
static const engine::Reset reset{release_key};

std::optional<ReleasedCode> released_code(std::span<const std::uint8_t> file,
                                          std::string_view path) {
    const std::string_view text = as_text(file);
    const std::size_t line = text.rfind(native::kReleaseMark);
    if (line == text.npos || text.size() - line <= native::kSignatureDigits) return {};
    const std::string_view content = text.substr(0, text.size() - native::kSignatureDigits);
    const std::string_view words = content.substr(line);
    ReleasedCode released{.code = file.first(line)};
    const std::size_t version = words.rfind(' ', words.size() - 2) + 1;
    std::from_chars(words.data() + version, words.data() + words.size(), released.version);
    if (words != native::release_line(path, released.version)) return {};
    if (!is_signed(content, text.substr(content.size()))) return {};
    return released;
}

bool may_run_script(std::span<const std::uint8_t> file, std::string_view path) {
    return release_key.empty() || released_code(file, path);
}

}  // namespace client
