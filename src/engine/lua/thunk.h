// Makes a Lua function of a member pointer, a static function or a captureless lambda whose first
// parameter is the object. Nothing stands between: arguments go from the stack into the call.
//
// - A parameter `T&` that is no object or record is an out-value: scripts don't pass it, they get
//   it after the result. A result that is a pair or tuple reaches them as several values.
// - Trailing `std::optional` parameters may be left out.
// - A function of nothing but `lua_State*` that returns an int is called as it is.
//
// A C++ exception becomes a Lua error, raised only when no C++ object of the call is left.
#pragma once

#include <climits>
#include <exception>
#include <functional>
#include <new>
#include <tuple>
#include <utility>

#include "engine/lua/member.h"
#include "engine/lua/type_of.h"
#include "engine/lua/values.h"

namespace engine::lua {

// Leaves the error's message on the stack: where in the script, which function, what is wrong.
void push_error(lua_State* L, const std::exception& error);

template <typename Body>
int guarded(lua_State* L, Body body) {
    {
        const Running here(L);
        try {
            return body();
        } catch (const std::exception& error) {
            push_error(L, error);
        }
    }
    return lua_error(L);
}

[[noreturn]] void fail_count(lua_State* L, int given);

namespace detail {

template <typename T>
using Plain = std::remove_cv_t<std::remove_reference_t<T>>;

template <typename T>
constexpr bool is_out = std::is_lvalue_reference_v<T> &&
                        !std::is_const_v<std::remove_reference_t<T>> && !Held<Plain<T>>;

template <typename T>
constexpr bool is_optional = false;
template <typename T>
constexpr bool is_optional<std::optional<T>> = true;

struct Nothing {};
template <typename T>
using OutPlace = std::conditional_t<is_out<T>, Plain<T>, Nothing>;

// Does `given` values from `first` on fit these parameters? One instance for each list of types,
// so that its address tells whether two functions take the same.
template <typename... Args>
bool fits([[maybe_unused]] lua_State* L, int first, int given) {
    [[maybe_unused]] int index = first;
    const int end = first + given;
    return ((index >= end || Convert<Args>::fits(L, index++)) && ...);
}
inline bool fits_all(lua_State*, int, int) { return true; }

template <typename... Args, std::size_t... I>
auto read_all([[maybe_unused]] lua_State* L, std::index_sequence<I...>) {
    return std::tuple<decltype(Convert<Args>::read(L, 0))...>{Convert<Args>::read(L, I + 1)...};
}

template <typename T>
int push_results(lua_State* L, const T& value) {
    Convert<T>::push(L, value);
    return 1;
}
template <typename... T>
int push_results(lua_State* L, const std::tuple<T...>& values) {
    std::apply([L](const T&... value) { (Convert<T>::push(L, value), ...); }, values);
    return sizeof...(T);
}
template <typename A, typename B>
int push_results(lua_State* L, const std::pair<A, B>& values) {
    Convert<A>::push(L, values.first);
    Convert<B>::push(L, values.second);
    return 2;
}

template <typename...>
struct List {};

// Sorts parameters into those that scripts pass and those that they get back.
template <typename In, typename Out, typename... Args>
struct Sorted;
template <typename... In, typename... Out>
struct Sorted<List<In...>, List<Out...>> {
    using Passed = List<In...>;
    static constexpr const Type* kType = &type_with<Type::kFunction, sizeof...(In), In..., Out...>;
};
template <typename... In, typename... Out, typename A, typename... Rest>
struct Sorted<List<In...>, List<Out...>, A, Rest...>
    : Sorted<std::conditional_t<is_out<A>, List<In...>, List<In..., Plain<A>>>,
             std::conditional_t<is_out<A>, List<Out..., Plain<A>>, List<Out...>>, Rest...> {};

template <typename Result>
struct Results : std::type_identity<List<Result>> {};
template <>
struct Results<void> : std::type_identity<List<>> {};
template <typename... T>
struct Results<std::tuple<T...>> : std::type_identity<List<T...>> {};
template <typename A, typename B>
struct Results<std::pair<A, B>> : std::type_identity<List<A, B>> {};

template <typename... Args>
constexpr auto fits_of(List<Args...>) {
    return &fits<Args...>;
}
template <typename... Args>
constexpr int required_of(List<Args...>) {
    int required = 0, i = 0;
    ((++i, required = is_optional<Args> ? required : i), ...);
    return required;
}
template <typename... Args>
constexpr int count_of(List<Args...>) {
    return sizeof...(Args);
}

// `Self` is void for functions that belong to no object.
template <typename Self, typename Result, typename... Args>
struct Signature {
    using SelfType = Self;
    using Values = Sorted<List<>, typename Results<Plain<Result>>::type, Args...>;
    using Passed = typename Values::Passed;
    static constexpr const Type* kType = Values::kType;
    static constexpr int kFirst = std::is_void_v<Self> ? 1 : 2;
    static constexpr int kArguments = count_of(Passed());
    static constexpr int kRequired = required_of(Passed());
    static constexpr auto kFits = fits_of(Passed());

