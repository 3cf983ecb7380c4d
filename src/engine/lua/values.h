// What C++ keeps of scripts: functions to call later, and tables.
//
//     void RigisterStartCall(LuaFunction function);       // bound like any other function
//     std::function<void(int)> onClick;                   // takes a script's function as well
//
//     function.call(5, "text");
//     const int count = function.call<int>(object);       // 0 when the script failed
//     table.get<std::string>("name").value_or("nobody");
//
// They own a reference, which they release by themselves, on whatever thread. Copies share it. An
// empty one, and one whose Lua state is gone, does nothing when called and reads as empty.
#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "engine/lua/convert.h"
#include "engine/lua/state.h"

namespace engine {

// Any value of a script.
class LuaValue {
public:
    LuaValue() = default;
    LuaValue(std::nullptr_t) {}
    LuaValue(lua_State* L, int index);  // nil gives an empty one

    explicit operator bool() const { return state() != nullptr; }
    void push(lua_State* L) const;  // nil when empty

    // The value as a T; none when it isn't one.
    template <typename T>
    std::optional<T> as() const {
        lua::State* state = this->state();
        if (!state) return std::nullopt;
        const Place place(state->running());
        push(place.L);
        return read_top<T>(place.L);
    }

    // The Lua registry's reference; 0 when empty.
    int reference() const { return reference_ ? reference_->number : 0; }

    // All results of the function just called with `call`.
    static std::vector<LuaValue> results(const lua::Call& call) {
        std::vector<LuaValue> values;
        for (int i = 0; i < call.results(); ++i) {
            values.emplace_back(call.L, call.first_result() + i);
        }
        return values;
    }

protected:
    struct Reference {
        Reference(int number, std::uint32_t state) : number(number), state(state) {}
        ~Reference() { lua::State::release(number, state); }
        Reference(const Reference&) = delete;
        const int number;
        const std::uint32_t state;
    };
    // Puts the stack back as it was.
    struct Place {
        explicit Place(lua_State* L) : L(L), top(lua_gettop(L)) {}
        ~Place() { lua_settop(L, top); }
        lua_State* const L;
        const int top;
    };

    lua::State* state() const {
        lua::State* live = lua::State::live();
        return reference_ && live && reference_->state == live->number() ? live : nullptr;
    }

    // Numbers and texts turn into each other, as in scripts.
    template <typename T>
    static std::optional<T> read_top(lua_State* L) {
        const int top = lua_gettop(L);
        if (lua_isnil(L, top)) return std::nullopt;
        if (std::is_same_v<T, bool> && !lua_isboolean(L, top)) return std::nullopt;
        try {
            return lua::Convert<T>::read(L, top);
        } catch (const lua::ArgumentError&) {
            return std::nullopt;
        }
    }

private:
    std::shared_ptr<const Reference> reference_;
};

namespace lua {

// Calls the function that was just pushed, as `LuaFunction::call` does.
template <typename R, typename... Args>
R finish(Call& call, const Args&... args) {
    (Convert<std::decay_t<const Args&>>::push(call.L, args), ...);
    const bool done = call.run(sizeof...(Args), std::is_void_v<R> ? 0 : 1);
    if constexpr (!std::is_void_v<R>) {
        if (!done || lua_isnil(call.L, -1)) return R();
        try {
            return Convert<R>::read(call.L, lua_gettop(call.L));
        } catch (const ArgumentError& error) {
            if (State::report) State::report(error.what());
            return R();
        }
    }
}

}  // namespace lua

class LuaFunction : public LuaValue {
public:
    using LuaValue::LuaValue;

    // Protected: a script that fails is reported, and gives an R made from nothing.
    template <typename R = void, typename... Args>
    R call(const Args&... args) const {
        lua::State* state = this->state();
        if (!state) return R();
        lua::Call call(*state, sizeof...(Args), std::is_void_v<R>);
        lua_rawgeti(call.L, LUA_REGISTRYINDEX, reference());
        return lua::finish<R>(call, args...);
    }
};

class LuaTable : public LuaValue {
public:
    using LuaValue::LuaValue;

    // A new table in the live state.
    static LuaTable make();

    // table[key], as a script would get it; none when it's nil or no T.
    template <typename T>
    std::optional<T> get(std::string_view key) const {
        lua::State* state = this->state();
        if (!state) return std::nullopt;
        const Place place(state->running());
        push(place.L);
        lua::get_field(place.L, -1, key);
        return read_top<T>(place.L);
    }

    template <typename T>
    void set(std::string_view key, const T& value) const {
        lua::State* state = this->state();
        if (!state) return;
        const Place place(state->running());
        push(place.L);
        lua_pushlstring(place.L, key.data(), key.size());
        lua::Convert<std::decay_t<const T&>>::push(place.L, value);
        lua_rawset(place.L, -3);
    }
};

namespace lua {

template <typename T>
requires std::derived_from<T, LuaValue>
struct Convert<T> {
    static constexpr int kType = std::is_same_v<T, LuaFunction> ? LUA_TFUNCTION : LUA_TTABLE;
    static constexpr bool kAny = std::is_same_v<T, LuaValue>;

    static bool fits(lua_State* L, int index) {
        return kAny || lua_isnil(L, index) || lua_type(L, index) == kType;
    }
    static T read(lua_State* L, int index) {
        if (!lua_isnone(L, index) && !fits(L, index)) fail_type(L, index, lua_typename(L, kType));
        return T(L, index);
    }
    static void push(lua_State* L, const T& value) { value.push(L); }
};

// A script's function in the shape of a C++ one.
template <typename R, typename... Args>
struct Callback {
    LuaFunction function;
    R operator()(Args... args) const {
        return function.call<std::remove_cvref_t<R>, std::remove_cvref_t<Args>...>(args...);
    }
};

// C++ functions become Lua functions; a script's own comes back as what it was.
template <typename R, typename... Args>
struct Convert<std::function<R(Args...)>> {
    using Function = std::function<R(Args...)>;
    static bool fits(lua_State* L, int index) { return Convert<LuaFunction>::fits(L, index); }
    static Function read(lua_State* L, int index) {
        LuaFunction function = Convert<LuaFunction>::read(L, index);
        if (!function) return nullptr;
        return Callback<R, Args...>{std::move(function)};
    }
    static void push(lua_State* L, const Function& value);  // in thunk.h
};

}  // namespace lua
}  // namespace engine
