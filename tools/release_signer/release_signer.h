// The studio's release key. A client that knows its public half runs only scripts and native code
// that it has signed (`src/core/data/release_signature.h`).
//
//     release_signer KEY                            makes the key, unless the file is there, and
//                                                   prints what clients are built with
//     release_signer KEY VERSION RESOURCE FILE      signs a file, as the resource that it becomes
//
// KEY is a PEM file. Whoever can read it can run programs on all players' devices, so it belongs
// neither into a repository nor onto the servers that clients ask.
#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

struct evp_pkey_st;

namespace tools {

class ReleaseKey {
public:
    ReleaseKey();  // a new one
    // Throws `std::runtime_error` when the file holds no such key.
    explicit ReleaseKey(const std::filesystem::path& file);

    // For its owner only; throws when there is a file already.
    void save(const std::filesystem::path& file) const;

    std::string public_digits() const;  // for CLIENT_RELEASE_KEY

    // The line that makes the content a released one, and both together.
    std::string line(std::string_view path, int version, std::string_view content) const;
    std::string released(std::string_view path, int version, std::string_view content) const;

private:
    std::shared_ptr<evp_pkey_st> key_;
};

}  // namespace tools
