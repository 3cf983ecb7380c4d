/*
 * Holds an Ed25519 key and appends signed lines to contents with it. Both constructors pass their
 * raw OpenSSL key through `checked`, so an object that exists has a key of that kind. `released`
 * does the signing, and `line` is cut out of its result.
 */
#include "tools/release_signer/release_signer.h"

#include <fcntl.h>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <unistd.h>

#include <array>
#include <cstdint>
#include <cstdio>
#include <stdexcept>

#include "native/hex_digits.h"
#include "native/release_line.h"

namespace tools {
namespace {

using File = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

// Ownership is taken before the test, so that a key of another kind is freed when this throws.
// Null ends in the same complaint.
std::shared_ptr<EVP_PKEY> checked(EVP_PKEY* key, const std::string& complaint) {
    const std::shared_ptr<EVP_PKEY> owned(key, EVP_PKEY_free);
    if (!key || EVP_PKEY_get_base_id(key) != EVP_PKEY_ED25519) throw std::runtime_error(complaint);
    return owned;
}

EVP_PKEY* read_key(const std::filesystem::path& file) {
    const File in(std::fopen(file.c_str(), "rbe"), std::fclose);
    return in ? PEM_read_PrivateKey(in.get(), nullptr, nullptr, nullptr) : nullptr;
}

}  // namespace

ReleaseKey::ReleaseKey()
    : key_(checked(EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519"), "no key can be made")) {}

ReleaseKey::ReleaseKey(const std::filesystem::path& file)
    : key_(checked(read_key(file), file.string() + " holds no Ed25519 key")) {}

// `O_EXCL` makes the call fail where a file exists, and mode 0600 holds from its creation on, so
// there is no moment in which other users could open it.
void ReleaseKey::save(const std::filesystem::path& file) const {
    const int place = ::open(file.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    const File out(place < 0 ? nullptr : ::fdopen(place, "wb"), std::fclose);
    if (!out ||
        PEM_write_PrivateKey(out.get(), key_.get(), nullptr, nullptr, 0, nullptr, nullptr) != 1) {
        throw std::runtime_error("can't write " + file.string());
    }
}

std::string ReleaseKey::public_digits() const {
    std::array<std::uint8_t, 32> key;
    std::size_t length = key.size();
    EVP_PKEY_get_raw_public_key(key_.get(), key.data(), &length);
    return native::hex_digits(key);
}

std::string ReleaseKey::line(std::string_view path, int version, std::string_view content) const {
    return released(path, version, content).substr(content.size());
}

std::string ReleaseKey::released(std::string_view path, int version,
                                 std::string_view content) const {
    // The signature covers the content and the line made of path and version, but not its own
    // digits, which come last. A change to any of the three needs a new signature.
    std::string file = std::string(content) + native::release_line(path, version);
    std::array<std::uint8_t, native::kSignatureDigits / 2> signature;
    std::size_t length = signature.size();
    const std::unique_ptr<EVP_MD_CTX, void (*)(EVP_MD_CTX*)> context(EVP_MD_CTX_new(),
                                                                     EVP_MD_CTX_free);
    // Ed25519 hashes by itself: no digest is named, and the whole message goes in with one call.
    if (EVP_DigestSignInit(context.get(), nullptr, nullptr, nullptr, key_.get()) != 1 ||
        EVP_DigestSign(context.get(), signature.data(), &length,
                       reinterpret_cast<const std::uint8_t*>(file.data()), file.size()) != 1) {
        throw std::runtime_error("the key can't sign");
    }
    return file + native::hex_digits(signature);
}

}  // namespace tools
