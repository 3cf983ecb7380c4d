// How values travel between C++ and Lua.
//
// `Convert<T>` has three functions: `fits` (would this value do, for choosing an overload),
// `read` (throws `ArgumentError` with the message that the script gets) and `push`. Engine objects
// arrive as the same Lua value every time; the value types of `math.h` are Lua tables of their
// fields, given the metatable that scripts set up for them.
#pragma once

#include <concepts>
#include <lua.hpp>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>

#include "engine/math.h"
#include "engine/object/object.h"

namespace engine::lua {

struct ArgumentError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

[[noreturn]] void fail_type(lua_State* L, int index, std::string_view expected);

void push_object(lua_State* L, Object* object);
Object* read_object(lua_State* L, int index, const ClassInfo& wanted);  // nil gives null
Object* read_self(lua_State* L, const ClassInfo& wanted);               // never null
bool fits_object(lua_State* L, int index, const ClassInfo& wanted);

// Tables of numbers under one-letter names, such as {x, y, z}.
void push_numbers(lua_State* L, const char* type, const char* names, const float* numbers);
void read_numbers(lua_State* L, int index, const char* type, const char* names, float* numbers);

template <typename T>
struct Convert;

template <>
struct Convert<bool> {
    static bool fits(lua_State* L, int index) { return lua_isboolean(L, index); }
    static bool read(lua_State* L, int index) { return lua_toboolean(L, index) != 0; }
    static void push(lua_State* L, bool value) { lua_pushboolean(L, value); }
};

template <typename T>
requires((std::is_arithmetic_v<T> && !std::is_same_v<T, bool>) ||
         std::is_enum_v<T>) struct Convert<T> {
    static bool fits(lua_State* L, int index) { return lua_type(L, index) == LUA_TNUMBER; }
    static T read(lua_State* L, int index) {
        const lua_Number number = lua_tonumber(L, index);
        if (number == 0 && !lua_isnumber(L, index)) fail_type(L, index, "number");
        if constexpr (std::is_floating_point_v<T>) {
            return static_cast<T>(number);
        } else {
            // By way of 64 bits: scripts also hand over unsigned values as negative ones.
            return static_cast<T>(static_cast<std::int64_t>(number));
        }
    }
    static void push(lua_State* L, T value) { lua_pushnumber(L, static_cast<lua_Number>(value)); }
};

template <typename T>
requires(std::is_same_v<T, std::string> || std::is_same_v<T, std::string_view>) struct Convert<T> {
    static bool fits(lua_State* L, int index) {
        return lua_type(L, index) == LUA_TSTRING || lua_isnil(L, index);
    }
    static T read(lua_State* L, int index) {
        std::size_t length = 0;
        const char* text = lua_tolstring(L, index, &length);
        if (!text && !lua_isnoneornil(L, index)) fail_type(L, index, "string");
        return T(text ? text : "", length);
    }
    static void push(lua_State* L, const T& value) {
        lua_pushlstring(L, value.data(), value.size());
    }
};

template <std::derived_from<Object> T>
struct Convert<T*> {
    static bool fits(lua_State* L, int index) { return fits_object(L, index, class_of<T>()); }
    static T* read(lua_State* L, int index) {
        return static_cast<T*>(read_object(L, index, class_of<T>()));
    }
    static void push(lua_State* L, T* value) { push_object(L, value); }
};

template <typename T>
struct Convert<Ref<T>> {
    static bool fits(lua_State* L, int index) { return Convert<T*>::fits(L, index); }
    static Ref<T> read(lua_State* L, int index) { return Convert<T*>::read(L, index); }
    static void push(lua_State* L, const Ref<T>& value) { push_object(L, value.object()); }
};

// Types that are nothing but floats in a row.
template <typename T>
struct NumberTable;
template <>
struct NumberTable<Vector2> {
    static constexpr const char *type = "Vector2", *names = "xy";
};
template <>
struct NumberTable<Vector3> {
    static constexpr const char *type = "Vector3", *names = "xyz";
};
template <>
struct NumberTable<Vector4> {
    static constexpr const char *type = "Vector4", *names = "xyzw";
};
template <>
struct NumberTable<Quaternion> {
    static constexpr const char *type = "Quaternion", *names = "xyzw";
};
template <>
struct NumberTable<Color> {
    static constexpr const char *type = "Color", *names = "rgba";
};

template <typename T>
requires requires { NumberTable<T>::names; }
struct Convert<T> {
    static bool fits(lua_State* L, int index) { return lua_istable(L, index); }
    static T read(lua_State* L, int index) {
        T value{};
        read_numbers(L, index, NumberTable<T>::type, NumberTable<T>::names,
                     reinterpret_cast<float*>(&value));
        return value;
    }
    static void push(lua_State* L, const T& value) {
        push_numbers(L, NumberTable<T>::type, NumberTable<T>::names,
                     reinterpret_cast<const float*>(&value));
    }
};

}  // namespace engine::lua
