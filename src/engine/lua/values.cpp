/*
 * Ties script values to registry references, so that they outlive the stack slot they were read
 * from.
 */
#include "engine/lua/values.h"

namespace engine {

LuaValue::LuaValue(lua_State* L, int index) {
    if (lua_isnoneornil(L, index)) return;
    lua_pushvalue(L, index);
    reference_ = std::make_shared<Reference>(lua::State::live()->refer(L), lua::State::number());
}

void LuaValue::push(lua_State* L) const {
    if (state()) {
        lua_rawgeti(L, LUA_REGISTRYINDEX, reference_->number);
    } else {
        lua_pushnil(L);
    }
}

LuaTable LuaTable::make() {
    const Place place(lua::State::live()->running());
    lua_newtable(place.L);
    // Takes its reference before `Place` drops the table from the stack.
    return LuaTable(place.L, -1);
}

}  // namespace engine