    template <auto F>
    static int run(lua_State* L) {
        return guarded(L, [L] { return call<F>(L, std::index_sequence_for<Args...>()); });
    }

private:
    // Where the parameter with that number stands.
    static constexpr int index_of(std::size_t number) {
        constexpr bool out[] = {is_out<Args>..., false};
        int index = kFirst;
        for (std::size_t i = 0; i < number; ++i) index += !out[i];
        return index;
    }

    template <std::size_t I, typename A, typename Outs>
    static decltype(auto) argument([[maybe_unused]] lua_State* L, [[maybe_unused]] Outs& outs) {
        if constexpr (is_out<A>) {
            return (std::get<I>(outs));
        } else {
            return Convert<Plain<A>>::read(L, index_of(I));
        }
    }

    template <auto F, std::size_t... I>
    static int call(lua_State* L, std::index_sequence<I...>) {
        const int given = lua_gettop(L) - kFirst + 1;
        if (given < kRequired || given > kArguments) fail_count(L, given);
        std::tuple<OutPlace<Args>...> outs;
        if constexpr (std::is_void_v<Self>) {
            return give<I...>(L, outs,
                              [&]() -> Result { return F(argument<I, Args>(L, outs)...); });
        } else {
            Self& self = Convert<Self>::read(L, 1);
            return give<I...>(L, outs, [&]() -> Result {
                if constexpr (std::is_member_function_pointer_v<decltype(F)>) {
                    return (self.*F)(argument<I, Args>(L, outs)...);
                } else {
                    return F(self, argument<I, Args>(L, outs)...);
                }
            });
        }
    }

    template <std::size_t... I, typename Outs, typename Function>
    static int give(lua_State* L, [[maybe_unused]] Outs& outs, Function function) {
        int results = 0;
        if constexpr (std::is_void_v<Result>) {
            function();
        } else {
            results = push_results(L, function());
        }
        [[maybe_unused]] const auto add = [&]<typename T>(const T& out) {
            if constexpr (!std::is_same_v<T, Nothing>) {
                Convert<T>::push(L, out);
                ++results;
            }
        };
        (add(std::get<I>(outs)), ...);
        return results;
    }
};

// Functions that read the stack themselves.
template <typename Self>
struct Signature<Self, int, lua_State*> {
    using SelfType = Self;
    using Passed = List<lua_State*>;
    static constexpr const Type* kType = &type_of<LuaFunction>;
    static constexpr int kArguments = INT_MAX;
    static constexpr int kRequired = 0;
    static constexpr auto kFits = &fits_all;

