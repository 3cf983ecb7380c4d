// Certificates made on the spot, for a service on this machine.
//
//     const Authority authority;                       // a root of trust of its own
//     const Identity good = authority.issue(Certificate::kGood);
//     trust(authority.root_file());
#pragma once

#include <openssl/ssl.h>

#include <memory>
#include <string>

namespace service {

enum class Certificate {
    kGood,        // for "localhost" and 127.0.0.1, from the authority
    kSelfSigned,  // the same, but vouched for by nobody
    kExpired,     // ended yesterday
    kWrongHost,   // for another host
};

template <auto Free>
struct FreeWith {
    template <typename T>
    void operator()(T* object) const {
        Free(object);
    }
};

struct Identity {
    std::unique_ptr<EVP_PKEY, FreeWith<EVP_PKEY_free>> key;
    std::unique_ptr<X509, FreeWith<X509_free>> certificate;
};

class Authority {
public:
    Authority();
    ~Authority();
    Authority(const Authority&) = delete;
    Authority& operator=(const Authority&) = delete;

    Identity issue(Certificate kind) const;

    // The root certificate as a PEM file, which goes with this object.
    const std::string& root_file() const { return root_file_; }

private:
    Identity root_;
    std::string root_file_;
};

}  // namespace service
