// What scripts hear of scene objects, and what is known of what they hold.
#include "engine/object/describe.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "script/behaviour_helper.h"
#include "script/editor_debug_lua_state.h"
#include "script/object_translator.h"
#include "script_fixture.h"
#include "tests/support/source_path.h"

namespace client {
namespace {

class SceneScriptsTest : public ScriptTest {
protected:
    SceneScriptsTest() : scripts(start()) {
        lua_State* L = scripts.GetL();
        // start() binds no classes, so the two that the tests name are put among the globals here.
        lua_pushvalue(L, LUA_GLOBALSINDEX);
        scripts.state().classes().bind(L, engine::class_of<BehaviourHelper>(), "BehaviourHelper");
        scripts.state().classes().bind(L, engine::class_of<engine::SceneObject>(), "SceneObject");
        lua_pop(L, 1);
    }
    LuaScriptMgr& scripts;
};

TEST_F(SceneScriptsTest, HelperTellsEachEventInOrder) {
    scripts.DoString(R"(
        object = SceneObject.New("lamp")
        helper = object:AddComponent(BehaviourHelper)
        heard = ""
        local function hear(text) return function() heard = heard .. text end end
        helper:RigisterStartCall(hear "s")
        helper:RigisterUpdateCall(hear "u")
        helper:RigisterUpdateCall(function() local x = nil + 1 end)
        helper:RigisterUpdateCall(hear "U")
        helper:RigisterUpdateCall(nil)
        helper:RigisterOnDestroy(hear "d")
        helper:RigisterBecameVisibleCall(hear "v")
        helper:RigisterBecameInVisibleCall(hear "i")
        helper.OnBecameVisibleDelete = BehaviourHelper.sceneObjectDelegate(
            function(own) heard = heard .. own.name end)
        helper:RigisterTriggerEnter(function(other) heard = heard .. "<" .. other.name .. ">" end)
    )");
    engine::Frame::run();
    // One frame runs start before update, and the updates in the order they were registered. The
    // second of them raises an error, which is logged without keeping "U" from its turn, and
    // registering nil adds nothing.
    EXPECT_EQ(value("heard"), "suU");
    EXPECT_EQ(logged("attempt to perform arithmetic"), 1);

    scripts.DoString("heard = ''");
    engine::SceneObject* object = engine::Scene::find("lamp");
    auto* helper = object->component<BehaviourHelper>();
    helper->became_invisible();  // it was never visible
    helper->became_visible();
    helper->became_visible();
    helper->became_invisible();
    engine::SceneObject* other = engine::SceneObject::create("other");
    // The transform is passed as a plain Component, and the script still reads the name of its
    // object, "other", from it.
    object->send_message("OnTriggerEnter", static_cast<engine::Component*>(&other->transform()));
    const int references = scripts.state().references();
    engine::destroy_now(object);
    // became_visible and became_invisible were called twice, yet "v" and "i" stand here once: a
    // call that changes nothing is not told.
    EXPECT_EQ(value("heard"), "vlampi<other>d");
    // Destroying the object lets go of nine functions: one for start, three for update, one each
    // for destroy, visible, invisible and trigger, and the one inside the delegate.
    EXPECT_EQ(scripts.state().references(), references - 9);
}

// Once compiled, scripts move objects without Lua's own C interface.
TEST_F(SceneScriptsTest, CompiledMovesAreCheckedAsAllOthers) {
    // The loop runs 200 times so that it gets compiled, and only its last round assigns the value
    // under test. pcall gives no second result on success, so move then returns "nil".
    scripts.DoString(R"(
        lamp = SceneObject.New("lamp")
        place = lamp.transform
        function move(last)
            local _, problem = pcall(function()
                for i = 1, 200 do place.localPosition = i < 200 and { x = i, y = 1 } or last end
            end)
            return tostring(problem)
        end
    )");
    EXPECT_EQ(value("move({ x = 7, z = 2 })"), "nil");
    // 7 + 0 + 2: the y that is missing from the table becomes 0 and does not keep the 1 of the
    // rounds before, which would make 10.
    EXPECT_EQ(value("place.localPosition.x + place.localPosition.y + place.localPosition.z"), "9");
    EXPECT_THAT(value("move(5)"), testing::HasSubstr("Vector3 expected, got number"));
    EXPECT_THAT(value("move({ x = true })"), testing::HasSubstr("number expected, got boolean"));
    scripts.DoString("SceneObject.DestroyNow(lamp)");
    // place outlives its object in Lua, so the assignment itself has to notice the destruction,
    // here in the very first round.
    EXPECT_THAT(value("move({})"), testing::HasSubstr("it was destroyed"));
}

TEST_F(SceneScriptsTest, CountsObjectsThatScriptsForgot) {
    scripts.DoString("kept = SceneObject.New('kept')");
    scripts.LuaGC();
    const int count = ObjectTranslator::GetObjCnt(), gone = ObjectTranslator::GetNullObjCnt();
    ObjectTranslator::PrintLuaObject();  // not yet
    ObjectTranslator::OpenLuaObjectStatistic();
    scripts.DoString("lost = SceneObject.New('lost')\nlocal garbage = SceneObject.New('x')");
    engine::destroy_now(engine::Scene::find("lost"));
    scripts.LuaGC();
    // Two objects were made, but nothing holds "x" any more. "lost" is still held by its global
    // though destroyed, so it counts here and among the null ones.
    EXPECT_EQ(ObjectTranslator::GetObjCnt(), count + 1);
    EXPECT_EQ(ObjectTranslator::GetNullObjCnt(), gone + 1);

    ObjectTranslator::PrintNullObjectName();
    EXPECT_EQ(logged("name[ lost (SceneObject) ]  trace : "), 1);
    ObjectTranslator::PrintLuaObject();
    const std::string report = tools::read_file(folder / "writable/snap0.txt");
    // kept was made before noting began, so its add_name is empty; lost was noted when made and
    // has only that name left, its current one being nil.
    EXPECT_NE(report.find("current_name[kept (SceneObject)]\tadd_name[]"), std::string::npos);
    EXPECT_NE(report.find("current_name[nil]\tadd_name[lost (SceneObject)]\ttrace[|stack"),
              std::string::npos);
    scripts.DoString("lost = nil");
    scripts.LuaGC();
    EXPECT_EQ(ObjectTranslator::GetNullObjCnt(), gone);
}

using GameScriptsTest = ClientTest;

TEST_F(GameScriptsTest, MayHaveTheirObjectsNoted) {
    lua("CommonConst.LuaObjectStatistic = true"
        " kept = Engine.SceneObject.New('kept') Util.PrintLuaObject()");
    EXPECT_THAT(content(writable + "/snap0.txt"),
                testing::HasSubstr("add_name[kept (SceneObject)]\ttrace[|stack"));
    lua("CommonConst.LuaObjectStatistic = false");
    EXPECT_EQ(lua("CommonConst.LuaObjectStatistic"), "false");
}

using EditorScriptsTest = ScriptTest;

TEST_F(EditorScriptsTest, ToolsReadTablesOfTheProjectsScripts) {
    using Editor = EditorDebugLuaState;
    // The tools find the scripts beside Assets, in 3dscripts/lua_source, so the path and the file
    // are set up before the manager is used.
    Util::set_m_data_path((folder / "project/Assets").string());
    std::filesystem::create_directories(folder / "project/3dscripts/lua_source/core");
    std::filesystem::copy_file(source_path("sample/scripts/core/global.lua"),
                               folder / "project/3dscripts/lua_source/core/global.lua");
    Editor::GetLuaScriptMgr().DoString(
        "Fog = {name = 'thick', near = '2.5', colour = Color.red, at = Vector3(1, 2, 3), in_ = "
        "{}}");
    const LuaTable fog = Editor::GetGlobalTable("Fog");
    EXPECT_EQ(Editor::GetStringFromTalbe("name", fog), "thick");
    // at holds a vector, so there is no text to give; near holds the string '2.5' and is still
    // read as a number on the next line.
    EXPECT_EQ(Editor::GetStringFromTalbe("at", fog), std::nullopt);
    EXPECT_EQ(Editor::GetFloatFromTable("near", fog), 2.5f);
    EXPECT_EQ(Editor::GetColorFromTalbe("colour", fog), (engine::Color{1, 0, 0, 1}));
    EXPECT_EQ(Editor::GetVector3FromTalbe("at", fog), engine::Vector3(1, 2, 3));
    EXPECT_TRUE(Editor::GetluaTableFromTable("in_", fog));
    EXPECT_TRUE(Editor::GetGlobalTable("New"));
    EXPECT_EQ(Editor::GetIntFromTable("far", fog), 0);
    // A missing key falls back to 0 and leaves one line in the log.
    EXPECT_EQ(logged("没找到配置 key = far"), 1);
}

}  // namespace
}  // namespace client