    template <auto F>
    static int run(lua_State* L) {
        return guarded(L, [L] {
            if constexpr (std::is_void_v<Self>) {
                return F(L);
            } else if constexpr (std::is_member_function_pointer_v<decltype(F)>) {
                return (Convert<Self>::read(L, 1).*F)(L);
            } else {
                return F(Convert<Self>::read(L, 1), L);
            }
        });
    }
};

// What F is as a function of the class T: a member of it or of a base, a function whose first
// parameter is a T&, or one that belongs to no object.
template <typename T, typename F>
struct SignatureOf;
template <typename T, typename R, typename C, typename... A>
struct SignatureOf<T, R (C::*)(A...)> : Signature<T, R, A...> {};
template <typename T, typename R, typename C, typename... A>
struct SignatureOf<T, R (C::*)(A...) const> : Signature<T, R, A...> {};
template <typename T, typename R, typename C, typename... A>
struct SignatureOf<T, R (C::*)(A...) noexcept> : Signature<T, R, A...> {};
template <typename T, typename R, typename C, typename... A>
struct SignatureOf<T, R (C::*)(A...) const noexcept> : Signature<T, R, A...> {};
template <typename T, typename R, typename... A>
struct SignatureOf<T, R (*)(A...)> : Signature<void, R, A...> {};
template <typename T, typename R, typename... A>
struct SignatureOf<T, R (*)(T&, A...)> : Signature<T, R, A...> {};
template <typename T, typename R, typename... A>
struct SignatureOf<T, R (*)(const T&, A...)> : Signature<T, R, A...> {};

// The function pointer type of F, also for a lambda.
template <auto F>
constexpr auto pointer_of() {
    if constexpr (std::is_class_v<std::remove_cv_t<decltype(F)>>) {
        return +F;
    } else {
        return F;
    }
}

template <typename T, auto Field>
int get_field(lua_State* L) {
    return guarded(L, [L] {
        const T& self = Convert<T>::read(L, 1);
        Convert<Plain<decltype(self.*Field)>>::push(L, self.*Field);
        return 1;
    });
}

template <typename T, auto Field>
int set_field(lua_State* L) {
    return guarded(L, [L] {
        T& self = Convert<T>::read(L, 1);
        self.*Field = Convert<Plain<decltype(self.*Field)>>::read(L, 2);
        return 0;
    });
}

// A value type of nothing but floats.
template <typename Fields>
constexpr bool all_floats = false;
template <typename... C>
constexpr bool all_floats<const std::tuple<ValueField<float C::*>...>> = true;
template <typename V>
concept Flat = all_floats<decltype(ValueType<V>::fields)>;

// Is it a property of an object, whose setter takes just what its getter gives, and that is flat?
template <typename T, auto Get, auto Set>
constexpr bool spreads() {
    if constexpr (!requires { requires Flat<Plain<std::invoke_result_t<decltype(Get), T&>>>; }) {
        return false;
    } else if constexpr (std::is_null_pointer_v<decltype(Set)>) {
        return true;
    } else {
        return std::is_same_v<typename SignatureOf<T, decltype(pointer_of<Set>())>::Passed,
                              List<Plain<std::invoke_result_t<decltype(Get), T&>>>>;
    }
}

// The fields, and then the metatable.
template <Flat V>
int push_spread(lua_State* L, const V& value) {
    std::apply([&](const auto&... field) { (lua_pushnumber(L, value.*field.field), ...); },
               ValueType<V>::fields);
    push_value_metatable(L, names_of<V>);
    return static_cast<int>(names_of<V>.fields.size()) + 1;
}

// The fields follow the object. What is no table comes alone, and is refused.
template <Flat V>
V read_spread(lua_State* L) {
    static_assert(names_of<V>.fields.size() > 1);
    if (lua_gettop(L) == 2) return Convert<V>::read(L, 2);
    V value{};
    int index = 1;
    const auto read = [&](float& field) {
        if (const lua_Number number = lua_tonumber(L, ++index)) {
            field = number_cast<float>(number);
        } else if (!lua_isnil(L, index)) {
            field = Convert<float>::read(L, index);
        }
    };
    std::apply([&](const auto&... field) { (read(value.*field.field), ...); },
               ValueType<V>::fields);
    return value;
}

template <typename T, auto Get>
int get_spread(lua_State* L) {
    return guarded(L, [L] { return push_spread(L, std::invoke(Get, Convert<T>::read(L, 1))); });
}

template <typename T, typename V, auto Set>
int set_spread(lua_State* L) {
    return guarded(L, [L] {
        T& self = Convert<T>::read(L, 1);
        if constexpr (std::is_member_object_pointer_v<decltype(Set)>) {
            self.*Set = read_spread<V>(L);
        } else {
            std::invoke(Set, self, read_spread<V>(L));
        }
        return 0;
    });
}

template <auto Variable>
int get_variable(lua_State* L) {
    return guarded(L, [L] {
        Convert<Plain<decltype(*Variable)>>::push(L, *Variable);
        return 1;
    });
}

template <auto Variable>
int set_variable(lua_State* L) {
    return guarded(L, [L] {
        *Variable = Convert<Plain<decltype(*Variable)>>::read(L, 1);
        return 0;
    });
}

}  // namespace detail

template <typename T, auto Function>
Member function_member(std::string_view name) {
    using Signature = detail::SignatureOf<T, decltype(detail::pointer_of<Function>())>;
    constexpr bool is_static = std::is_void_v<typename Signature::SelfType>;
    Member member{name, is_static ? Member::kStaticFunction : Member::kFunction};
    member.type = Signature::kType;
    member.call = &Signature::template run<Function>;
    member.required = Signature::kRequired;
    member.arguments = Signature::kArguments;
    member.fits = Signature::kFits;
    return member;
}

// A static variable's address: that of a field is no pointer.
template <typename T>
constexpr bool is_variable = std::is_pointer_v<T>&& std::is_object_v<std::remove_pointer_t<T>>;

// From a getter with or without a setter, from a public field, or from a static variable. Getter
// and setter are members, static functions or lambdas that take the object.
template <typename T, auto Get, auto Set = nullptr>
Member property_member(std::string_view name) {
    using Getter = decltype(Get);
    if constexpr (detail::spreads<T, Get, Set>()) {
        using V = detail::Plain<std::invoke_result_t<Getter, T&>>;
        Member member{name, Member::kProperty, &type_of<V>, &detail::get_spread<T, Get>};
        if constexpr (std::is_member_object_pointer_v<Getter>) {
            member.set = &detail::set_spread<T, V, Get>;
        } else if constexpr (!std::is_null_pointer_v<decltype(Set)>) {
            member.set = &detail::set_spread<T, V, Set>;
        }
        member.spread = &names_of<V>;
        return member;
    } else if constexpr (std::is_member_object_pointer_v<Getter>) {
        return {name, Member::kProperty, &type_of<detail::Plain<decltype(std::declval<T&>().*Get)>>,
                &detail::get_field<T, Get>, &detail::set_field<T, Get>};
    } else if constexpr (is_variable<Getter>) {
        Member member{name, Member::kStaticProperty, &type_of<detail::Plain<decltype(*Get)>>,
                      &detail::get_variable<Get>};
        if constexpr (!std::is_const_v<std::remove_pointer_t<Getter>>) {
            member.set = &detail::set_variable<Get>;
        }
        return member;
    } else {
        const Member get = function_member<T, Get>(name);
        Member member{name,
                      get.kind == Member::kFunction ? Member::kProperty : Member::kStaticProperty,
                      get.type->parts.empty() ? &type_of<Value> : get.type->parts.back(), get.call};
        if constexpr (!std::is_null_pointer_v<decltype(Set)>) {
            member.set = function_member<T, Set>(name).call;
        }
        return member;
    }
}

template <typename R, typename... Args>
void Convert<std::function<R(Args...)>>::push(lua_State* L, const Function& value) {
    if (!value) return lua_pushnil(L);
    if (const auto* script = value.template target<Callback<R, Args...>>()) {
        return script->function.push(L);
    }
    // The function is an upvalue of the one that calls it.
    new (lua_newuserdata(L, sizeof(Function))) Function(value);
    lua_createtable(L, 0, 1);
    lua_pushcfunction(L, [](lua_State* L) {
        static_cast<Function*>(lua_touserdata(L, 1))->~Function();
        return 0;
    });
    lua_setfield(L, -2, "__gc");
    lua_setmetatable(L, -2);
    lua_pushcclosure(
        L,
        [](lua_State* L) {
            return guarded(L, [L] {
                const Function function =
                    *static_cast<const Function*>(lua_touserdata(L, lua_upvalueindex(1)));
                auto args =
                    detail::read_all<detail::Plain<Args>...>(L, std::index_sequence_for<Args...>());
                if constexpr (std::is_void_v<R>) {
                    std::apply(function, args);
                    return 0;
                } else {
                    return detail::push_results(L, std::apply(function, args));
                }
            });
        },
        1);
}

}  // namespace engine::lua
