/*
 * Prints the public half of a release key, which it makes if the file is missing, or signs a file
 * in place with it.
 */
#include <cstdio>
#include <cstdlib>
#include <exception>

#include "tools/files.h"
#include "tools/release_signer/release_signer.h"

int main(int argc, char** argv) try {
    const int version = argc == 5 ? std::atoi(argv[2]) : 0;
    // Unless `argc` is 5, `version` is 0, which ends the test before `argv[3]` is read; `atoi`
    // makes 0 of "abc" too.
    if (argc != 2 && (version < 1 || argv[3][0] != '/')) {
        std::fprintf(stderr, "usage: release_signer KEY [VERSION /RESOURCE FILE]\n");
        return 2;
    }
    const std::filesystem::path file = argv[1];
    if (argc == 2 && !std::filesystem::exists(file)) tools::ReleaseKey().save(file);
    const tools::ReleaseKey key(file);
    if (argc == 2) {
        std::printf("-DCLIENT_RELEASE_KEY=%s\n", key.public_digits().c_str());
    } else {
        tools::write_file(argv[4], key.released(argv[3], version, tools::read_file(argv[4])));
    }
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "release_signer: %s\n", error.what());
    return 1;
}
