#include <cstdio>
#include <exception>

#include "tools/bundle_writer/bundle_writer.h"
#include "tools/files.h"

int main(int argc, char** argv) try {
    if (argc != 3) {
        std::fprintf(stderr, "usage: bundle_writer FOLDER BUNDLE\n");
        return 2;
    }
    const auto files = tools::read_folder(argv[1]);
    tools::write_file(argv[2], tools::pack_bundle({files.begin(), files.end()}));
    std::printf("%zu files packed into %s\n", files.size(), argv[2]);
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "bundle_writer: %s\n", error.what());
    return 1;
}
