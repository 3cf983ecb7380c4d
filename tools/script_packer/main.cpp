#include <cstdio>
#include <exception>

#include "native/seed.h"
#include "tools/files.h"
#include "tools/script_packer/script_packer.h"

int main(int argc, char** argv) try {
    if (argc != 3 && argc != 4) {
        std::fprintf(stderr, "usage: script_packer FOLDER PACKAGE [KEY_FILE]\n");
        return 2;
    }
    const std::uint32_t seed =
        argc == 4 ? native::seed_from_text(tools::read_file(argv[3])) : native::GetEnctyptSeed();
    const tools::Scripts scripts = tools::scripts_in(argv[1]);
    tools::write_file(argv[2], tools::pack_scripts(scripts, seed));
    std::printf("%zu scripts packed into %s\n", scripts.size(), argv[2]);
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "script_packer: %s\n", error.what());
    return 1;
}
