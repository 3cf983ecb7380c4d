/*
 * Packs a folder of scripts into one package from the command line, and signs it if asked. Options
 * may stand anywhere among the words. It exits with 2 for a wrong call and with 1 when a step
 * throws.
 */
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <span>

#include "native/seed.h"
#include "tools/files.h"
#include "tools/release_signer/release_signer.h"
#include "tools/script_packer/script_packer.h"

int main(int argc, char** argv) try {
    constexpr std::string_view kSign = "--sign=", kVersion = "--version=";
    std::string release_key;
    int version = 0;
    std::vector<std::string> words;
    for (const std::string_view word : std::span(argv, argc).subspan(1)) {
        if (word.starts_with(kSign)) {
            release_key = word.substr(kSign.size());
        } else if (word.starts_with(kVersion)) {
            // The view reaches to the argument's closing zero, so `atoi` stops there. What isn't a
            // number gives 0, which counts as no version.
            version = std::atoi(word.data() + kVersion.size());
        } else {
            words.emplace_back(word);
        }
    }
    // Key and version go together: "--version=12" alone is refused, and so is a key with version
    // 0.
    if ((words.size() != 2 && words.size() != 3) || release_key.empty() != (version < 1)) {
        std::fprintf(stderr,
                     "usage: script_packer [--sign=KEY --version=N] FOLDER PACKAGE [KEY_FILE]\n");
        return 2;
    }
    const std::uint32_t seed = words.size() == 3
                                   ? native::seed_from_text(tools::read_file(words[2]))
                                   : native::GetEnctyptSeed();
    const tools::Scripts scripts = tools::scripts_in(words[0]);
    const std::vector<std::uint8_t> bytes = tools::pack_scripts(scripts, seed);
    std::string package(bytes.begin(), bytes.end());
    if (!release_key.empty()) {
        // Only the file's name enters the released path, so "out/a.pak" is released as
        // "/scriptspak/android/a.pak".
        const std::string name = std::filesystem::path(words[1]).filename();
        package = tools::ReleaseKey(release_key)
                      .released("/scriptspak/android/" + name, version, package);
    }
    tools::write_file(words[1], package);
    std::printf("%zu scripts packed into %s\n", scripts.size(), words[1].c_str());
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "script_packer: %s\n", error.what());
    return 1;
}
