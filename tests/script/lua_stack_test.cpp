// Bound functions that read Lua's stack themselves.
#include "script/lua_stack.h"

#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "script_fixture.h"

namespace client {
namespace {

// Bound as a class of static functions. Arguments stand at index 1 and up, the answer is pushed on
// top of them, and the returned 1 tells Lua that this top value is the result.
struct Probe {
    static int Text(lua_State* L) {
        LuaStack::Push(L, LuaStack::GetString(L, 1).value_or("none"));
        return 1;
    }
    static int Any(lua_State* L) {
        LuaStack::Push(L, LuaStack::GetLuaString(L, 1));
        return 1;
    }
    static int Buffer(lua_State* L) {
        const auto buffer = LuaStack::GetStringBuffer(L, 1);
        // The size is counted, not measured up to a zero byte, so 'a\0b' gives 3. Nil gives no
        // buffer at all, which -1 keeps apart from an empty string's 0.
        LuaStack::Push(L, buffer ? static_cast<int>(buffer->buffer.size()) : -1);
        return 1;
    }
    static int Called(lua_State* L) {
        // The function is fetched before its argument is read, so a call with 'abs' alone reports
        // argument 1 and not the missing number at 2.
        LuaStack::Push(L, LuaStack::GetLuaFunction(L, 1).call<int>(LuaStack::GetNumber(L, 2)));
        return 1;
    }
    static int Sum(lua_State* L) {
        int sum = 0;
        for (const int one : LuaStack::GetParams<int>(L, 1, lua_gettop(L))) sum += one;
        LuaStack::Push(L, sum);
        return 1;
    }
    static int Matches(lua_State* L) {
        LuaStack::Push(L, LuaStack::CheckTypes<double, std::string, engine::Vector3>(L, 1));
        return 1;
    }
    static int Type(lua_State* L) {
        // Comes first so that a call without arguments gets the overload message, not a complaint
        // about the type of argument 1.
        LuaStack::CheckArgsCount(L, 1);
        LuaStack::Push(L, LuaStack::GetTypeObject(L, 1).name());
        return 1;
    }
    static int Name(lua_State* L) {
        const auto* object = LuaStack::GetObject<engine::SceneObject>(L, 1);
        // Nil passes as a null object and must be caught here before name() is called; a table of
        // another kind is an error instead.
        LuaStack::Push(L, object ? object->name() : "nobody");
        return 1;
    }
    static int Where(lua_State* L) {
        LuaStack::Push(L, LuaStack::GetErrorFunc(0));
        return 1;
    }

    static void describe(engine::Describe<Probe>& c) {
        c.function<&Text>("Text")
            .function<&Any>("Any")
            .function<&Buffer>("Buffer")
            .function<&Called>("Called")
            .function<&Sum>("Sum")
            .function<&Matches>("Matches")
            .function<&Type>("Type")
            .function<&Name>("Name")
            .function<&Where>("Where");
    }
};

using LuaStackTest = ScriptTest;

TEST_F(LuaStackTest, ChecksAndConvertsWhatStandsThere) {
    auto& scripts = start();
    lua_State* L = scripts.GetL();
    // The class is bound into the table on top of the stack, here the globals, so that scripts can
    // write Probe; the pop takes that table off again.
    lua_pushvalue(L, LUA_GLOBALSINDEX);
    scripts.state().classes().bind(L, engine::class_of<Probe>(), "Probe");
    lua_pop(L, 1);
    const struct {
        const char* call;
        const char* result;  // what the function gives, or its error
    } cases[] = {
        {"Text, 5", "5"},
        {"Text, nil", "none"},
        {"Text, {}", "bad argument #1 to 'Probe.Text' (string expected, got table)"},
        {"Any, true", "true"},
        {"Any, Vector3(1, 2, 3)", "(1.000, 2.000, 3.000)"},
        {"Any, nil", "bad argument #1 to 'Probe.Any' (string expected, got nil)"},
        {"Buffer, 'a\\0b'", "3"},
        {"Buffer, nil", "-1"},
        {"Buffer, 5", "bad argument #1 to 'Probe.Buffer' (string expected, got number)"},
        {"Called, math.abs, -3", "3"},
        {"Called, 'abs'", "bad argument #1 to 'Probe.Called' (function expected, got string)"},
        {"Sum, 1, 2, 3", "6"},
        {"Sum, 1, 'x'", "invalid arguments to method: Probe.Sum, pos 2"},
        {"Matches, 1, 'x', Vector3.up", "true"},
        {"Matches, 1, 'x', Vector2.up", "false"},
        {"Type, Probe", "Probe"},
        {"Type, 'Probe'", "bad argument #1 to 'Probe.Type' (Type expected, got string)"},
        {"Type", "no overload for method 'Probe.Type' takes '0' arguments"},
        {"Name, nil", "nobody"},
        {"Name, Probe", "bad argument #1 to 'Probe.Name' (SceneObject expected, got table)"},
        {"Where", "Probe.Where"},
    };
    for (const auto& one : cases) {
        const std::string call = one.call;
        // pcall gives a status and then the result or the error message; select drops the status,
        // so both compare as text. The entry "Text, 5" becomes select(2, pcall(Probe.Text, 5)) and
        // gives "5".
        EXPECT_EQ(value("select(2, pcall(Probe." + call + "))"), one.result) << call;
    }
}

TEST_F(LuaStackTest, FindsAndMakesWhatNamesLeadTo) {
    lua_State* L = start().GetL();
    const int top = lua_gettop(L);
    EXPECT_TRUE(LuaStack::PushLuaFunction(L, "string.format"));
    EXPECT_TRUE(LuaStack::PushLuaTable(L, "package.loaded"));
    lua_settop(L, top);
    // string.format is a function, so no path leads through it. Both calls fail with the same
    // message, which is why the log holds it twice.
    EXPECT_FALSE(LuaStack::PushLuaTable(L, "string.format.deeper"));
    EXPECT_FALSE(LuaStack::CreateTable(L, "string.format.deeper"));
    EXPECT_EQ(logged("Push lua table string.format.deeper failed"), 2);
    const auto five = [](lua_State* L) {
        lua_pushnumber(L, 5);
        return 1;
    };
    EXPECT_TRUE(LuaStack::RegisterLib(L, "Tools.Numbers", {{"five", five}}));
    // Neither the two failed calls nor the registration may leave a value behind.
    EXPECT_EQ(lua_gettop(L), top);
    EXPECT_EQ(value("Tools.Numbers.five()"), "5");
}

}  // namespace
}  // namespace client
