/*
 * Keeps registry references to each value type's field names and metatable. Names are referenced
 * when a type is first met; the metatable comes from running the script's `New` once, until it is
 * forgotten.
 */
#include "engine/lua/value_tables.h"

#include "engine/lua/state.h"

namespace engine::lua {

// Types are told apart by the address of their `names`. A later addition may move the entries, so
// don't hold the result across one.
ValueTables::Known& ValueTables::known(lua_State* L, const ValueNames& names) {
    for (Known& known : known_) {
        if (known.names == &names) return known;
    }
    Known added{&names};
    for (const char* field : names.fields) {
        lua_pushstring(L, field);
        added.keys.push_back(luaL_ref(L, LUA_REGISTRYINDEX));
    }
    return known_.emplace_back(std::move(added));
}

void ValueTables::push_metatable(lua_State* L, const ValueNames& names) {
    const int kept = known(L, names).metatable;
    if (kept != LUA_NOREF) return lua_rawgeti(L, LUA_REGISTRYINDEX, kept);
    // This nil is the answer if `New` is missing or fails; otherwise the metatable replaces it.
    lua_pushnil(L);
    const int place = lua_gettop(L);
    Call call(*State::live());
    push_path(L, std::string(names.type) + ".New");
    if (lua_isnil(L, -1) || !call.run(0, 1) || !lua_getmetatable(L, -1)) return;
    lua_pushvalue(L, -1);
    lua_replace(L, place);
    known(L, names).metatable = luaL_ref(L, LUA_REGISTRYINDEX);  // the call may have added types
}

void ValueTables::forget_metatables(lua_State* L) {
    for (Known& known : known_) {
        luaL_unref(L, LUA_REGISTRYINDEX, std::exchange(known.metatable, LUA_NOREF));
    }
}

}  // namespace engine::lua
