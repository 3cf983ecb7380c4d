/*
 * Runs one long script against the Util helpers after registering the binders, and lets the
 * script's own asserts judge what it gets back. The script sets the global passed at its very end,
 * so the C++ side needs to read only that flag and the log.
 */
#include "core/util/util.h"

#include "engine/scene/layers.h"
#include "engine/scene/scene.h"
#include "script/lua_binder.h"
#include "script_fixture.h"

namespace client {
namespace {

// Scripts get everything by numbers and names, so they prove the helpers best.
TEST_F(ScriptTest, UtilFindsAndMovesObjects) {
    // Layer 9 is the one the script puts room and lamp on and the one that the ray's mask 2 ^ 9
    // lets through; a mask of 1 means layer 0 and misses them.
    engine::Layers::set_name(9, "Terrain");
    LuaScriptMgr& scripts = start();
    LuaBinder::BindFirst(scripts.GetL());
    LuaBinder::Bind(scripts.GetL());
    LuaBinder::RegisterAll();
    // The lamp's box is centred at y = 2 and one unit high, so rays from above meet it at 2.5; at
    // x = 50 nothing is below and the height stays 7. outer and inner keep their results in a
    // local before returning, because a tail call would drop their frames from the trace.
    scripts.DoString(R"(
        local room = Engine.SceneObject.New("room")
        local lamp = Engine.SceneObject.New("lamp")
        lamp.transform:SetParent(room.transform)
        lamp:AddComponent("BoxCollider")
        lamp:SetActive(false)
        assert(Util.GetChild(room, "lamp", false) == lamp)
        assert(Util.GetChild(room, "room", false) == room)
        assert(Util.GetChild(room, "chair", false) == nil)

        local found = Util.GetControl(room, {"lamp", "BoxCollider", "room", "Transform"})
        assert(#found == 2 and found[2] == room.transform)
        assert(#Util.GetControl(room, {"lamp", "BoxCollider", "chair", "Transform"}) == 0)

        Util.SetTransformPos(lamp.transform, 1, 2, 3)
        local x, y, z = Util.GetTransformPos(lamp.transform)
        assert(x == 1 and y == 2 and z == 3)

        Util.SetObjectAndChildrenLayer(room, 9)
        lamp:SetActive(true)
        local hit, hx, hy, hz = Util.PhysicRaycast(1, 10, 3, 0, -1, 0, 100, 2 ^ 9)
        assert(hit == 1 and hy == 2.5, hy)
        assert(Util.PhysicRaycast(1, 10, 3, 0, -1, 0, 100, 1) == 0)
        assert(Util.GetTerrainPos(Vector3.New(1, 0, 3)).y == 2.5)
        assert(Util.GetTerrainPos(Vector3.New(50, 7, 3)).y == 7)

        assert(Util.IsFunExist("AR") and not Util.IsFunExist("ar"))
        assert(Util.IsMemExist(Engine.Transform, "SetParent"))
        assert(not Util.IsMemExist(Engine.Transform, "Fly"))
        assert(Util.IsMemExist(UILabelSDFExt, "sdfFontSuffix"))

        function inner() local names = Util.GetStackTraceModelName() return names end
        function outer() local names = inner() return names end
        local names = outer()
        assert(names == 'outer()->inner()', names)

        Util.Iflog(true, "{0} of {1}", "one", 2)
        Util.Iflog(false, "unheard")
        passed = true
    )");
    EXPECT_TRUE(scripts.GetLuaTable("_G").get<bool>("passed").value_or(false))
        << testing::PrintToString(log());
    EXPECT_EQ(logged("one of 2"), 1);
    EXPECT_EQ(logged("unheard"), 0);
}

}  // namespace
}  // namespace client
