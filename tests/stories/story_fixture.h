// A running game whose scripts load stories of a test's own making.
//
// `driver()` makes a driver that hears whatever it tells. The story that was loaded last is `root`.
#pragma once

#include "core/text/format.h"
#include "engine/scene/scene_object.h"
#include "script/lua_script_mgr.h"
#include "tests/support/game_fixture.h"

namespace client {

// Starts a game with Lua helpers that load stories, and lets C++ reach the result. Drawing has to
// be set up before the game starts, and the log is cleared afterwards, so that tests see just
// their own messages. load() clears the Lua global root, waits for the callback to fill it, and
// root() and at() read it from there; root() gives null when it is nil. at() needs a loaded story
// and an existing path.
class StoryTest : public GameTest {
public:
    explicit StoryTest(bool drawn = false) {
        if (drawn) draw_off_screen(256, 144);
        start_game_with(R"(
            local function note(...)
                local words = {}
                for i, value in ipairs({ ... }) do
                    if type(value) == "table" then value = value.g end
                    words[i] = type(value) == "number" and ("%.3g"):format(value) or value
                end
                hear(table.concat(words, " "))
            end
            function driver()
                local story = CinemaCutsceneMgr.New()
                story:SetGuiEventCallback(note)
                story:SetModelEffectCallback(note)
                story.onComplete = tell("complete")
                return story
            end
            function load(name)
                root = nil
                story:LoadCinema(name, function(loaded) root = loaded end)
            end
            function start() CommonConst.initLayers() story = driver() end
        )");
        forget_log();
    }

    engine::SceneObject* load(const std::string& name) {
        lua("load('" + name + "')");
        wait_until("root ~= nil");
        return root();
    }
    engine::SceneObject* root() {
        return scripts().GetLuaTable("_G").get<engine::SceneObject*>("root").value_or(nullptr);
    }
    template <typename T>
    T* at(std::string_view path) {
        return root()->transform().find(path)->object().component<T>();
    }

    // The division is cut to whole frames. Steps of 1/16 are exact in binary, so pass(2.25) is 36
    // frames that add up without rounding.
    void pass(double seconds, double step = 1.0 / 16) { frames(int(seconds / step), step); }
};

}  // namespace client
