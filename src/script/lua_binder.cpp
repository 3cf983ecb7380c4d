/*
 * Registers classes with Lua in three ways: at once, from `queue` in portions, or on first use
 * from `announced`. All three end in `run`, which opens the module's table and calls the class's
 * routine on it. `register_over` tells whether `queue` has been emptied and lets the calls of each
 * frame return early.
 */
#include "script/lua_binder.h"

#include <deque>
#include <unordered_map>

#include "engine/object/class_info.h"
#include "engine/reset.h"
#include "script/bound_classes.h"
#include "script/lua_script_mgr.h"

namespace client {
namespace {

struct Binding {
    LuaBinder::Routine routine;
    std::string module;
};

constexpr std::size_t kEachFrame = 5;

std::deque<Binding> queue;
std::unordered_map<std::string, Binding> announced;

Binding binding_of(const BoundClass& bound) {
    const LuaBinder::Routine bind = [info = bound.info](lua_State* L) {
        engine::lua::State::live()->classes().bind(L, *info, info->name());
    };
    return {bind, std::string(bound.module)};
}

void run(lua_State* L, const Binding& binding) {
    const int top = lua_gettop(L);
    if (LuaStack::CreateTable(L, binding.module)) binding.routine(L);
    // Restores the stack's height, whatever the routine leaves on it.
    lua_settop(L, top);
}

// `LuaBinder.RegisterOne` of the scripts.
int register_one(lua_State* L) {
    return engine::lua::guarded(L, [L] {
        // Other arguments are ignored, a number too, though `lua_tostring` would convert it.
        if (lua_gettop(L) == 1 && lua_type(L, 1) == LUA_TSTRING) {
            LuaBinder::RegisterOne(lua_tostring(L, 1));
        }
        return 0;
    });
}

void register_some(std::size_t count) {
    lua_State* L = Singleton<LuaScriptMgr>::Instance().GetL();
    for (; count > 0 && !queue.empty(); --count) {
        // Taken out before it runs, so a routine that throws isn't tried again. Twelve queued
        // classes go in three frames: 5, 5 and 2.
        const Binding next = std::move(queue.front());
        queue.pop_front();
        run(L, next);
    }
    LuaBinder::register_over = queue.empty();
}

const engine::Reset reset{queue, announced, LuaBinder::register_over};

}  // namespace

void LuaBinder::BindFirst(lua_State* L) {
    for (const BoundClass& bound : known_classes(first_classes)) run(L, binding_of(bound));
}

void LuaBinder::Bind(lua_State* L) {
    for (const auto& bound : known_classes(queued_classes)) queue.push_back(binding_of(bound));
    register_over = queue.empty();
    LuaStack::RegisterLib(L, "LuaBinder", {{"RegisterOne", &register_one}});
}

void LuaBinder::FrameRegister() {
    if (!register_over) register_some(kEachFrame);
}

void LuaBinder::RegisterAll() {
    if (!register_over) register_some(queue.size());
}

void LuaBinder::RegisterOne(const std::string& name) {
    const auto found = announced.find(name);
    if (found == announced.end()) throw ScriptError("no class " + name + " to register");
    // Moved out, since erasing destroys the entry, and erased before the run, so an announcement
    // is used once at most.
    const Binding binding = std::move(found->second);
    announced.erase(found);
    run(Singleton<LuaScriptMgr>::Instance().GetL(), binding);
}

void LuaBinder::AddDynamicBind(const std::string& type_name, Routine routine,
                               const std::string& module, lua_State*) {
    // Must be there before the script text runs, as the placeholder looks the class up by this
    // name. The module isn't part of the key: the same type name announced again replaces the
    // first.
    announced[type_name] = {std::move(routine), module};
    Singleton<LuaScriptMgr>::Instance().DoString(GetLuaBindString(type_name, module));
}

// For `Hero` in `Game` the text makes `Game` when missing, then `Game.Hero` as an empty table
// whose first read calls `RegisterOne("Hero")`. The field is then read through `Game.Hero` anew,
// to find what the routine put there.
std::string LuaBinder::GetLuaBindString(std::string_view type_name, std::string_view module) {
    if (type_name.empty()) return "";
    const std::string full =
        (module.empty() ? "" : std::string(module) + ".") + std::string(type_name);
    const std::string make_module = module.empty() ? "" : format("{0} = {0} or {{}}\n", module);
    // `assert` raises where the scripts' `error` only logs.
    return make_module + format(R"({0} = {{}}
local placeholder = {{
    __index = function(_, key)
        LuaBinder.RegisterOne("{1}")
        return {0}[key]
    end,
    __newindex = function(_, key)
        assert(false, 'error write to a read-only table with key = ' .. tostring(key))
    end,
}}
setmetatable({0}, placeholder)
)",
                                full, type_name);
}

}  // namespace client
