/*
 * Checks which script packages LuaLoader reads and whose text wins when several hold the same
 * script. Tests put packages into the installed and writable folders, call Init once, and call
 * ReloadPak after a change, as new files count only from then on. ReloadPak returns false when a
 * package it needs can't be used. It also keeps writable copies of installed packages in step with
 * their originals.
 */
#include "script/lua_loader.h"

#include "core/settings/client_info.h"
#include "core/settings/common_proxy.h"
#include "script_fixture.h"
#include "tests/support/release_key.h"

namespace client {
namespace {

using testing::ElementsAre;

class LuaLoaderTest : public ScriptTest {
protected:
    static constexpr const char* kCopy = "writable/scriptspak_source/android/game.pak";

    // A script that can't be read gives an empty text, which some tests below expect.
    std::string read(const std::string& script) {
        return std::string(LuaLoader::Instance().GetFileBuff("lua_source/" + script).text());
    }
    // Cuts the package to 30 bytes, so it is still found but can't be read.
    void damage(const char* place) { std::filesystem::resize_file(folder / place, 30); }
};

TEST_F(LuaLoaderTest, ReadsInstalledThenWritablePackages) {
    pack(kPackage, {{"a.lua", "installed"}, {"b.lua", "installed"}});
    pack("package/scriptspak/android/z.pak", {{"b.lua", "later"}});
    pack("writable/scriptspak/android/game.pak", {{"a.lua", "updated"}, {"b.lua", "updated"}});
    pack("writable/scriptspak/android/sub/config.pak", {{"c.lua", "c"}});
    pack("writable/scriptspak/android/new.pak", {{"a.lua", "new"}});
    tools::write_file(folder / "package/scriptspak/android/readme.txt", "");

    LuaLoader& loader = LuaLoader::Instance();
    loader.Init();
    EXPECT_FALSE(loader.IsFileExist("lua_source/a.lua"));
    EXPECT_EQ(Util::LuaPath("a"), "");
    ClientInfo::LoginMode = 6;  // leaves writable configuration packages out
    EXPECT_TRUE(loader.ReloadPak());
    ClientInfo::LoginMode = 0;
    // A writable package replaces the installed one of the same name but keeps its turn, so z.pak
    // still comes after game.pak and wins b.lua. new.pak has no installed counterpart, comes last
    // and wins a.lua.
    EXPECT_THAT(loader.pak_files(), ElementsAre("game.pak", "z.pak", "new.pak"));
    EXPECT_EQ(read("a.lua"), "new");
    EXPECT_EQ(read("b.lua"), "later");
    EXPECT_EQ(Util::LuaPath("a"), "lua_source/a.lua");
    EXPECT_EQ(Util::LuaPath("a.lua"), "lua_source/a.lua");
    EXPECT_EQ(Util::LuaPath("c"), "");

    EXPECT_EQ(read("c.lua"), "");
    EXPECT_EQ(logged("Read script failed lua_source/c.lua"), 1);
    // Its place is directly in the folder, wherever it was found.
    EXPECT_FALSE(loader.ReloadPak());
    EXPECT_EQ(logged("/scriptspak/android/config.pak Reaad Failed !!"), 1);
}

TEST_F(LuaLoaderTest, MendsCopiesOfInstalledPackages) {
    pack(kPackage, {{"a.lua", "one"}});
    LuaLoader& loader = LuaLoader::Instance();
    loader.Init();
    loader.ExportLuaPak();
    EXPECT_TRUE(loader.ReloadPak());
    EXPECT_EQ(logged("ExportLuaPak file game.pak"), 1);

    // The installed package is intact, so the copy can be made again from it. At the end of the
    // test both are broken, and the reload has to fail.
    damage(kCopy);
    EXPECT_TRUE(loader.ReloadPak());
    EXPECT_EQ(read("a.lua"), "one");

    std::filesystem::remove(folder / kCopy);
    EXPECT_TRUE(loader.ReloadPak());

    // An author has packed the game anew, without another number.
    pack(kPackage, {{"a.lua", "new"}});
    // The version is the same as before, so the change has to be noticed from the package itself.
    EXPECT_TRUE(loader.ReloadPak());
    EXPECT_EQ(read("a.lua"), "new");

    // Another installation over the kept data.
    pack(kPackage, {{"a.lua", "two"}});
    std::filesystem::create_directories(folder / "package/version");
    tools::write_file(folder / "package/version/version.txt", "2");
    EXPECT_TRUE(loader.ReloadPak());
    EXPECT_EQ(read("a.lua"), "two");

    damage(kPackage);
    damage(kCopy);
    EXPECT_FALSE(loader.ReloadPak());
}

TEST_F(LuaLoaderTest, WithAReleaseKeyReadsOnlyWhatThePackageOrTheStudioVouchesFor) {
    const ReleaseKey studio;
    const std::string place = writable + "/scriptspak/android/game.pak";
    pack(kPackage, {{"a.lua", "installed"}});
    LuaLoader& loader = LuaLoader::Instance();
    loader.Init();
    EXPECT_TRUE(loader.ReloadPak());

    // A copy that differs from the installed package is replaced, not refused, so the reload still
    // succeeds.
    pack(kCopy, {{"a.lua", "evil"}});
    EXPECT_TRUE(loader.ReloadPak());
    EXPECT_EQ(read("a.lua"), "installed") << "the copy is made again";

    pack("writable/scriptspak/android/game.pak", {{"a.lua", "updated"}});
    const std::string update = content(place);
    // An update is no copy, so it can't be made again from the installed package. Until released()
    // wraps the same bytes together with their path, the reload fails and names the package.
    EXPECT_FALSE(loader.ReloadPak());
    EXPECT_EQ(loader.unread_package(), "/scriptspak/android/game.pak");
    make_file(place, studio.released("/scriptspak/android/game.pak", 2, update));
    EXPECT_TRUE(loader.ReloadPak());
    EXPECT_EQ(read("a.lua"), "updated");
}

TEST_F(LuaLoaderTest, OpensEachPackageWithTheKeyThatItCameWith) {
    // The line end doesn't belong to the key: the package is sealed with the seed of the word
    // alone.
    tools::write_file(folder / "package/key.txt", "secret\n");
    CommonProxy::lua_key_path = "key.txt";
    pack(kPackage, {{"a.lua", "sealed"}}, native::seed_from_text("secret"));
    LuaLoader::Instance().Init();
    EXPECT_TRUE(LuaLoader::Instance().ReloadPak());
    EXPECT_EQ(read("a.lua"), "sealed");

    make_file(writable + "/key.txt", "another");  // by an update
    pack("writable/scriptspak/android/new.pak", {{"b.lua", "new"}},
         native::seed_from_text("another"));
    // One reload needs both keys: the installed package still opens with its own, the new one with
    // the key from the writable folder.
    EXPECT_TRUE(LuaLoader::Instance().ReloadPak());
    EXPECT_EQ(read("a.lua") + read("b.lua"), "sealednew");
    EXPECT_EQ(logged("secret") + logged("another"), 0);
}

TEST_F(LuaLoaderTest, OnAFullDiskRunsTheScriptsOfThisInstallationOnly) {
    pack(kPackage, {{"a.lua", "one"}});
    LuaLoader& loader = LuaLoader::Instance();
    loader.Init();
    EXPECT_TRUE(loader.ReloadPak());
    LuaLoader::ExportResourceFile = [](const auto&, const auto&) { return false; };
    loader.ExportLuaPak();
    // The installed package hasn't changed since the last reload, so failing exports do no harm
    // yet.
    EXPECT_TRUE(loader.ReloadPak());
    pack(kPackage, {{"a.lua", "two"}});
    EXPECT_FALSE(loader.ReloadPak());
    EXPECT_TRUE(loader.lacks_room());
    // The old text "one" would belong to another installation, so nothing is read in its place.
    EXPECT_EQ(read("a.lua"), "");
}

TEST_F(LuaLoaderTest, ReadsPackagesFromMemory) {
    LuaLoader& loader = LuaLoader::Instance();
    Bytes package = tools::pack_scripts({{"a/b.lua", "text"}}, native::GetEnctyptSeed());
    EXPECT_TRUE(loader.ParsePackageFile(package));
    EXPECT_EQ(loader.GetLuaPakCount(), 1);
    EXPECT_EQ(as_text(*loader.GetParsedFile("/a/b.lua")), "text");
    EXPECT_FALSE(loader.GetParsedFile("a/c.lua"));

    EXPECT_FALSE(loader.ParsePackageFile(std::nullopt));
    EXPECT_FALSE(loader.ParsePackageFile(Bytes{}));
    // Two calls have failed but one line is logged, so one of the two, missing or empty data, is
    // turned down silently.
    EXPECT_EQ(logged("Can't find lua data"), 1);
    package[4] = 2;
    EXPECT_FALSE(loader.ParsePackageFile(package));
    EXPECT_EQ(logged("Lua Pak File Update!"), 1);
    package[0] = 'B';
    // Byte 4 is still wrong too, so this message shows that the mark at the front is checked
    // before the version.
    EXPECT_FALSE(loader.ParsePackageFile(package));
    EXPECT_EQ(logged("Lua Pak File Format Error!"), 1);
}

}  // namespace
}  // namespace client
