// Makes a Lua function of a member pointer, a static function or a captureless lambda whose first
// parameter is the object. Nothing stands between: arguments go from the stack into the call.
//
// A C++ exception becomes a Lua error, raised only when no C++ object of the call is left.
#pragma once

#include <exception>
#include <tuple>
#include <utility>

#include "engine/lua/convert.h"
#include "engine/lua/member.h"

namespace engine::lua {

// Leaves the error's message on the stack.
void push_error(lua_State* L, const std::exception& error);

template <typename Body>
int guarded(lua_State* L, Body body) {
    try {
        return body();
    } catch (const std::exception& error) {
        push_error(L, error);
    }
    return lua_error(L);
}

namespace detail {

template <typename T>
using Plain = std::remove_cv_t<std::remove_reference_t<T>>;

// `Self` is void for functions that belong to no object.
template <typename Self, typename Result, typename... Args>
struct Signature {
    using SelfType = Self;
    static constexpr int kArguments = sizeof...(Args);

    template <auto F, std::size_t... I>
    static int call(lua_State* L, std::index_sequence<I...>) {
        if constexpr (std::is_void_v<Self>) {
            return give(L, [&]() -> Result { return F(Convert<Plain<Args>>::read(L, I + 1)...); });
        } else {
            Self& self = *static_cast<Self*>(read_self(L, class_of<Self>()));
            return give(L, [&]() -> Result {
                if constexpr (std::is_member_function_pointer_v<decltype(F)>) {
                    return (self.*F)(Convert<Plain<Args>>::read(L, I + 2)...);
                } else {
                    return F(self, Convert<Plain<Args>>::read(L, I + 2)...);
                }
            });
        }
    }

    template <auto F>
    static int run(lua_State* L) {
        return guarded(L, [L] { return call<F>(L, std::index_sequence_for<Args...>()); });
    }

    static bool fits([[maybe_unused]] lua_State* L, int first) {
        [[maybe_unused]] int index = first;
        return (Convert<Plain<Args>>::fits(L, index++) && ...);
    }

private:
    template <typename Call>
    static int give(lua_State* L, Call call) {
        if constexpr (std::is_void_v<Result>) {
            call();
            return 0;
        } else {
            Convert<Plain<Result>>::push(L, call());
            return 1;
        }
    }
};

template <typename F>
struct SignatureOf;
template <typename R, typename C, typename... A>
struct SignatureOf<R (C::*)(A...)> : Signature<C, R, A...> {};
template <typename R, typename C, typename... A>
struct SignatureOf<R (C::*)(A...) const> : Signature<C, R, A...> {};
template <typename R, typename... A>
struct SignatureOf<R (*)(A...)> : Signature<void, R, A...> {};

// A captureless lambda or a free function whose first parameter is a T& works on that object.
template <typename T, typename F>
struct ExtensionOf : SignatureOf<F> {};
template <typename T, typename R, typename... A>
struct ExtensionOf<T, R (*)(T&, A...)> : Signature<T, R, A...> {};
template <typename T, typename R, typename... A>
struct ExtensionOf<T, R (*)(const T&, A...)> : Signature<T, R, A...> {};

// The function pointer type of F, also for a lambda.
template <auto F>
constexpr auto pointer_of() {
    if constexpr (std::is_class_v<std::remove_cv_t<decltype(F)>>) {
        return +F;
    } else {
        return F;
    }
}

template <typename Self, typename Value, auto Field>
int get_field(lua_State* L) {
    return guarded(L, [L] {
        Convert<Value>::push(L, static_cast<Self*>(read_self(L, class_of<Self>()))->*Field);
        return 1;
    });
}

template <typename Self, typename Value, auto Field>
int set_field(lua_State* L) {
    return guarded(L, [L] {
        static_cast<Self*>(read_self(L, class_of<Self>()))->*Field = Convert<Value>::read(L, 2);
        return 0;
    });
}

}  // namespace detail

template <typename T, auto Function>
Member function_member(std::string_view name) {
    using Signature = detail::ExtensionOf<T, decltype(detail::pointer_of<Function>())>;
    Member member{name, std::is_void_v<typename Signature::SelfType> ? Member::kStaticFunction
                                                                     : Member::kFunction};
    member.call = &Signature::template run<Function>;
    member.arguments = Signature::kArguments;
    member.fits = &Signature::fits;
    return member;
}

// From a getter with or without a setter, or from a public field. Getter and setter are members,
// static functions or lambdas that take the object.
template <typename T, auto Get, auto Set = nullptr>
Member property_member(std::string_view name) {
    if constexpr (std::is_member_object_pointer_v<decltype(Get)>) {
        using Value = detail::Plain<decltype(std::declval<T&>().*Get)>;
        return {name, Member::kProperty, &detail::get_field<T, Value, Get>,
                &detail::set_field<T, Value, Get>};
    } else {
        const Member get = function_member<T, Get>(name);
        Member member{name,
                      get.kind == Member::kFunction ? Member::kProperty : Member::kStaticProperty,
                      get.call};
        if constexpr (!std::is_null_pointer_v<decltype(Set)>) {
            member.set = function_member<T, Set>(name).call;
        }
        return member;
    }
}

}  // namespace engine::lua
