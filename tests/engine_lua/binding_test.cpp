/*
 * Runs a Lua state against the test game's classes and checks what crosses between scripts and
 * C++: calls, objects, references, tables and rotations. The fixture gives a test a fresh state
 * with global.lua run and Wolf, Creature and Item bound into the globals, and gathers the state's
 * reports in one shared list. Tests push values or run script text, then look at results or at the
 * state's counts of objects, references and memory. What scripts or handles let go of leaves those
 * counts later, so tests call collect_garbage() or collect() before they expect the old numbers
 * back.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <thread>

#include "creature.h"
#include "engine/lua/state.h"
#include "tests/support/source_path.h"

namespace engine {
namespace {

std::vector<std::string> reported;

class Binding : public testing::Test {
protected:
    Binding() {
        reported.clear();
        lua::State::report = [](std::string_view text) { reported.emplace_back(text); };
        L = state->main();
        run_file(source_path("sample/scripts/core/global.lua").c_str());
        // The globals table lies on top of the stack for bind() to put the names in; the pop after
        // the three calls takes it off again.
        lua_pushvalue(L, LUA_GLOBALSINDEX);
        // Wolf comes before Creature, its base, so binding has to cope with a base that isn't
        // bound yet.
        state->classes().bind(L, class_of<Wolf>(), "Wolf");
        state->classes().bind(L, class_of<Creature>(), "Creature");
        state->classes().bind(L, class_of<Item>(), "Item");
        lua_pop(L, 1);
    }
    ~Binding() override {
        // The state goes first, while report is still set and the creatures that its values refer
        // to still exist.
        state.reset();
        lua::State::report = nullptr;
        for (Creature* creature : Creature::all) destroy_now(creature);
        Objects::end_frame();
    }

    // FAIL() returns from this helper alone, so the calling test goes on after a script error.
    void run_file(const char* path) {
        if (luaL_dofile(L, path)) FAIL() << lua_tostring(L, -1);
    }
    void run(const std::string& text) {
        if (luaL_dostring(L, text.c_str())) FAIL() << lua_tostring(L, -1);
    }

    std::unique_ptr<lua::State> state = std::make_unique<lua::State>();
    // Belongs to state: a test that replaces the state must fetch this again from main().
    lua_State* L;
};

TEST_F(Binding, TheTestGamePasses) {
    run_file(source_path("tests/engine_lua/game.lua").c_str());
    lua_getglobal(L, "test");
    lua_pushnil(L);
    int tests = 0;
    while (lua_next(L, -2)) {
        ++tests;
        // The call takes the function off the stack and leaves its key for lua_next(). After an
        // error the message lies above the key, hence -2 for the name and a single pop. Keys have
        // to be strings: lua_tostring() turns a number into a string in place, which would confuse
        // lua_next().
        if (lua_pcall(L, 0, 0, 0)) {
            ADD_FAILURE() << lua_tostring(L, -2) << ": " << lua_tostring(L, -1);
            lua_pop(L, 1);
        }
    }
    // Without a lower bound, an empty table would pass.
    EXPECT_GE(tests, 8);
    const auto endless = std::erase_if(reported, [](const std::string& text) {
        return text.starts_with("scripts and C++ call each other without end");
    });
    EXPECT_GE(endless, 3u);
    EXPECT_LE(endless, 10u) << "more of them say nothing new";
    ASSERT_EQ(reported.size(), 1u);  // the callback that fails, with where it did
    EXPECT_NE(reported[0].find("fail_in_callback"), std::string::npos);
    EXPECT_NE(reported[0].find("stack traceback"), std::string::npos);
}

// Names one parameter of two. The description must throw while it is built, before a state has
// seen it.
struct Misnamed {
    void Walk(int /*steps*/, double /*pace*/) {}
    static void describe(Describe<Misnamed>& c) { c.function<&Misnamed::Walk>("Walk", "steps"); }
};

TEST_F(Binding, EveryParameterHasItsName) {
    ClassInfo info;
    Describe<Misnamed> description(info);
    EXPECT_THROW(Misnamed::describe(description), std::logic_error);
}

TEST_F(Binding, NothingStaysOfWhatScriptsLetGo) {
    Creature* creature = Creature::New("rex");
    auto item = std::make_shared<Item>();
    const auto push_many = [&](int count) {
        for (int i = 0; i < count; ++i) {
            lua::push_object(L, creature);
            lua::Convert<std::shared_ptr<Item>>::push(L, item);
            lua::Convert<Item>::push(L, *item);  // a copy: another value each time
            lua_pop(L, 3);
            // kept is still alive when collect() runs, so its reference can be given back by a
            // later call at the earliest.
            if (i % 1000 == 0) {
                const LuaFunction kept(L, lua_gettop(L));
                state->collect();
            }
        }
        state->collect_garbage();
        state->collect();
    };
    // The first round sets the baseline; a thousand times as many pushes may then add less than
    // 200 to memory() and nothing to the references.
    push_many(1000);
    const int memory = state->memory();
    const int references = state->references();
    push_many(1'000'000);
    EXPECT_EQ(state->objects().known_objects(), 0u);
    EXPECT_EQ(state->references(), references);
    EXPECT_EQ(item.use_count(), 1);
    EXPECT_LT(state->memory(), memory + 200);
    destroy_now(creature);
}

