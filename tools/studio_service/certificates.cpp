/*
 * Makes P-256 keys and X.509 certificates with OpenSSL, in memory. An `Authority` makes its own
 * root first and writes that certificate to a temporary file; `issue` then signs certificates with
 * the root's key, or with their own for the self-signed kind. `make` serves for both, and the
 * private keys aren't written to the file.
 */
#include "tools/studio_service/certificates.h"

#include <openssl/pem.h>
#include <openssl/rand.h>
#include <openssl/x509v3.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <stdexcept>

namespace service {

namespace {

constexpr long kDay = 24 * 60 * 60;

struct Description {
    const char* name;
    const char* hosts;  // none for a root
    // Counted from now: -20 and -1 mean that it began twenty days ago and ended yesterday.
    long first_day, last_day;
};

void add_extension(X509* certificate, X509* issuer, int kind, const char* value) {
    X509V3_CTX context;
    X509V3_set_ctx(&context, issuer, certificate, nullptr, nullptr, 0);
    X509_EXTENSION* const extension = X509V3_EXT_conf_nid(nullptr, &context, kind, value);
    if (!extension) throw std::runtime_error("can't make a certificate's extension");
    // The certificate takes a copy, so the extension is still ours to free.
    X509_add_ext(certificate, extension, -1);
    X509_EXTENSION_free(extension);
}

// Signed by `issuer`, or by itself without one.
Identity make(const Description& what, const Identity* issuer) {
    Identity made{decltype(Identity::key)(EVP_EC_gen("P-256")),
                  decltype(Identity::certificate)(X509_new())};
    X509* const certificate = made.certificate.get();
    if (!made.key || !certificate) throw std::runtime_error("can't make a certificate");
    // Without an issuer this refers to `made` itself, so the subject's name has to be set before
    // the issuer's name is copied from it.
    const Identity& signer = issuer ? *issuer : made;

    // Certificates are told apart by issuer and serial number, so each gets 64 random bits.
    unsigned char serial[8];
    RAND_bytes(serial, sizeof serial);
    BIGNUM* const number = BN_bin2bn(serial, sizeof serial, nullptr);
    BN_to_ASN1_INTEGER(number, X509_get_serialNumber(certificate));
    BN_free(number);

    X509_set_version(certificate, X509_VERSION_3);
    X509_gmtime_adj(X509_getm_notBefore(certificate), what.first_day * kDay);
    X509_gmtime_adj(X509_getm_notAfter(certificate), what.last_day * kDay);
    X509_set_pubkey(certificate, made.key.get());
    X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate), "CN", MBSTRING_UTF8,
                               reinterpret_cast<const unsigned char*>(what.name), -1, -1, 0);
    X509_set_issuer_name(certificate, X509_get_subject_name(signer.certificate.get()));

    X509* const signed_by = signer.certificate.get();
    // Hosts make it a server's certificate; without them it is a root, which may sign others.
    if (what.hosts) {
        add_extension(certificate, signed_by, NID_subject_alt_name, what.hosts);
    } else {
        add_extension(certificate, signed_by, NID_basic_constraints, "critical,CA:TRUE");
        add_extension(certificate, signed_by, NID_key_usage, "critical,keyCertSign");
    }
    // Signed last, as the signature covers all that is set above.
    if (X509_sign(certificate, signer.key.get(), EVP_sha256()) == 0) {
        throw std::runtime_error("can't sign a certificate");
    }
    return made;
}

}  // namespace

Authority::Authority()
    : root_(make({"Local test root", nullptr, -30, 30}, nullptr)),
      root_file_((std::filesystem::temp_directory_path() / "root-XXXXXX").string()) {
    // `mkstemp` writes the real name over the X's in `root_file_` itself. `fdopen` then takes over
    // the descriptor, and `fclose` closes it.
    const int file = mkstemp(root_file_.data());
    FILE* const out = file < 0 ? nullptr : fdopen(file, "w");
    if (!out) throw std::runtime_error("can't write " + root_file_);
    PEM_write_X509(out, root_.certificate.get());
    std::fclose(out);
}

Authority::~Authority() { unlink(root_file_.c_str()); }

Identity Authority::issue(Certificate kind) const {
    // The self-signed and the expired kind each differ from the good one in one respect, the
    // signer or the dates, so a refusal can be traced to it.
    constexpr const char* kHere = "DNS:localhost,IP:127.0.0.1";
    switch (kind) {
        case Certificate::kSelfSigned:
            return make({"localhost", kHere, -1, 30}, nullptr);
        case Certificate::kExpired:
            return make({"localhost", kHere, -20, -1}, &root_);
        case Certificate::kWrongHost:
            return make({"elsewhere", "DNS:elsewhere", -1, 30}, &root_);
        case Certificate::kGood:
            break;
    }
    return make({"localhost", kHere, -1, 30}, &root_);
}

}  // namespace service
