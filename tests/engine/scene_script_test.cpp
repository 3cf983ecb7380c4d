/*
 * Runs one Lua script against the engine's classes and reports the script's own error message if
 * it fails. C++ first prepares what the script reads: classes bound by name, a global material, a
 * pressed key and a frame of 0.5 seconds. The script then builds, moves, copies and destroys
 * objects, and its change to Time.scale is read back in C++ to show that writes from Lua arrive.
 */
#include "engine/application/input.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/shading/material.h"
#include "engine/lua/convert.h"
#include "engine/lua/state.h"
#include "engine/object/class_info.h"
#include "tests/engine/scene_fixture.h"
#include "tests/support/source_path.h"

using namespace engine;

namespace {

// Turned by 90 degrees about y, the room takes the lamp's local (0, 0, 2) to world x = 2.
// localToWorld gives a copy: Set(1, 3, 7) writes row 1, column 3, which lifts point.y to 7 while
// the lamp stays at y = 0. Indices run from 0 to 3, so Get(4, 0) raises an error for pcall to
// catch.
const char* const kScript = R"lua(
    local room = SceneObject.New("room")
    local lamp = SceneObject.New("lamp")
    room.transform.eulerAngles = Vector3.New(0, 90, 0)
    lamp.transform:SetParent(room.transform, false)
    lamp.transform.localPosition = Vector3.New(0, 0, 2)
    assert(math.abs(lamp.transform.position.x - 2) < 0.001)
    assert(lamp:GetComponent(Transform) == lamp.transform)
    assert(SceneObject.Find("room/lamp") == lamp)

    local place = lamp.transform.localToWorld
    place:Set(1, 3, 7)
    local point = place:Times(Vector4.New(0, 0, 0, 1))
    assert(point.y == 7 and lamp.transform.position.y == 0)
    assert(place.inverse:Times(place):Get(1, 1) == 1)
    assert(Matrix4x4.New(Vector3.New(1, 2, 3), Quaternion.New(0, 0, 0, 1), Vector3.New(1, 1, 1))
           .transpose:Get(3, 2) == 3)
    assert(not pcall(place.Get, place, 4, 0))
    material:SetMatrix("_Place", place)
    assert(material:GetMatrix("_Place"):Get(1, 3) == 7)
    local camera = lamp:AddComponent("Camera")
    camera.viewport = Rect.New(0, 0, 0.5, 1)
    assert(camera.viewport.width == 0.5)
    camera.projection = Matrix4x4.New()
    assert(camera.projection:Get(0, 0) == 1)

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
    lua::State state;
    lua_State* L = state.main();
    ASSERT_EQ(luaL_dofile(L, source_path("sample/scripts/core/global.lua").c_str()), 0);
    lua_pushvalue(L, LUA_GLOBALSINDEX);
    for (const char* name :
         {"Application", "Device", "Input", "Preferences", "Screen", "Time", "Component", "Layers",
          "Matrix4x4", "Rect", "SceneObject", "Transform"}) {
        state.classes().bind(L, *Classes::find(name), name);
    }
    auto* material = make<Material>();
    lua::push_object(L, material);
    lua_setglobal(L, "material");
    // The press comes before the step, so that the script finds the key as gone down in the
    // current frame.
    Input::press(Key::kEscape, true);
    step(0.5);
    const bool failed = luaL_dostring(L, kScript);
    // An EXPECT lets the cleanup below run even after a script error, whose message lies on top of
    // the stack.
    EXPECT_FALSE(failed) << lua_tostring(L, -1);
    EXPECT_EQ(Time::scale(), 0.5f);
    destroy(material);
    Input::let_go();
    step();
}

}  // namespace
