// A client of its own for one test: folders for the package and for what it writes, every log line,
// and scripts that are read from packages as the game's are.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <string>
#include <vector>

#include "core/files/files.h"
#include "core/host.h"
#include "core/log/vlog.h"
#include "core/util/util.h"
#include "native/seed.h"
#include "script/lua_binder.h"
#include "script/lua_loader.h"
#include "script/lua_script_mgr.h"
#include "tools/files.h"
#include "tools/script_packer/script_packer.h"

namespace client {

class ScriptTest : public testing::Test {
protected:
    ScriptTest() {
        std::string pattern = testing::TempDir() + "scriptXXXXXX";
        folder = mkdtemp(pattern.data());
        std::filesystem::create_directories(folder / "packaged/scriptspak/android");
        std::filesystem::create_directories(folder / "written");
        host().streaming_assets_path = [this] { return (folder / "packaged").string(); };
        host().persistent_data_path = [this] { return (folder / "written").string(); };
        Util::Initpath();
        lines.clear();
        VLog::OpenLog(folder / "written");
        VLog::remote_echo = [](std::string_view line) { lines.emplace_back(line); };
    }

    ~ScriptTest() override {
        LuaScriptMgr::Destroy();
        LuaLoader::DestroyInstance();
        LuaBinder::register_over = false;
        LuaScriptMgr::LuaPath.reset();
        LuaScriptMgr::LuaGetBuf.reset();
        VLog::QuitGame();
        VLog::remote_echo = nullptr;
        std::filesystem::remove_all(folder);
    }

    void pack(const std::string& place, const tools::Scripts& scripts,
              std::uint32_t seed = native::GetEnctyptSeed()) const {
        tools::Scripts placed;
        for (const auto& [name, text] : scripts) placed["lua_source/" + name] = text;
        std::filesystem::create_directories((folder / place).parent_path());
        tools::write_file(folder / place, tools::pack_scripts(placed, seed));
    }

    // Starts the scripts with these files beside the sample's "core/global".
    LuaScriptMgr& start(tools::Scripts scripts = {}) {
        scripts["core/global.lua"] = tools::read_file(SOURCE_DIR "/sample/scripts/core/global.lua");
        pack(kPackage, scripts);
        LuaLoader::Instance().Init();
        EXPECT_TRUE(LuaLoader::Instance().ReloadPak());
        LuaLoader::Instance().Start();
        lines.clear();
        return *LuaScriptMgr::Instance();
    }

    // How many log lines hold that text.
    static long logged(std::string_view text) {
        return std::count_if(lines.begin(), lines.end(), [text](const std::string& line) {
            return line.find(text) != std::string::npos;
        });
    }
    // The text of a value that a script works out, for comparing.
    static std::string value(const std::string& expression) {
        const auto results =
            LuaScriptMgr::Instance()->DoString("return tostring(" + expression + ")");
        return results && !results->empty() ? results->front().as<std::string>().value_or("") : "";
    }

    static constexpr const char* kPackage = "packaged/scriptspak/android/game.pak";
    static inline std::vector<std::string> lines;
    std::filesystem::path folder;
};

}  // namespace client
