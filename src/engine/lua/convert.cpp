/*
 * Tells which C++ type a Lua value can stand for, reads or pushes it, and words the error when it
 * doesn't fit. Objects and records are known by the box that `ObjectTable::at` finds, value tables
 * by the text in their `class` field, the rest by their Lua type. Type mismatches end in
 * `fail_type`, which throws, so the code after it can count on a value. Pushing objects, records,
 * classes and value tables goes through the live `State`, which has to exist by then.
 */
#include "engine/lua/convert.h"

#include "engine/lua/state.h"
#include "engine/object/class_info.h"

namespace engine::lua {

namespace {

// The field `class` of the table on top; null when that is no text. It lives as long as the table.
const char* class_on_top(lua_State* L) {
    lua_pushliteral(L, "class");
    // Raw access passes over `__index`, so asking for a type runs no script code.
    lua_rawget(L, -2);
    // The exact type is tested first because `lua_tostring` would turn a number in the slot into
    // text.
    const char* name = lua_type(L, -1) == LUA_TSTRING ? lua_tostring(L, -1) : nullptr;
    lua_pop(L, 1);
    return name;
}

// What value type the table there is, by its own word or by its metatable's.
const char* value_type_at(lua_State* L, int index) {
    if (!lua_istable(L, index)) return nullptr;
    const int top = lua_gettop(L);
    // The copy puts the table where `class_on_top` looks for it. It also shifts relative places,
    // so `index` should count from the bottom for the metatable lookup that follows.
    lua_pushvalue(L, index);
    const char* name = class_on_top(L);
    if (!name && lua_getmetatable(L, index)) name = class_on_top(L);
    // Drops the copy and, if it was fetched, the metatable. The text outlives this because the
    // table that holds it does.
    lua_settop(L, top);
    return name;
}

}  // namespace

// Asks from the most specific to the plainest: box, missing argument, `class` text, Lua's own
// name. A table with `class = "Vector3"` is a "Vector3"; one with no such text, on itself or its
// metatable, is a "table".
std::string type_name(lua_State* L, int index) {
    if (const Box* box = ObjectTable::at(L, index))
        return box->present() ? box->info->name() : "nil";
    // Lua's own name for a missing argument would be "no value".
    if (lua_isnone(L, index)) return "nil";
    if (const char* name = value_type_at(L, index)) return name;
    return luaL_typename(L, index);
}

void fail_type(lua_State* L, int index, std::string_view expected) {
    // Looked up again because `type_name` says "nil" for a real nil and for a destroyed object
    // alike. The box tells them apart: "UILabel expected, got nil: it was destroyed".
    const Box* box = ObjectTable::at(L, index);
    throw ArgumentError(index, std::string(expected) + " expected, got " + type_name(L, index) +
                                   (box && !box->present() ? ": it was destroyed" : ""));
}

void fail_type(lua_State* L, int index, const ClassInfo& expected) {
    fail_type(L, index, expected.name());
}

// The index is 0 because `position` counts inside a table, not among the call's values. The method
// named is the innermost bound function that runs.
void fail_element(lua_State* L, int position) {
    throw ArgumentError(
        0, "invalid arguments to method: " + bound_name(L) + ", pos " + std::to_string(position));
}

// Where `read_box` ends with what it couldn't accept. Nil and a missing argument pass as null; a
// box of another class or of a destroyed object isn't nil, so it throws.
const Box* no_box(lua_State* L, int index, const ClassInfo& wanted) {
    if (!lua_isnoneornil(L, index)) fail_type(L, index, wanted.name());
    return nullptr;
}

// Looks at the class alone, not at whether the object is still there. A destroyed one still fits,
// and `read_box` then reports it as destroyed. A missing argument doesn't fit, though reading it
// gives null.
bool fits_object(lua_State* L, int index, const ClassInfo& wanted) {
    const Box* box = ObjectTable::at(L, index);
    return box ? box->info->is(wanted) : lua_isnil(L, index);
}

void push_object(lua_State* L, Object* object) { State::live()->objects().push(L, object); }

void push_record(lua_State* L, std::shared_ptr<void> record, const ClassInfo& info) {
    State::live()->objects().push(L, std::move(record), info);
}

// Records have boxes too, but are no engine objects, so they are turned away here.
bool Convert<Object*>::fits(lua_State* L, int index) {
    const Box* box = ObjectTable::at(L, index);
    return box ? !box->record : lua_isnil(L, index);
}

Object* Convert<Object*>::read(lua_State* L, int index) {
    const Box* box = ObjectTable::at(L, index);
    Object* object = box ? box->object.object() : nullptr;
    // A box that yields no object isn't nil, so it throws instead of passing for null.
    if (!object && !lua_isnoneornil(L, index)) fail_type(L, index, "Object");
    return object;
}

bool Convert<ClassInfo>::fits(lua_State* L, int index) {
    return ClassTables::class_at(L, index) || lua_type(L, index) == LUA_TSTRING;
}

const ClassInfo& Convert<ClassInfo>::read(lua_State* L, int index) {
    const ClassInfo* info = ClassTables::class_at(L, index);
    // Numbers are kept out by the exact type test; Lua would otherwise take 5 as the name "5".
    if (!info && lua_type(L, index) == LUA_TSTRING) {
        const auto name = Convert<std::string>::read(L, index);
        info = Classes::find(name);
        // The value has the right type, just an unknown name, so this is no `ArgumentError` and
        // carries no index.
        if (!info) throw std::invalid_argument("no class \"" + name + "\"");
    }
    if (!info) fail_type(L, index, "Type");
    return *info;
}

void Convert<ClassInfo>::push(lua_State* L, const ClassInfo& value) {
    State::live()->classes().push_class(L, value);
}

bool Convert<const ClassInfo*>::fits(lua_State* L, int index) {
    return lua_isnil(L, index) || Convert<ClassInfo>::fits(L, index);
}

const ClassInfo* Convert<const ClassInfo*>::read(lua_State* L, int index) {
    // A missing argument reads as null too, though `fits` accepts just an actual nil.
    return lua_isnoneornil(L, index) ? nullptr : &Convert<ClassInfo>::read(L, index);
}

void Convert<const ClassInfo*>::push(lua_State* L, const ClassInfo* value) {
    if (value) {
        Convert<ClassInfo>::push(L, *value);
    } else {
        lua_pushnil(L);
    }
}

bool Convert<Value>::fits(lua_State* L, int index) {
    const int type = lua_type(L, index);
    return type == LUA_TNIL || type == LUA_TBOOLEAN || type == LUA_TNUMBER || type == LUA_TSTRING ||
           Convert<Vector2>::fits(L, index) || Convert<Vector3>::fits(L, index) ||
           Convert<Color>::fits(L, index) || ObjectTable::at(L, index);
}

Value Convert<Value>::read(lua_State* L, int index) {
    switch (lua_type(L, index)) {
        case LUA_TNONE:
        case LUA_TNIL:
            return {};
        case LUA_TBOOLEAN:
            // The comparison makes it a `bool`; `lua_toboolean` itself returns an `int`.
            return lua_toboolean(L, index) != 0;
        case LUA_TNUMBER:
            return lua_tonumber(L, index);
        case LUA_TSTRING:
            return Convert<std::string>::read(L, index);
        default:
            break;
    }
    // Tables are told apart by their `class` text. One of another value type, such as a
    // Quaternion, falls through to the object reader and throws "Object expected, got Quaternion".
    if (Convert<Vector2>::fits(L, index)) return Convert<Vector2>::read(L, index);
    if (Convert<Vector3>::fits(L, index)) return Convert<Vector3>::read(L, index);
    if (Convert<Color>::fits(L, index)) return Convert<Color>::read(L, index);
    return Convert<Object*>::read(L, index);
}

void Convert<Value>::push(lua_State* L, const Value& value) {
    // The lambda is instantiated for each type a `Value` can hold, so a new one needs a `Convert`
    // or a branch of its own here.
    value.visit([L]<typename T>(const T& held) {
        if constexpr (std::is_same_v<T, std::monostate>) {
            lua_pushnil(L);
        } else if constexpr (std::is_same_v<T, AnyRef>) {
            push_object(L, held.object());
        } else {
            Convert<T>::push(L, held);
        }
    });
}

bool is_value_type(lua_State* L, int index, const char* type) {
    const char* name = value_type_at(L, index);
    // Compares the characters, since the name in Lua and the constant in C++ are different
    // pointers.
    return name && std::string_view(name) == type;
}

const int* value_keys(lua_State* L, const ValueNames& names) {
    return State::live()->values().keys(L, names);
}

void push_value_metatable(lua_State* L, const ValueNames& names) {
    State::live()->values().push_metatable(L, names);
}

}  // namespace engine::lua
