/*
 * Measures what it costs to cross between Lua and C++ through the engine's bindings, and to load
 * scripts from a package. Each yardstick does the same job by shorter means: C functions written
 * by hand, bare pointers through the foreign function interface, the plain Lua API, or inflating
 * without a package. The script bodies find their objects through Lua globals, so these are set
 * before a body is compiled. Most steps work on Lua's stack, and whatever runs many times has to
 * leave it as high as it found it.
 */
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <lua.hpp>
#include <string>

#include "bench/ratio.h"
#include "engine/lua/values.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "native/deflate.h"
#include "native/script_packages.h"
#include "native/seed.h"
#include "script/lua_script_mgr.h"
#include "tools/script_packer/script_packer.h"

namespace {

using client::LuaScriptMgr;

// Its methods do next to nothing, so that the time measured is that of the way in and out.
class Counter : public engine::Object {
public:
    int count = 0;
    int add(int by) { return count += by; }
    static void describe(engine::Describe<Counter>& c) {
        c.function<&Counter::add>("Add").property<&Counter::count>("count");
    }
};

// ---- The same class as one writes it by hand ----

constexpr const char* kHandmade = "Handmade";

// Both checks leave through a Lua error and don't come back, so callers can use the result at
// once. The userdata holds a Ref and not a bare pointer, which is how a destroyed object is
// noticed here.
Counter& checked_self(lua_State* L) {
    auto* ref = static_cast<engine::Ref<Counter>*>(luaL_checkudata(L, 1, kHandmade));
    luaL_argcheck(L, *ref, 1, "destroyed");
    return **ref;
}

// `object:Add(5)` passes the object as argument 1 and the number as argument 2. The value returned
// to Lua's C interface is how many results lie on the stack.
int add(lua_State* L) {
    Counter& self = checked_self(L);
    lua_pushnumber(L, self.add(static_cast<int>(luaL_checknumber(L, 2))));
    return 1;
}

int get_count(lua_State* L) {
    lua_pushnumber(L, checked_self(L).count);
    return 1;
}

// Lua calls __newindex with the object, the key and the value, so the number is argument 3. The
// key is compared each time, as a binding with named fields must do too.
int set_count(lua_State* L) {
    Counter& self = checked_self(L);
    if (std::string_view(luaL_checkstring(L, 2)) != "count") return luaL_error(L, "no such field");
    self.count = static_cast<int>(luaL_checknumber(L, 3));
    return 0;
}

// Leaves the userdata on top of the stack, as push_object does with the bound one. The metatable
// is registered under kHandmade, the name by which checked_self recognises it.
void push_handmade(lua_State* L, Counter* counter) {
    new (lua_newuserdata(L, sizeof(engine::Ref<Counter>))) engine::Ref<Counter>(counter);
    luaL_newmetatable(L, kHandmade);
    lua_newtable(L);
    lua_pushcfunction(L, &add);
    lua_setfield(L, -2, "Add");
    lua_pushcfunction(L, &get_count);
    lua_setfield(L, -2, "GetCount");
    // The stack is now userdata, metatable, functions. Setting the field pops the functions into
    // the metatable, which puts the metatable back on top for __newindex and then for
    // lua_setmetatable.
    lua_setfield(L, -2, "__index");
    lua_pushcfunction(L, &set_count);
    lua_setfield(L, -2, "__newindex");
    lua_setmetatable(L, -2);
}

const bench::Group calls([] {
    auto& scripts = client::Singleton<LuaScriptMgr>::Instance();
    lua_State* L = scripts.GetL();
    auto* counter = engine::make<Counter>();
    engine::lua::push_object(L, counter);
    lua_setglobal(L, "bound");
    push_handmade(L, counter);
    lua_setglobal(L, "handmade");
    // It has functions and fields to read, as the bound class does.
    scripts.DoString(R"(
        local meta = getmetatable(handmade)
        local functions = meta.__index
        local get_count = functions.GetCount
        function meta.__index(object, key)
            if key == "count" then return get_count(object) end
            return functions[key]
        end
    )");

    // A thousand times in a loop of the script's, each loop a function of its own.
    const auto loop = [&](const std::string& body) {
        // The outer chunk copies both globals into locals, which the returned function keeps as
        // upvalues, so no global is looked up inside the loop. For "bound:Add(i)" one call of the
        // function makes 1,000 calls of Add.
        const auto made = scripts.DoString(
            "local bound, handmade = bound, handmade return function() "
            "for i = 1, 1000 do " +
            body + " end end");
        if (!made) std::abort();
        // The function is copied into the closure, since `made` ends with this call.
        return [function = *made->front().as<engine::LuaFunction>()] { function.call(); };
    };
    for (const bool compiled : {true, false}) {
        // The switch comes before the loops are made, so the interpreted round gets new functions
        // that never ran with the compiler on.
        scripts.DoString(compiled ? "jit.on()" : "jit.off()");
        const std::string how = compiled ? "" : ", interpreted";
        bench::ratio("bound call with a number, to a hand-written function" + how, 1.15,
                     loop("bound:Add(i)"), loop("handmade:Add(i)"));
        bench::ratio("writing a property, to a hand-written function" + how, 1.15,
                     loop("bound.count = i"), loop("handmade.count = i"));
    }
    scripts.DoString("jit.on()");

    scripts.DoString("function double(x) return x * 2 end");
    const engine::LuaFunction function = scripts.GetLuaFunction("double");
    // The yardstick fetches the same function from the registry by this number, so both sides run
    // the same script code.
    const int reference = scripts.GetLuaReference("double");
    bench::ratio(
        "calling a script with a number, to the bare protected call", 1.3,
        [&] { function.call(5.0); },
        [&] {
            lua_rawgeti(L, LUA_REGISTRYINDEX, reference);
            lua_pushnumber(L, 5);
            // Asking for 0 results drops the doubled number, and the call takes the function and
            // its argument off the stack, so nothing piles up over many calls.
            if (lua_pcall(L, 1, 0, 0)) std::abort();
        });
});

// ---- A transform as one binds it by hand for speed: three plain numbers ----

constexpr const char* kPlace = "Place";

int get_position(lua_State* L) {
    auto* ref = static_cast<engine::Ref<engine::Transform>*>(luaL_checkudata(L, 1, kPlace));
    luaL_argcheck(L, *ref, 1, "destroyed");
    const engine::Vector3 position = (*ref)->local_position();
    for (const float part : {position.x, position.y, position.z}) lua_pushnumber(L, part);
    return 3;
}

// A C function of a bare pointer, checked by nobody. Scripts call it through the foreign function
// interface.
template <auto Set>
void set_numbers(engine::Transform* place, double x, double y, double z) {
    (place->*Set)({x, y, z});
}

// Turns a C++ function into a global that scripts call through the foreign function interface. It
// needs the global `cast` to be set already. Nobody compares the type in the string with the C++
// one, so a change to set_numbers has to be made in both places.
void offer(lua_State* L, const char* name,
           void (*function)(engine::Transform*, double, double, double)) {
    lua_getglobal(L, "cast");
    lua_pushliteral(L, "void (*)(void *, double, double, double)");
    lua_pushlightuserdata(L, reinterpret_cast<void*>(function));
    lua_call(L, 2, 1);
    lua_setglobal(L, name);
}

void measure_vectors() {
    using engine::Transform;
    auto& scripts = client::Singleton<LuaScriptMgr>::Instance();
    lua_State* L = scripts.GetL();
    // The path is relative, so this has to start in the folder that holds sample/. The script runs
    // before the bodies below, which use Vector3.
    std::ifstream global("sample/scripts/core/global.lua");
    if (!global || !scripts.DoString(std::string(std::istreambuf_iterator<char>(global), {}))) {
        std::abort();
    }

    scripts.DoString("cast = require('ffi').cast");
    offer(L, "set_position", &set_numbers<&Transform::set_local_position>);
    offer(L, "set_angles", &set_numbers<&Transform::set_local_euler_angles>);

    luaL_newmetatable(L, kPlace);
    lua_newtable(L);
    lua_pushcfunction(L, &get_position);
    lua_setfield(L, -2, "GetPosition");
    lua_setfield(L, -2, "__index");
    // The metatable stays in the registry under its name, so it can come off the stack here and be
    // found again for each userdata.
    lua_pop(L, 1);
    for (const char* list : {"bound", "handmade", "bare"}) {
        lua_newtable(L);
        lua_setglobal(L, list);
    }
    // Pushed in this order, and with a new value on top, "bound" is at -4, "handmade" at -3 and
    // "bare" at -2. lua_rawseti pops the value, so the indices hold for each of the three stores
    // below.
    lua_getglobal(L, "bound");
    lua_getglobal(L, "handmade");
    lua_getglobal(L, "bare");
    for (int i = 1; i <= 10000; ++i) {
        Transform* place = &engine::SceneObject::create()->transform();
        engine::lua::push_object(L, place);
        lua_rawseti(L, -4, i);
        new (lua_newuserdata(L, sizeof(engine::Ref<Transform>))) engine::Ref<Transform>(place);
        luaL_setmetatable(L, kPlace);
        lua_rawseti(L, -3, i);
        // The pointer is cast to `void *` once, ahead of time, to match the first parameter of the
        // functions made by offer. The cast is therefore no part of what is measured.
        lua_getglobal(L, "cast");
        lua_pushliteral(L, "void *");
        lua_pushlightuserdata(L, place);
        lua_call(L, 2, 1);
        lua_rawseti(L, -2, i);
    }
    lua_pop(L, 3);

    // Ten frames in a call: the quickest of short turns would be one without garbage collection.
    const auto each = [&](const std::string& list, const std::string& body) {
        // `sum` lives outside the frame function, so what the bodies read is used and can't be
        // dropped. The loop goes to #list, which is why the lists are filled from 1 to 10,000
        // without a gap.
        const auto made = scripts.DoString("local list, sum = " + list +
                                           ", 0 local function frame() for i = 1, #list do " +
                                           "local place = list[i] " + body + " end end " +
                                           "return function() for _ = 1, 10 do frame() end end");
        if (!made) std::abort();
        return [function = *made->front().as<engine::LuaFunction>()] { function.call(); };
    };
    bench::ratio("10,000 positions and angles set, to bare C functions of plain numbers", 2,
                 each("bound",
                      "place.localPosition = Vector3.New(i, 2, 3) "
                      "place.localEulerAngles = Vector3.New(10, i % 360, 30)"),
                 each("bare", "set_position(place, i, 2, 3) set_angles(place, 10, i % 360, 30)"));
    bench::ratio("10,000 positions read, to a function of plain numbers", 4,
                 each("bound", "local p = place.localPosition sum = sum + p.x + p.y + p.z"),
                 each("handmade", "local x, y, z = place:GetPosition() sum = sum + x + y + z"));
}

// What Lua's compiler makes of a script differs from one start to the next.
const bench::Group vectors(&measure_vectors, 5);

const bench::Group packages([] {
    constexpr int kScripts = 1000;
    tools::Scripts scripts;
    std::vector<std::vector<std::uint8_t>> deflated(kScripts);
    std::vector<std::size_t> lengths;
    for (int i = 0; i < kScripts; ++i) {
        std::string text = "local window = {}\n";
        for (int j = 0; j < 40; ++j) {
            // Gives the scripts different names to intern: all of script 0's functions are Show0,
            // while script 30 ends with Show193, as 30 * 39 % 977 is 193.
            const std::string name = "Show" + std::to_string(i * j % 977);
            text += "function window:" + name + "(index, text)\n    if index > " +
                    std::to_string(j) + " then self.label.text = text .. index end\nend\n";
        }
        text += "return window\n";
        // Room for the text and 100 bytes more, in case deflating doesn't shrink it; the second
        // resize cuts the buffer to the length that Deflate returns.
        deflated[i].resize(text.size() + 100);
        deflated[i].resize(native::Deflate(deflated[i].data(), text.size() + 100,
                                           reinterpret_cast<const std::uint8_t*>(text.data()),
                                           text.size()));
        lengths.push_back(text.size());
        // The text is moved away here, so its length and its deflated form have to be taken
        // before.
        scripts["lua_source/" + std::to_string(i) + ".lua"] = std::move(text);
    }
    const auto package = tools::pack_scripts(scripts, native::GetEnctyptSeed());
    auto* reader = native::PackageAnalyserNew();
    if (!native::ParsePackageFile2(reader, reinterpret_cast<const char*>(package.data()),
                                   static_cast<int>(package.size()))) {
        std::abort();
    }

    auto& lua = client::Singleton<LuaScriptMgr>::Instance();
    // Compiles the text without running it, and pops the resulting function so that the stack
    // stays level over thousands of loads. Both sides use it, so they differ only in how they come
    // by the text.
    const auto load = [L = lua.GetL()](const std::uint8_t* text, std::size_t length) {
        if (luaL_loadbuffer(L, reinterpret_cast<const char*>(text), length, "@script"))
            std::abort();
        lua_pop(L, 1);
    };
    bench::ratio(
        "1,000 scripts out of a package, to inflating and loading the same", 1.1,
        [&] {
            for (int i = 0; i < kScripts; ++i) {
                // Building the path and finding the file are timed on this side only, and have to
                // fit into the tenth that the limit leaves.
                const std::string path = "lua_source/" + std::to_string(i) + ".lua";
                client::ScriptText script;
                std::uint8_t* buffer;
                if (!native::GetFileBuff(reader, path.c_str(), &buffer, &script.length))
                    std::abort();
                // From here on `script` owns the buffer and frees it at the end of each turn;
                // `buffer` stays usable until then.
                script.buffer.reset(buffer);
                load(buffer, script.length);
            }
        },
        [&] {
            for (int i = 0; i < kScripts; ++i) {
                // A new vector for each script, of exactly the inflated length, so that the
                // yardstick pays for its memory each time too.
                std::vector<std::uint8_t> plain(lengths[i]);
                native::inflated_length(deflated[i], plain);
                load(plain.data(), plain.size());
            }
        });
    native::DestroyInstance(reader);
});

}  // namespace
