/*
 * Reads the command line, makes the game in memory, has it checked, and writes the package only
 * when no finding stops the game. Findings of all four sources are printed first, errors and
 * warnings alike. The exit code is 0 for a written package, 1 for a failure and 2 for a wrong
 * call.
 */
#include <cstdio>
#include <cstdlib>
#include <span>
#include <stdexcept>
#include <vector>

#include "app/whole_client.h"
#include "tools/game_writer/wrong_content.h"
#include "tools/game_writer/wrong_places.h"

int main(int argc, char** argv) try {
    constexpr std::string_view kKeep = "--keep=";
    std::filesystem::path kept;
    bool small = false;
    std::vector<std::filesystem::path> words;
    // Options may stand anywhere; the other words keep their order.
    for (const std::string_view word : std::span(argv, argc).subspan(1)) {
        if (word.starts_with(kKeep)) {
            kept = word.substr(kKeep.size());
        } else if (word == "--small") {
            small = true;
        } else {
            words.emplace_back(word);
        }
    }
    // More than two words means at least one source. A version that is no number gives 0 and ends
    // in the usage text too.
    const int version = words.size() > 2 ? std::atoi(words[1].c_str()) : 0;
    if (version < 1) {
        std::fprintf(stderr,
                     "usage: game_writer [--keep=FOLDER] [--small] PACKAGE VERSION SOURCE ...\n");
        return 2;
    }
    const std::filesystem::path& package = words[0];
    const std::span sources = std::span(words).subspan(2);
    client::add_all_classes();
    const tools::MadeGame made = tools::make_game(sources, kept);
    const tools::GameFiles& game = made.files;
    bool playable = true;
    for (const auto& lacks : {tools::what_game_lacks(tools::source_files(sources)), made.lacks,
                              tools::wrong_content(made), tools::wrong_places(game)}) {
        for (const tools::Lack& lack : lacks) {
            std::fprintf(stderr, "%s: %s\n", lack.stops ? "error" : "warning", lack.text.c_str());
            playable &= !lack.stops;
        }
    }
    if (!playable) throw std::runtime_error("nothing was written; see docs/scripting.md");
    // May still throw, so it runs before install_game clears the old package.
    const auto later = small ? tools::files_for_later(game, sources) : std::set<std::string>();
    tools::install_game(game, version, package, later);
    // `later` holds only paths of the game, so the difference can't fall below zero.
    std::printf("version %d: %zu files in %s", version, game.size() - later.size(),
                package.c_str());
    std::printf(later.empty() ? "\n" : ", and %zu for later\n", later.size());
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "game_writer: %s\n", error.what());
    return 1;
}
