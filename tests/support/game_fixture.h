// `GameTest`: the real driver and the sample's content, with a script and bundles of a test's own.
//
//     start_game_with("function start() lamp = Engine.SceneObject.New('lamp') end");
//     install("effect/glow_prefab", {{"glow.object.json", "{}"}});
//     wait([&] { return lua("loaded") == "true"; });
#pragma once

#include "core/util/util.h"
#include "resources/store/res_service.h"
#include "tests/support/client_fixture.h"
#include "tests/support/run_frames.h"
#include "tools/bundle_writer/bundle_writer.h"

namespace client {

class GameTest : public ClientTest {
public:
    // Of the functions that a game must have, the script needs only those that it cares about.
    void start_game_with(const std::string& script) {
        install_scripts({{"main.lua", R"(
            function start() end
            function OnCreateUiManager() UILoadPanel.Instance:Destroy() end
            function update() end
            function OnNetRecv() end
            function Stop() end
        )" + script}});
        start_game();
    }

    static std::string path_of(const std::string& bundle) {
        return Util::GetAssetPath(bundle + ".kessab");
    }
    static std::string packed(const tools::BundleFiles& files) {
        const auto bytes = tools::pack_bundle(files);
        return {bytes.begin(), bytes.end()};
    }
    // Both leave the file as an update does.
    void download(const std::string& path, std::string_view bytes) const {
        make_file(writable + path, bytes);
        ResService::Instance().UpdateRes(path, 1, "");
    }
    void install(const std::string& bundle, const tools::BundleFiles& files) const {
        download(path_of(bundle), packed(files));
    }

    // The clock stands still meanwhile, so that nothing ages or times out on a busy machine.
    void wait(const std::function<bool()>& holds) {
        run_frames_until([this] { frame(0); }, holds);
    }
};

}  // namespace client
