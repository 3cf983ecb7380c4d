// For tests of the script host itself: packages of their own making, and scripts that know no class
// until the test binds it.
#pragma once

#include <filesystem>

#include "core/files/files.h"
#include "core/host.h"
#include "core/log/vlog.h"
#include "core/util/util.h"
#include "native/seed.h"
#include "script/lua_binder.h"
#include "script/lua_loader.h"
#include "script/lua_script_mgr.h"
#include "tests/support/client_fixture.h"
#include "tools/files.h"
#include "tools/script_packer/script_packer.h"

namespace client {

class ScriptTest : public ClientTest {
protected:
    ScriptTest() {
        std::filesystem::create_directories(package + "/scriptspak/android");
        VLog::OpenLog(writable);
    }

    void pack(const std::string& place, const tools::Scripts& scripts,
              std::uint32_t seed = native::GetEnctyptSeed()) const {
        tools::Scripts placed;
        for (const auto& [name, text] : scripts) placed["lua_source/" + name] = text;
        make_file(folder / place, as_text(tools::pack_scripts(placed, seed)));
    }

    // Starts the scripts with these files beside the sample's "core/global".
    LuaScriptMgr& start(tools::Scripts scripts = {}) {
        install_scripts(std::move(scripts));
        LuaLoader::Instance().Init();
        EXPECT_TRUE(LuaLoader::Instance().ReloadPak());
        LuaLoader::Instance().Start();
        forget_log();
        return *LuaScriptMgr::Instance();
    }

    // The text of a value that a script works out, for comparing.
    static std::string value(const std::string& expression) {
        const auto results =
            LuaScriptMgr::Instance()->DoString("return tostring(" + expression + ")");
        return results && !results->empty() ? results->front().as<std::string>().value_or("") : "";
    }

    static constexpr const char* kPackage = "package/scriptspak/android/game.pak";
    const std::filesystem::path folder = ClientTest::folder;
};

}  // namespace client
