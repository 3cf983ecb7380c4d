// What bound functions that work on Lua's stack themselves use: such a function takes nothing but
// the `lua_State*`. All others get their arguments by `engine/lua/convert.h`.
//
// A check that fails throws; the calling script gets it as an error.
#pragma once

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/data/bytes.h"
#include "engine/lua/thunk.h"

namespace client {

// The raw bytes of a Lua string.
struct LuaStringBuffer {
    Bytes buffer;
};

class LuaStack {
public:
    // 0 for what is no number.
    static double GetNumber(lua_State* L, int index) { return lua_tonumber(L, index); }
    // None for nil.
    static std::optional<std::string> GetString(lua_State* L, int index);
    static std::optional<LuaStringBuffer> GetStringBuffer(lua_State* L, int index);
    // Any value but nil, as the scripts' `tostring` gives it.
    static std::string GetLuaString(lua_State* L, int index);

    // The first of each pair gives an empty one for what is no function or table.
    static engine::LuaFunction GetFunction(lua_State* L, int index);
    static engine::LuaFunction GetLuaFunction(lua_State* L, int index);
    static engine::LuaTable GetTable(lua_State* L, int index);
    static engine::LuaTable GetLuaTable(lua_State* L, int index);

    // An object or a record: null for nil, or never null.
    template <engine::lua::Held T>
    static T* GetObject(lua_State* L, int index) {
        return engine::lua::Convert<T*>::read(L, index);
    }
    template <engine::lua::Held T>
    static T& GetObjectSelf(lua_State* L, int index) {
        return engine::lua::Convert<T>::read(L, index);
    }
    static const engine::ClassInfo& GetTypeObject(lua_State* L, int index);

    // Whether the values from `begin` on are of these types.
    template <typename... T>
    static bool CheckTypes(lua_State* L, int begin) {
        return (engine::lua::Convert<T>::fits(L, begin++) && ...);
    }
    static void CheckArgsCount(lua_State* L, int count);

    // `count` values from `begin` on.
    template <typename T>
    static std::vector<T> GetParams(lua_State* L, int begin, int count) {
        std::vector<T> params;
        for (int i = 0; i < count; ++i) {
            if (!engine::lua::Convert<T>::fits(L, begin + i)) engine::lua::fail_element(L, i + 1);
            params.push_back(engine::lua::Convert<T>::read(L, begin + i));
        }
        return params;
    }
    template <typename T>
    static std::vector<T> GetArray(lua_State* L, int index) {
        return engine::lua::Convert<std::vector<T>>::read(L, index);
    }

    // "Class.Function" of the innermost bound function that runs, or of one further out.
    static std::string GetErrorFunc(int skip);

    template <typename T>
    static void Push(lua_State* L, const T& value) {
        engine::lua::Convert<std::decay_t<const T&>>::push(L, value);
    }
    static void Push(lua_State* L, std::span<const std::uint8_t> bytes);
    static void Push(lua_State* L, const LuaStringBuffer& text) { Push(L, std::span(text.buffer)); }

    // By names that may lead through tables. False, with nothing pushed, when the way is blocked.
    static bool PushLuaFunction(lua_State* L, std::string_view name);
    static bool PushLuaTable(lua_State* L, std::string_view name);
    static bool CreateTable(lua_State* L, std::string_view name);
    static bool RegisterLib(lua_State* L, std::string_view name,
                            std::initializer_list<std::pair<const char*, lua_CFunction>> functions);

    static void DumpStack(lua_State* L);
    static void ThrowLuaException(lua_State* L);  // logs the message on top
};

}  // namespace client
