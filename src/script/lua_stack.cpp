/*
 * Moves values between a Lua stack and C++ types, and looks up or creates functions and tables by
 * name. The readers leave the stack at the height they found it and differ in how they take a
 * wrong value: some give an empty result, the others end in `fail_type`. A successful lookup by
 * name or `CreateTable` leaves one value on top, which the caller has to pop; `RegisterLib` does
 * that itself. Failed lookups are logged and reported by `false`.
 */
#include "script/lua_stack.h"

#include "engine/lua/class_tables.h"
#include "engine/object/class_info.h"
#include "script/debugger.h"
#include "script/lua_script_mgr.h"

namespace client {

using engine::lua::Convert;

namespace {

// On a match the value stays on top for the caller. A value of another type is popped again, so
// that a failure leaves the stack as it was.
bool pushed(lua_State* L, std::string_view name, int type) {
    engine::lua::push_path(L, name);
    if (lua_type(L, -1) == type) return true;
    lua_pop(L, 1);
    Debugger::LogError("Push lua table {0} failed", name);
    return false;
}

// The value's text by the scripts' `tostring`, for what isn't a text yet.
std::string text_of(lua_State* L, int index) {
    // The copy is taken before anything else is pushed, so a negative `index` still means the
    // caller's slot.
    lua_pushvalue(L, index);
    const LuaValue value(L, -1);
    lua_pop(L, 1);
    return LuaScriptMgr::Instance()->InvokeLuaFunction<std::string>("tostring", value);
}

}  // namespace

std::optional<std::string> LuaStack::GetString(lua_State* L, int index) {
    return Convert<std::optional<std::string>>::read(L, index);
}

std::optional<LuaStringBuffer> LuaStack::GetStringBuffer(lua_State* L, int index) {
    if (lua_isnoneornil(L, index)) return std::nullopt;
    // `lua_isstring` would let numbers through as well; here only a real string will do.
    if (lua_type(L, index) != LUA_TSTRING) engine::lua::fail_type(L, index, "string");
    return LuaStringBuffer{Convert<Bytes>::read(L, index)};
}

std::string LuaStack::GetLuaString(lua_State* L, int index) {
    if (lua_isnoneornil(L, index)) engine::lua::fail_type(L, index, "string");
    // This is true for numbers too, so only booleans, tables, functions and the like take the way
    // through `tostring`.
    if (lua_isstring(L, index)) return Convert<std::string>::read(L, index);
    return text_of(L, index);
}

engine::LuaFunction LuaStack::GetFunction(lua_State* L, int index) {
    return lua_isfunction(L, index) ? engine::LuaFunction(L, index) : nullptr;
}

engine::LuaFunction LuaStack::GetLuaFunction(lua_State* L, int index) {
    if (!lua_isfunction(L, index)) engine::lua::fail_type(L, index, "function");
    return engine::LuaFunction(L, index);
}

engine::LuaTable LuaStack::GetTable(lua_State* L, int index) {
    return lua_istable(L, index) ? engine::LuaTable(L, index) : nullptr;
}

engine::LuaTable LuaStack::GetLuaTable(lua_State* L, int index) {
    if (!lua_istable(L, index)) engine::lua::fail_type(L, index, "table");
    return engine::LuaTable(L, index);
}

const engine::ClassInfo& LuaStack::GetTypeObject(lua_State* L, int index) {
    const engine::ClassInfo* info = engine::lua::ClassTables::class_at(L, index);
    if (!info) engine::lua::fail_type(L, index, "Type");
    return *info;
}

void LuaStack::CheckArgsCount(lua_State* L, int count) {
    if (lua_gettop(L) != count) engine::lua::fail_count(L, lua_gettop(L));
}

std::string LuaStack::GetErrorFunc(int skip) {
    const LuaScriptMgr* manager = LuaScriptMgr::Instance();
    return manager ? engine::lua::bound_name(manager->GetL(), skip) : "";
}

void LuaStack::Push(lua_State* L, std::span<const std::uint8_t> bytes) {
    // The pointer decides, not the size: an empty span with an address gives "", one without gives
    // nil.
    if (bytes.data()) {
        lua_pushlstring(L, reinterpret_cast<const char*>(bytes.data()), bytes.size());
    } else {
        lua_pushnil(L);
    }
}

bool LuaStack::PushLuaFunction(lua_State* L, std::string_view name) {
    return pushed(L, name, LUA_TFUNCTION);
}

bool LuaStack::PushLuaTable(lua_State* L, std::string_view name) {
    return pushed(L, name, LUA_TTABLE);
}

bool LuaStack::CreateTable(lua_State* L, std::string_view name) {
    if (engine::lua::make_path(L, name)) return true;
    Debugger::LogError("Push lua table {0} failed", name);
    return false;
}

bool LuaStack::RegisterLib(lua_State* L, std::string_view name,
                           std::initializer_list<std::pair<const char*, lua_CFunction>> functions) {
    if (!CreateTable(L, name)) return false;
    for (const auto& [function_name, function] : functions) {
        lua_pushstring(L, function_name);
        lua_pushcfunction(L, function);
        // The table lies at -3, below the name and the function. Setting pops these two, so the
        // table is on top again for the next pair. The raw set passes by any `__newindex`.
        lua_rawset(L, -3);
    }
    lua_pop(L, 1);
    return true;
}

void LuaStack::DumpStack(lua_State* L) {
    const int top = lua_gettop(L);
    for (int i = 1; i <= top; ++i) {
        // Nil is told apart first because `GetLuaString` fails on it.
        Debugger::Log(lua_isnil(L, i) ? "nil" : GetLuaString(L, i));
    }
}

void LuaStack::ThrowLuaException(lua_State* L) {
    // The type is tested first because `lua_tostring` gives null for a table or nil. The message
    // stays on the stack.
    const char* text = lua_gettop(L) > 0 && lua_type(L, -1) == LUA_TSTRING ? lua_tostring(L, -1)
                                                                           : "Unknown Lua Error";
    Debugger::LogError(text);
}

}  // namespace client
