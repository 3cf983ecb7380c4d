/*
 * Reads the folder, resolves its shaders and writes the packed result. The bundle is packed before
 * its file is opened, so a fault in the sources leaves an old bundle as it was. Wrong usage
 * returns 2, a failure 1.
 */
#include <cstdio>
#include <exception>

#include "tools/bundle_writer/shader_sources.h"
#include "tools/files.h"

int main(int argc, char** argv) try {
    if (argc != 3 && argc != 4) {
        std::fprintf(stderr, "usage: bundle_writer FOLDER BUNDLE [INCLUDES]\n");
        return 2;
    }
    const auto sources = tools::read_folder(argv[1]);
    const auto shared = argc == 4 ? tools::read_folder(argv[3]) : decltype(sources)();
    const auto files = tools::resolve_shaders({sources.begin(), sources.end()}, shared);
    tools::write_file(argv[2], tools::pack_bundle(files));
    std::printf("%zu files packed into %s\n", files.size(), argv[2]);
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "bundle_writer: %s\n", error.what());
    return 1;
}
