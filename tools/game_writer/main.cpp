#include <cstdio>
#include <cstdlib>
#include <stdexcept>
#include <vector>

#include "tools/game_writer/game_writer.h"

int main(int argc, char** argv) try {
    constexpr std::string_view kKeep = "--keep=";
    std::filesystem::path kept;
    if (argc > 1 && std::string_view(argv[1]).starts_with(kKeep)) {
        kept = argv[1] + kKeep.size();
        --argc, ++argv;
    }
    const int version = argc > 3 ? std::atoi(argv[2]) : 0;
    if (version < 1) {
        std::fprintf(stderr, "usage: game_writer [--keep=FOLDER] PACKAGE VERSION SOURCE ...\n");
        return 2;
    }
    const std::vector<std::filesystem::path> sources(argv + 3, argv + argc);
    const tools::GameFiles game = tools::make_game(sources, kept);
    bool playable = true;
    for (const tools::Lack& lack : tools::what_game_lacks(tools::source_files(sources))) {
        std::fprintf(stderr, "%s: %s\n", lack.stops ? "error" : "warning", lack.text.c_str());
        playable &= !lack.stops;
    }
    if (!playable) throw std::runtime_error("nothing was written; see docs/scripting.md");
    tools::install_game(game, version, argv[1]);
    std::printf("version %d: %zu files in %s\n", version, game.size(), argv[1]);
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "game_writer: %s\n", error.what());
    return 1;
}
