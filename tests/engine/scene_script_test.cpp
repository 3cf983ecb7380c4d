#include "engine/application/classes.h"
#include "engine/application/input.h"
#include "engine/lua/state.h"
#include "engine/scene/classes.h"
#include "tests/engine/scene_fixture.h"

using namespace engine;

namespace {

const char* const kScript = R"lua(
    local room = SceneObject.New("room")
    local lamp = SceneObject.New("lamp")
    room.transform.eulerAngles = Vector3.New(0, 90, 0)
    lamp.transform:SetParent(room.transform, false)
    lamp.transform.localPosition = Vector3.New(0, 0, 2)
    assert(math.abs(lamp.transform.position.x - 2) < 0.001)
    assert(lamp:GetComponent(Transform) == lamp.transform)
    assert(SceneObject.Find("room/lamp") == lamp)

    local twin = SceneObject.Copy(room)
    assert(twin.name == "room(Clone)" and twin.transform.childCount == 1)
    SceneObject.DestroyNow(room)
    assert(SceneObject.Find("room/lamp") == nil)

    assert(Time.delta == 0.5)
    Time.scale = 0.5
    assert(Input.WentDown(Input.Key.Escape) and not Input.IsHeld(Input.Key.Tab))
    assert(Layers.Find("UI") == 5 and Layers.Find("none") == -1)
    assert(Preferences.GetNumber("no such", 3) == 3)
    assert(Screen.width == 1280 and Screen.orientation == Screen.Orientation.LandscapeLeft)
)lua";

using SceneScript = SceneTest;

TEST_F(SceneScript, ScriptsBuildAndMoveThings) {
    add_application_classes();
    add_scene_classes();
    lua::State state;
    lua_State* L = state.main();
    ASSERT_EQ(luaL_dofile(L, SOURCE_DIR "/sample/scripts/core/global.lua"), 0);
    lua_pushvalue(L, LUA_GLOBALSINDEX);
    for (const char* name : {"Application", "Device", "Input", "Preferences", "Screen", "Time",
                             "Component", "Layers", "SceneObject", "Transform"}) {
        state.classes().bind(L, *Classes::find(name), name);
    }
    Input::press(Key::kEscape, true);
    step(0.5);
    const bool failed = luaL_dostring(L, kScript);
    EXPECT_FALSE(failed) << lua_tostring(L, -1);
    EXPECT_EQ(Time::scale(), 0.5f);
    Input::let_go();
    step();
}

}  // namespace
