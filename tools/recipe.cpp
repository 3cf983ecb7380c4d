/*
 * Runs a recipe over a folder's files and gives the packed bundles. `follow_recipe` can keep them
 * in a file that starts with a fingerprint of what they depend on; while that matches, they are
 * read back instead of made. `recipe_command` is the command line around it: it reads the folder,
 * names no such file, and writes each bundle below OUT.
 */
#include "tools/recipe.h"

#include <openssl/sha.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <nlohmann/json.hpp>

#include "tools/files.h"

namespace tools {
namespace {

namespace fs = std::filesystem;
using Bytes = std::vector<std::uint8_t>;

std::string digest(std::string_view content) {
    std::string sum(SHA256_DIGEST_LENGTH, '\0');
    SHA256(reinterpret_cast<const unsigned char*>(content.data()), content.size(),
           reinterpret_cast<unsigned char*>(sum.data()));
    return sum;
}

// Tells one build of this program from the next. Reading it would take longer than most recipes.
std::string program_stamp() {
    using std::chrono::microseconds;
    const fs::path program = fs::read_symlink("/proc/self/exe");
    const auto written = fs::last_write_time(program).time_since_epoch();
    return program.string() + std::to_string(fs::file_size(program)) + " " +
           std::to_string(std::chrono::duration_cast<microseconds>(written).count());
}

// Of all that the bundles depend on.
std::string fingerprint(const Recipe& recipe, const std::string& name, const FolderFiles& folder) {
    static const std::string program = digest(program_stamp());
    std::string parts = program + digest(name);
    // Each digest has the same length, so they can be joined without separators: moving a letter
    // from a file's name into its content still changes the sum.
    for (const auto& [file, content] : folder) parts += digest(file) + digest(content);
    if (recipe.outside) {
        for (const fs::path& file : recipe.outside(folder)) parts += digest(read_file(file));
    }
    return digest(parts);
}

FolderFiles make_bundles(const Recipe& recipe, const std::string& name, const FolderFiles& folder) {
    FolderFiles bundles;
    const auto made = recipe.write(name, folder);
    // Printed only when bundles are made, not when they come from the kept file.
    if (recipe.about) std::printf("%s: %s\n", name.c_str(), recipe.about(made).c_str());
    for (const auto& [bundle, files] : made) {
        // A single file without a name is the bundle itself and isn't packed.
        if (files.size() == 1 && files[0].first.empty()) {
            bundles[bundle] = files[0].second;
            continue;
        }
        const Bytes bytes = pack_bundle(files);
        bundles[bundle].assign(bytes.begin(), bytes.end());
    }
    return bundles;
}

}  // namespace

FolderFiles follow_recipe(const Recipe& recipe, const std::string& name, const FolderFiles& folder,
                          const fs::path& kept) {
    if (kept.empty()) return make_bundles(recipe, name, folder);
    const std::string print = fingerprint(recipe, name, folder);
    if (const std::string old = fs::exists(kept) ? read_file(kept) : ""; old.starts_with(print)) {
        // The arguments ask for the whole rest to be read and for no exceptions. A file that is
        // cut short or has bytes left over gives no object, and the bundles are made anew.
        const auto bundles =
            nlohmann::json::from_msgpack(old.begin() + std::ssize(print), old.end(), true, false);
        if (bundles.is_object()) return bundles.get<FolderFiles>();
    }
    FolderFiles bundles = make_bundles(recipe, name, folder);
    std::string fresh = print;
    nlohmann::json::to_msgpack(bundles, fresh);

    // Games that are written side by side may share the file.
    const fs::path beside = kept.string() + "." + std::to_string(getpid());
    fs::create_directories(kept.parent_path());
    write_file(beside, fresh);
    fs::rename(beside, kept);
    return bundles;
}

int recipe_command(const Recipe& recipe, int argc, char** argv) {
    const std::string command = fs::path(argv[0]).filename();
    if (argc != 3) {
        std::fprintf(stderr, "usage: %s FOLDER OUT\n", command.c_str());
        return 2;
    }
    try {
        // `canonical` gives the folder its real name, which the bundles take: "hero/" or "." would
        // yield none by itself. It throws if there is no such folder.
        const fs::path folder = fs::canonical(argv[1]), out = argv[2];
        const FolderFiles bundles = follow_recipe(recipe, folder.filename(), read_folder(folder));
        // All bundles are made before the first is written, so a recipe that fails leaves OUT as
        // it was.
        for (const auto& [name, content] : bundles) {
            const fs::path file = out / (name + ".kessab");
            fs::create_directories(file.parent_path());
            write_file(file, content);
            std::printf("%s\n", file.c_str());
        }
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s: %s\n", command.c_str(), error.what());
        return 1;
    }
}

}  // namespace tools
