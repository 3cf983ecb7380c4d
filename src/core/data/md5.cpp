#include "core/data/md5.h"

#include <openssl/evp.h>

#include <array>
#include <stdexcept>

#include "native/hex_digits.h"

namespace client {
namespace {

void check(int done) {
    if (!done) throw std::runtime_error("MD5 is not available");
}

}  // namespace

void Md5::Free::operator()(evp_md_ctx_st* context) const { EVP_MD_CTX_free(context); }

Md5::Md5() : context_(EVP_MD_CTX_new()) {
    check(context_ && EVP_DigestInit_ex(context_.get(), EVP_md5(), nullptr));
}

void Md5::add(std::span<const std::uint8_t> bytes) {
    check(EVP_DigestUpdate(context_.get(), bytes.data(), bytes.size()));
}

std::string Md5::digits() {
    std::array<std::uint8_t, 16> digest;
    check(EVP_DigestFinal_ex(context_.get(), digest.data(), nullptr));
    return native::hex_digits(digest);
}

}  // namespace client
