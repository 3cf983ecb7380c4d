#include "engine/lua/convert.h"

#include <new>

#include "engine/lua/thunk.h"
#include "engine/object/class_info.h"

namespace engine::lua {
namespace {

// Registry keys: the addresses of these.
const char kBoxes = 0;     // weak table: object cell -> the userdata that stands for it
const char kBoxClass = 0;  // metatable of those userdata

AnyRef* boxed(lua_State* L, int index) {
    if (lua_type(L, index) != LUA_TUSERDATA || !lua_getmetatable(L, index)) return nullptr;
    lua_pushlightuserdata(L, const_cast<char*>(&kBoxClass));
    lua_rawget(L, LUA_REGISTRYINDEX);
    const bool ours = lua_rawequal(L, -1, -2);
    lua_pop(L, 2);
    return ours ? static_cast<AnyRef*>(lua_touserdata(L, index)) : nullptr;
}

int release_box(lua_State* L) {
    static_cast<AnyRef*>(lua_touserdata(L, 1))->~AnyRef();
    return 0;
}

// Pushes registry[key], made by `fill` on first use.
template <typename Fill>
void push_shared_table(lua_State* L, const char* key, Fill fill) {
    lua_pushlightuserdata(L, const_cast<char*>(key));
    lua_rawget(L, LUA_REGISTRYINDEX);
    if (!lua_isnil(L, -1)) return;
    lua_pop(L, 1);
    lua_newtable(L);
    fill();
    lua_pushlightuserdata(L, const_cast<char*>(key));
    lua_pushvalue(L, -2);
    lua_rawset(L, LUA_REGISTRYINDEX);
}

std::string type_name(lua_State* L, int index) {
    if (const AnyRef* ref = boxed(L, index)) {
        return ref->object() ? ref->object()->class_info().name() : "nil";
    }
    return index > lua_gettop(L) ? "nil" : luaL_typename(L, index);
}

}  // namespace

void fail_type(lua_State* L, int index, std::string_view expected) {
    throw ArgumentError(std::string(expected) + " expected, got " + type_name(L, index));
}

void push_error(lua_State* L, const std::exception& error) { lua_pushstring(L, error.what()); }

void push_object(lua_State* L, Object* object) {
    if (!object) return lua_pushnil(L);
    push_shared_table(L, &kBoxes, [L] {
        lua_newtable(L);
        lua_pushliteral(L, "v");
        lua_setfield(L, -2, "__mode");
        lua_setmetatable(L, -2);
    });
    lua_pushnumber(L, object->id());
    lua_rawget(L, -2);
    if (lua_isnil(L, -1)) {
        lua_pop(L, 1);
        new (lua_newuserdata(L, sizeof(AnyRef))) AnyRef(object);
        push_shared_table(L, &kBoxClass, [L] {
            lua_pushcfunction(L, &release_box);
            lua_setfield(L, -2, "__gc");
        });
        lua_setmetatable(L, -2);
        lua_pushnumber(L, object->id());
        lua_pushvalue(L, -2);
        lua_rawset(L, -4);
    }
    lua_remove(L, -2);
}

Object* read_object(lua_State* L, int index, const ClassInfo& wanted) {
    if (lua_isnoneornil(L, index)) return nullptr;
    const AnyRef* ref = boxed(L, index);
    Object* object = ref ? ref->object() : nullptr;
    if (!object || !object->is(wanted)) fail_type(L, index, wanted.name());
    return object;
}

Object* read_self(lua_State* L, const ClassInfo& wanted) {
    Object* object = read_object(L, 1, wanted);
    if (!object) fail_type(L, 1, wanted.name());
    return object;
}

bool fits_object(lua_State* L, int index, const ClassInfo& wanted) {
    if (lua_isnil(L, index)) return true;
    const AnyRef* ref = boxed(L, index);
    return ref && ref->object() && ref->object()->is(wanted);
}

void push_numbers(lua_State* L, const char* type, const char* names, const float* numbers) {
    lua_newtable(L);
    for (int i = 0; names[i]; ++i) {
        lua_pushlstring(L, names + i, 1);
        lua_pushnumber(L, numbers[i]);
        lua_rawset(L, -3);
    }
    lua_getglobal(L, type);
    if (lua_istable(L, -1)) {
        lua_setmetatable(L, -2);
    } else {
        lua_pop(L, 1);
    }
}

void read_numbers(lua_State* L, int index, const char* type, const char* names, float* numbers) {
    if (!lua_istable(L, index)) fail_type(L, index, type);
    for (int i = 0; names[i]; ++i) {
        lua_pushlstring(L, names + i, 1);
        lua_rawget(L, index);
        numbers[i] = static_cast<float>(lua_tonumber(L, -1));
        lua_pop(L, 1);
    }
}

}  // namespace engine::lua
