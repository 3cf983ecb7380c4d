// `ValueTables`: what one Lua state knows of the value types (`value_type.h`), so that no name is
// looked up by its C text twice.
#pragma once

#include <lua.hpp>
#include <vector>

#include "engine/lua/value_type.h"

namespace engine::lua {

class ValueTables {
public:
    // Registry references of the fields' names, in their order. They last as long as the state.
    const int* keys(lua_State* L, const ValueNames& names) { return known(L, names).keys.data(); }

    // Pushes the metatable that the scripts' constructor `New` gives its values, or nil. Kept until
    // `forget_metatables`: scripts may define their types anew.
    void push_metatable(lua_State* L, const ValueNames& names);
    void forget_metatables(lua_State* L);

private:
    struct Known {
        const ValueNames* names;
        std::vector<int> keys = {};
        int metatable = LUA_NOREF;
    };
    Known& known(lua_State* L, const ValueNames& names);

    std::vector<Known> known_;
};

}  // namespace engine::lua