TEST_F(Binding, AnObjectPushedWhileItsOldValueDiesKeepsItsSlot) {
    Creature* creature = Creature::New("rex");
    const int top = lua_gettop(L);
    // With the collector stopped, the first value isn't collected before the loop starts to step.
    lua_gc(L, LUA_GCSTOP, 0);
    lua::push_object(L, creature);
    lua_pop(L, 1);
    // Step by step, so that pushes fall between the value's death and its release.
    for (int i = 0; i < 2000; ++i) {
        lua_gc(L, LUA_GCSTEP, 1);
        lua::push_object(L, creature);
        ASSERT_EQ(lua::Convert<Creature*>::read(L, lua_gettop(L)), creature);
        // Keeps one value in 49 rounds of 50. When i is 0, 50, 100 and so on, the stack falls back
        // to top, so the value becomes garbage and a following step can catch it half released.
        lua_settop(L, top + (i % 50 != 0));
    }
    lua_settop(L, top);
    state->collect_garbage();
    EXPECT_EQ(state->objects().known_objects(), 0u);
    destroy_now(creature);
}

TEST_F(Binding, ReleasedObjectsAreGoneForScripts) {
    Creature* creature = Creature::New("rex");
    lua::push_object(L, creature);
    lua_setglobal(L, "rex");
    // Parts the script value from the creature without destroying it: the old value reads as nil,
    // while a new push still finds the name.
    state->objects().release(creature);
    EXPECT_EQ(state->objects().known_objects(), 0u);
    run("assert(tostring(rex) == 'nil')");
    lua::push_object(L, creature);  // a new value
    lua_setglobal(L, "again");
    run("assert(again ~= rex and again.name == 'rex')");
    destroy_now(creature);
}

TEST_F(Binding, ReferencesOutliveTheirState) {
    run("function add(a, b) return a + b end");
    lua_getglobal(L, "add");
    const LuaFunction add(L, -1);
    EXPECT_EQ(add.call<int>(2, 3), 5);
    // A second handle, made while the state lives, so that letting go of it at the end meets a
    // state that isn't its own.
    LuaFunction copy = add;
    state.reset();
    EXPECT_FALSE(add);
    EXPECT_EQ(add.call<int>(2, 3), 0);
    state = std::make_unique<lua::State>();
    L = state->main();
    EXPECT_EQ(add.call<int>(2, 3), 0);
    copy = nullptr;
}

TEST_F(Binding, OtherThreadsMayLetGoOfReferences) {
    run("function add(a, b) return a + b end");
    lua_getglobal(L, "add");
    const int before = state->references();
    {
        auto add = std::make_unique<LuaFunction>(L, -1);
        // The join makes sure that the handle is gone before the count is read. The count still
        // includes it until collect() runs on this thread, as a Lua state can't be used from two
        // threads at once.
        std::thread([&] { add.reset(); }).join();
    }
    EXPECT_EQ(state->references(), before + 1);
    state->collect();
    EXPECT_EQ(state->references(), before);
}

TEST_F(Binding, TablesAreReadAsScriptsReadThem) {
    run("base = {depth = 2} config = setmetatable({name = 'x', on = true}, {__index = base})");
    lua_getglobal(L, "config");
    const LuaTable config(L, -1);
    const int top = lua_gettop(L);
    EXPECT_EQ(config.get<std::string>("name"), "x");
    // "depth" is found through __index in base; a raw read of config would miss it.
    EXPECT_EQ(config.get<int>("depth"), 2);
    EXPECT_EQ(config.get<int>("name"), std::nullopt);
    EXPECT_EQ(config.get<int>("none"), std::nullopt);
    config.set("width", 5);
    run("assert(config.width == 5)");
    EXPECT_EQ(lua_gettop(L), top);
}

// The scripts' rotations must be the engine's.
TEST_F(Binding, ScriptsCalculateAsTheEngineDoes) {
    const Vector3 angles[] = {
        {10, 20, 30}, {0, 90, 0}, {300, 200, 100}, {90, 40, 0}, {-45, 0, 170}};
    for (const Vector3& angle : angles) {
        const Quaternion q = from_euler(angle);
        lua::Convert<Vector3>::push(L, angle);
        lua_setglobal(L, "angles");
        lua::Convert<Quaternion>::push(L, q);
        lua_setglobal(L, "q");
        lua::Convert<Vector3>::push(L, q * Vector3(1, 2, 3));
        lua_setglobal(L, "turned");
        // The second part of the direction takes 10, 0, 300, 90 and -45 in turn; with 1 and 2
        // beside it, the direction is never zero or straight up.
        lua::Convert<Quaternion>::push(L, look_rotation({1, angle.x, 2}));
        lua_setglobal(L, "look");
        // Rotations are compared by the angle between them, not number by number, because
        // different Euler angles can mean the same turn, such as 300 and -60 about one axis.
        run(R"(
            local function near(a, b) assert(a:Distance(b) < 1e-3, tostring(a) .. tostring(b)) end
            assert(Quaternion.Euler(angles):Angle(q) < 0.1)
            assert(Quaternion.Euler(q:ToEuler()):Angle(q) < 0.1)
            near(q * Vector3(1, 2, 3), turned)
            assert(Quaternion.LookRotation(Vector3(1, angles.x, 2)):Angle(look) < 0.1)
        )");
    }
}

}  // namespace
}  // namespace engine
