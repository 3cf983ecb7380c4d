// The game on a disk that damages its downloads, or is full.
#include <filesystem>

#include "app/launch.h"
#include "app/whole_client.h"
#include "core/files/files.h"
#include "engine/application/application.h"
#include "native/seed.h"
#include "resources/shaders/shader_manager.h"
#include "tests/support/game_fixture.h"
#include "tools/script_packer/script_packer.h"
#include "ui/toolkit/text/ui_label.h"

namespace client {
namespace {

// Puts files into the writable folder and enters them in the client's records, so that a test can
// spoil a file while its record still describes the sound one. `recorded` collects the paths for
// the check at the end.
class DamagedDownloads : public GameTest {
protected:
    DamagedDownloads() {
        install_sample();
        ResService::Instance().Reset();
    }

    // What the package has too, as if an update had brought it.
    void download(const std::string& path) {
        const std::string bytes = content(package + path);
        make_file(writable + path, bytes);
        record(path, bytes);
    }
    // The hash is taken from `bytes` and not from the disk, so a record can be made for a file
    // that differs or doesn't exist.
    void record(const std::string& path, std::string_view bytes) {
        ResService::Instance().UpdateRes(path, 1000, CommonProxy::MD5Buffer(as_bytes(bytes)));
        recorded.push_back(path);
    }
    // Looks into the records' database directly. A path counts as dropped only if both its row and
    // its file are gone; a row without a file, or a file without a row, fails.
    void expect_all_dropped() const {
        const SQLTools::Db db = SQLTools::OpenDB(writable + "/" + ResService::kRecords);
        for (const std::string& path : recorded) {
            EXPECT_FALSE(
                Statement(db.get(), "select 1 from update_file_info where path=?", path).step())
                << path;
            EXPECT_FALSE(file_exists(writable + path)) << path;
        }
    }

    std::vector<std::string> recorded;
};

TEST_F(DamagedDownloads, GiveWayToThePackagesCopies) {
    const std::string shaders = path_of("shader/shaderEX"), figure = path_of("shader/model"),
                      font = path_of("gui/Font/semibold_sdf");
    for (const std::string& path : {shaders, figure, font, std::string("/misc/loading.lua"),
                                    std::string("/misc/android/effect.json")}) {
        // The order matters: the record gets the hash of the packaged bytes first, and only then
        // does the file shrink to one character.
        download(path);
        make_file(writable + path, "(");
    }
    const std::string gone = "/misc/android/model_shader.json",
                      empty = "/scriptspak/engineconfig_debug.lua";
    download(gone);
    // Here the record outlives its file altogether.
    std::filesystem::remove(writable + gone);
    download(empty);
    make_file(writable + empty, "");
    record("/data.vzdb", "rows");
    // A database lies where place_of says, not simply under its path in the writable folder, hence
    // the separate check at the end.
    make_file(ResService::place_of("/data.vzdb"), "garbage");

    // An archive's end tells what is in it, and is sound here.
    std::string bytes = content(package + shaders);
    // As many bytes go in as come out, so the size and all positions stay: of 10000 bytes, those
    // from 5000 to 5999 change. This replaces the one-character file that the loop left.
    bytes.replace(bytes.size() / 2, 1000, 1000, '?');
    make_file(writable + shaders, bytes);

    // The start should find the folder as a new process would, with no database still open from
    // the preparations.
    ResService::Instance().CloseAllDB();

    start_game_with("");
    frames_until([] { return ShaderManager::Instance().CheckAllShaderLoadComplete(); });
    EXPECT_NE(ShaderManager::Instance().FindShader("Unlit/Text"), nullptr);
    EXPECT_NE(UILabel::GetSDFFont("semibold", false), nullptr);
    EXPECT_EQ(logged("Model dependency shader config is null !"), 0);
    EXPECT_EQ(lua("type(ConfigTable)"), "table");
    expect_all_dropped();
    EXPECT_FALSE(file_exists(ResService::place_of("/data.vzdb")));
}

TEST_F(DamagedDownloads, ScriptsWhoseKeyIsLostGiveWayToThePackages) {
    const std::string path = "/scriptspak/android/game.pak";
    // The archive is whole and matches its record, but is packed with a seed that the client
    // doesn't have. `sealed` stays nil because its script never ran, and `hear` shows that the
    // package's scripts did.
    const auto sealed = tools::pack_scripts({{"lua_source/main.lua", "sealed = true"}},
                                            native::seed_from_text("a key that came with it"));
    make_file(writable + path, as_text(sealed));
    record(path, as_text(sealed));
    ResService::Instance().CloseAllDB();
    start_game_with("");
    EXPECT_EQ(lua("sealed, type(hear)"), "nil, function");
    EXPECT_TRUE(file_exists(writable + path)) << "it serves again once its key is back";
}

TEST_F(GameTest, StartsOnceThePlayerHasMadeRoomForIt) {
    install_script("");
    install_sample();
    // A plain file at this path lets nothing be created below it, which the start reports just
    // like a full disk.
    const std::string in_the_way = writable + "/scriptspak_source";
    make_file(in_the_way, "");
    Launch::without_update = true;
    ASSERT_TRUE(open_first_scene());
    frames_until([] { return logged("There isn't enough free storage") > 0; });

    std::filesystem::remove(in_the_way);
    // Getting the focus back, as when a player returns from clearing storage, makes the start try
    // again, so the obstacle has to go first.
    engine::Application::focused(true);
    frames_until([] { return logged("zClientProxy startLua") > 0; });
}

}  // namespace
}  // namespace client
