// `GameTest`: the real driver and the sample's content, with a script and bundles of a test's own.
//
//     start_game_with("function start() lamp = Engine.SceneObject.New('lamp') end");
//     install("effect/glow_prefab", {{"glow.object.json", "{}"}});
//     lua("on.lit = function() lamp.active = true end  load_glow(tell('lit'))");
//     wait_for("lit");
//
// The script notes events: `hear(event)` adds one to the list `heard`, and runs `on[event]` once if
// a test has set that. `tell(event)` is a callback that hears it.
#pragma once

#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "resources/store/res_service.h"
#include "resources/update/update_controller_ex.h"
#include "tests/support/client_fixture.h"
#include "tools/bundle_writer/bundle_writer.h"

namespace client {

class GameTest : public ClientTest {
public:
    // Of the functions that a game must have, the script needs only those that it cares about.
    void install_script(const std::string& script) const {
        install_scripts({{"main.lua", R"(
            function start() end
            function OnCreateUiManager() UILoadPanel.Instance:Destroy() end
            function update() end
            function OnNetRecv() end
            function Stop() end

            heard, on = {}, {}
            function hear(event)
                heard[#heard + 1] = event
                local handler = on[event]
                on[event] = nil
                if handler then handler() end
            end
            function tell(event) return function() hear(event) end end
        )" + script},
                         {"reload.lua", ""}});
    }
    void start_game_with(const std::string& script) {
        install_script(script);
        start_game();
    }

    static std::string path_of(const std::string& bundle) {
        return Util::GetAssetPath(bundle + ".kessab");
    }
    static std::string packed(const tools::BundleFiles& files) {
        const auto bytes = tools::pack_bundle(files);
        return {bytes.begin(), bytes.end()};
    }
    // Both leave the file as an update does, newer than any of the package.
    void download(const std::string& path, std::string_view bytes) const {
        make_file(writable + path, bytes);
        ResService::Instance().UpdateRes(path, 1000, "");
    }
    void install(const std::string& bundle, const tools::BundleFiles& files) const {
        download(path_of(bundle), packed(files));
    }

    // As when the player has logged in, and the studio's new files are in their places.
    void finish_update() {
        zClientProxy::IsReConnect = UpdateControllerEx::Instance().bHasUpdate = true;
        const auto updates = [] { return logged("zClientProxy_Reload_end"); };
        const long before = updates();
        UpdateControllerEx::Reload();
        wait([&] { return updates() > before; });
    }

    std::string events() { return lua("table.concat(heard, ', ')"); }
    std::string news() {  // and forgets them
        const std::string all = events();
        lua("heard = {}");
        return all;
    }
    void wait_for(const std::string& event) {
        wait([&] { return has_heard(event); });
    }
    bool has_heard(const std::string& event) {
        return (", " + events() + ",").find(" " + event + ",") != std::string::npos;
    }
};

}  // namespace client
