/*
 * Builds the files of three figures and writes each set into its own folder under OUT. Exit code 2
 * means wrong usage, and 1 an exception.
 */
#include <cstdio>
#include <filesystem>

#include "tools/files.h"
#include "tools/sample_figures/sample_figures.h"

int main(int argc, char** argv) try {
    if (argc != 2) {
        std::fprintf(stderr, "usage: sample_figures OUT\n");
        return 2;
    }
    // The whole list is made before the loop starts, so a figure that throws while being made
    // leaves nothing written.
    for (const auto& [figure, files] : {std::pair{"hero", tools::hero_files()},
                                        {"guest", tools::guest_files()},
                                        {"beast", tools::beast_files()}}) {
        const auto folder = std::filesystem::path(argv[1]) / "bundles/model/characters" / figure;
        std::filesystem::create_directories(folder);
        for (const auto& [name, content] : files) {
            tools::write_file(folder / name, content);
        }
    }
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "sample_figures: %s\n", error.what());
    return 1;
}
