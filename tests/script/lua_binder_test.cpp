/*
 * Checks when C++ classes become visible to Lua: a few at once through BindFirst, more with calls
 * of FrameRegister, the rest through RegisterAll, and announced ones on first use. Tests start the
 * scripts, bind into their Lua state and ask that state for the classes by name.
 */
#include "script/lua_binder.h"

#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "script_fixture.h"

namespace client {
namespace {

class LuaBinderTest : public ScriptTest {};

TEST_F(LuaBinderTest, RegistersAFewClassesAFrameAndTheRestAtOnce) {
    auto& scripts = start();
    LuaBinder::BindFirst(scripts.GetL());
    EXPECT_EQ(value("Engine.SceneObject.Find('none')"), "nil");
    scripts.DoString("VLog.Log('{0} of {1}, {2}', 1, 'two', true) VLog.m_out_to_file = false");
    EXPECT_EQ(logged("1 of two, True"), 1);
    EXPECT_FALSE(VLog::m_out_to_file);

    LuaBinder::Bind(scripts.GetL());
    EXPECT_EQ(value("BehaviourHelper"), "nil");
    LuaBinder::FrameRegister();
    EXPECT_FALSE(LuaBinder::register_over);
    // How many calls it takes is left open; the bound of 1000 turns a class that never comes into
    // a failure instead of a hang.
    for (int frame = 0; frame < 1000 && value("BehaviourHelper") == "nil"; ++frame) {
        LuaBinder::FrameRegister();
    }
    EXPECT_EQ(value("BehaviourHelper"), "BehaviourHelper");
    LuaBinder::RegisterAll();
    EXPECT_TRUE(LuaBinder::register_over);
    EXPECT_EQ(value("CookieManagerSpace.CookieManager.Instance == "
                    "Singleton_CookieManagerSpace_CookieManager.GetInstance()"),
              "true");
    EXPECT_EQ(value("CommonConst.EngineVersion .. Util.GetAssetPath('ui/main.kessab')"),
              "120375/assetbundle/android/ui/main.kessab");
    LuaBinder::RegisterAll();
}

TEST_F(LuaBinderTest, AnnouncedClassesRegisterOnFirstUse) {
    auto& scripts = start();
    LuaBinder::Bind(scripts.GetL());
    int registered = 0;
    const auto routine = [&](lua_State* L) {
        ++registered;
        scripts.state().classes().bind(L, engine::class_of<engine::SceneObject>(), "Thing");
    };
    LuaBinder::AddDynamicBind("Thing", routine, "Rare", scripts.GetL());
    // A write is refused without running the routine. The read of Find below runs it, and
    // FindWithTag then meets a class already bound, so the count stays at 1.
    EXPECT_THAT(value("select(2, pcall(function() Rare.Thing.x = 1 end))"),
                testing::EndsWith("error write to a read-only table with key = x"));
    EXPECT_EQ(registered, 0);
    EXPECT_EQ(value("type(Rare.Thing.Find)"), "function");
    EXPECT_EQ(value("type(Rare.Thing.FindWithTag)"), "function");
    EXPECT_EQ(registered, 1);
    EXPECT_EQ(value("select(2, pcall(LuaBinder.RegisterOne, 'Thing'))"),
              "no class Thing to register");
}

}  // namespace
}  // namespace client
