// The studio's release key, as far as the client knows while this lives. Makes the files that the
// client takes for the studio's own (`core/data/release_signature.h`).
#pragma once

#include <openssl/evp.h>

#include <array>
#include <cstdint>
#include <string>

#include "core/data/bytes.h"
#include "core/data/release_signature.h"
#include "core/text/format.h"

namespace client {

class ReleaseKey {
public:
    ReleaseKey() : key_(EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519")) {
        std::array<std::uint8_t, 32> digits;
        std::size_t length = digits.size();
        EVP_PKEY_get_raw_public_key(key_, digits.data(), &length);
        release_key.clear();
        for (const std::uint8_t digit : digits) release_key += format("{0:x2}", digit);
    }
    ~ReleaseKey() {
        EVP_PKEY_free(key_);
        release_key.clear();
    }
    ReleaseKey(const ReleaseKey&) = delete;
    ReleaseKey& operator=(const ReleaseKey&) = delete;

    std::string released(const std::string& content) const {
        std::array<std::uint8_t, 64> signature;
        std::size_t length = signature.size();
        EVP_MD_CTX* const context = EVP_MD_CTX_new();
        EVP_DigestSignInit(context, nullptr, nullptr, nullptr, key_);
        EVP_DigestSign(context, signature.data(), &length, as_bytes(content).data(),
                       content.size());
        EVP_MD_CTX_free(context);
        return content + std::string(as_text(signature));
    }

private:
    EVP_PKEY* key_;
};

}  // namespace client
