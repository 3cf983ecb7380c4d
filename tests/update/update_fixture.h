// An installed game, the studio that updates it, and as many runs of the client as a test wants.
#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/data/json_helper.h"
#include "core/files/files.h"
#include "core/log/vlog.h"
#include "core/settings/client_info.h"
#include "core/util/util.h"
#include "engine/application/application.h"
#include "engine/application/time.h"
#include "resources/store/res_service.h"
#include "script/lua_script_mgr.h"
#include "tests/support/client_fixture.h"
#include "tests/support/run_frames.h"
#include "tests/support/source_path.h"
#include "tests/update/updating_client.h"
#include "tools/studio_service/studio.h"

namespace client {

class UpdateTest : public ClientTest {
protected:
    using Studio = service::Studio;

    UpdateTest() {
        engine::Time::set_clock({});
        settings.package = package;
        settings.home = writable;
        std::filesystem::copy(source_path("sample/package"), settings.package,
                              std::filesystem::copy_options::recursive);
        // What is left out: the sources of the loading screen's bundle.
        std::filesystem::remove_all(settings.package + "/platform/android");
        settings.config_url = studio.config_url();
    }
    ~UpdateTest() override { client.reset(); }  // before the studio

    // A package of that version; at level 40 it has every file of the game, as they are now.
    void install(int version, int level = CommonProxy::kFullPackage) {
        Json list = Json::object();
        for (const auto& [path, file] : studio.files) list[path] = {{"version", file.version}};
        if (list.empty()) list["/none"] = Json::object();
        write("/version/version.txt", std::to_string(version));
        write("/version/level.txt", std::to_string(level));
        write("/pack/rawpack/local_res.json", JsonHelper::ToJson(list));
    }

    // Runs frames until the condition holds.
    template <typename Condition>
    void run_until(Condition holds) {
        run_frames_until([this] { client->run_frame(); }, holds);
    }

    // Starts the client anew. "finished", or the number that the player is shown.
    std::string update() {
        start();
        return result();
    }
    void start() {
        client.reset();
        forget_log();
        client = std::make_unique<UpdatingClient>(settings);
    }
    std::string result() {
        run_until([this] { return client->finished() || client->failed(); });
        return client->finished() ? "finished" : shown("error") + shown("top");
    }

    // What the loading screen shows.
    static std::string shown(const std::string& place) {
        const LuaTable texts = Singleton<LuaScriptMgr>::Instance().GetLuaTable("LoadingView.texts");
        return texts.get<std::string>(place).value_or("");
    }

    std::string read(const std::string& path) const {
        const std::string place = settings.home + path;
        return file_exists(place) ? std::string(as_text(read_file(place))) : "none";
    }
    void write(const std::string& path, std::string_view content) const {
        make_file(package + path, content);
    }

    Studio studio;
    UpdatingClient::Settings settings;
    std::unique_ptr<UpdatingClient> client;
};

}  // namespace client
