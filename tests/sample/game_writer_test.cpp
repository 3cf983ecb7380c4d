#include "tools/game_writer/game_writer.h"

#include <gtest/gtest.h>

#include <fstream>

#include "tools/files.h"

namespace tools {
namespace {

namespace fs = std::filesystem;

TEST(GameWriter, ReplacesOnlyAPackageThatItWrote) {
    std::string pattern = testing::TempDir() + "writerXXXXXX";
    const fs::path folder = mkdtemp(pattern.data()), package = folder / "package";
    const fs::path source = folder / "my_game";
    fs::create_directories(source / "scripts");
    std::ofstream(source / "scripts/main.lua") << "function start() end";

    install_game({{"/old", "old"}}, 1, package);
    install_game({{"/new", "new"}}, 2, package);
    EXPECT_EQ(installed_game(package), (GameFiles{{"/new", "new"}}));
    EXPECT_FALSE(fs::exists(package / "old"));

    std::ofstream(package / "notes.txt") << "somebody's own";
    const auto before = read_folder(folder);
    for (const fs::path& place : {source, source / "scripts/main.lua", folder, package}) {
        EXPECT_THROW(install_game({{"/new", "new"}}, 3, place), std::runtime_error) << place;
    }
    EXPECT_EQ(read_folder(folder), before);
    fs::remove_all(folder);
}

}  // namespace
}  // namespace tools
