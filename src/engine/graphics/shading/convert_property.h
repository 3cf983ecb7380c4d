// Lets scripts give a `Property` by its name or its number. For descriptions that take one.
#pragma once

#include "engine/graphics/shading/property.h"
#include "engine/lua/convert.h"

namespace engine::lua {

// Scripts name a property by text or by number.
template <>
struct Convert<Property> {
    static constexpr const char* kScriptType = "string|integer";
    static bool fits(lua_State* L, int index) {
        return lua_type(L, index) == LUA_TSTRING || lua_type(L, index) == LUA_TNUMBER;
    }
    static Property read(lua_State* L, int index) {
        if (lua_type(L, index) == LUA_TNUMBER) return Convert<int>::read(L, index);
        return Convert<std::string_view>::read(L, index);
    }
    static void push(lua_State* L, Property value) { lua_pushinteger(L, value.number()); }
};

}  // namespace engine::lua
