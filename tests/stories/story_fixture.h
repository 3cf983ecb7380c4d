// A running game whose scripts load stories of a test's own making.
//
// `driver()` makes a driver that notes in `heard` whatever it tells, and runs `on[event]` where a
// test has set one. The story that was loaded last is `root`.
#pragma once

#include "core/text/format.h"
#include "core/util/util.h"
#include "engine/scene/scene_object.h"
#include "resources/store/res_service.h"
#include "script/lua_script_mgr.h"
#include "tests/support/client_fixture.h"
#include "tests/support/run_frames.h"
#include "tools/bundle_writer/bundle_writer.h"

namespace client {

class StoryTest : public ClientTest {
public:
    explicit StoryTest(bool drawn = false) {
        if (drawn) draw_off_screen(256, 144);
        install_scripts({{"main.lua", R"(
            heard, on = {}, {}
            function tell(...)
                local words = {}
                for i, value in ipairs({ ... }) do
                    if type(value) == "table" then value = value.g end
                    words[i] = type(value) == "number" and ("%.3g"):format(value) or value
                end
                local event = table.concat(words, " ")
                heard[#heard + 1] = event
                local handler = on[event]
                on[event] = nil
                if handler then handler() end
            end
            function driver()
                local story = CinemaCutsceneMgr.New()
                story:SetGuiEventCallback(tell)
                story:SetModelEffectCallback(tell)
                story.onComplete = function() tell("complete") end
                return story
            end
            function load(name)
                root = nil
                story:LoadCinema(name, function(loaded) root = loaded end)
            end
            function start() CommonConst.initLayers() story = driver() end
            function OnCreateUiManager() UILoadPanel.Instance:Destroy() end
            function update() end
            function OnNetRecv() end
            function Stop() end
        )"}});
        start_game();
        forget_log();
    }

    // As a file that has been downloaded.
    void install(const std::string& bundle, const tools::BundleFiles& files) const {
        const std::string path = Util::GetAssetPath(bundle + ".kessab");
        const auto bytes = tools::pack_bundle(files);
        make_file(writable + path, std::string(bytes.begin(), bytes.end()));
        ResService::Instance().UpdateRes(path, 1, "");
    }

    // The clock stands still meanwhile.
    void wait(const std::function<bool()>& holds) {
        run_frames_until([this] { frame(0); }, holds);
    }
    engine::SceneObject* load(const std::string& name) {
        lua("load('" + name + "')");
        wait([&] { return lua("root ~= nil") == "true"; });
        return root();
    }
    engine::SceneObject* root() {
        return scripts().GetLuaTable("_G").get<engine::SceneObject*>("root").value_or(nullptr);
    }
    template <typename T>
    T* at(std::string_view path) {
        return root()->transform().find(path)->object().component<T>();
    }

    // What was heard since the last time.
    std::string heard() {
        return lua("local all = table.concat(heard, ', ') heard = {} return all");
    }
    void pass(double seconds, double step = 1.0 / 16) { frames(int(seconds / step), step); }
};

}  // namespace client
