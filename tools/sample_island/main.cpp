/*
 * Writes what `island_files` returns below OUT/bundles/map; it ends with 2 after a wrong call and
 * with 1 after an exception.
 */
#include <cstdio>
#include <filesystem>

#include "tools/files.h"
#include "tools/sample_island/island_map.h"

int main(int argc, char** argv) try {
    if (argc != 2) {
        std::fprintf(stderr, "usage: sample_island OUT\n");
        return 2;
    }
    for (const auto& [path, content] : tools::island_files()) {
        const auto file = std::filesystem::path(argv[1]) / "bundles/map" / path;
        // A path may name folders that do not exist yet.
        std::filesystem::create_directories(file.parent_path());
        tools::write_file(file, content);
    }
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "sample_island: %s\n", error.what());
    return 1;
}
