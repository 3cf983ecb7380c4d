// `type_of<T>`: the `Type` by which scripts know the C++ type T. It is data alone, and no code.
//
// A type with a `Convert` of its own says there what scripts pass:
//
//     static constexpr const char* kScriptType = "string|integer";
#pragma once

#include "engine/lua/type.h"
#include "engine/lua/values.h"

namespace engine::lua {

template <typename T>
struct Boxed;

template <typename T>
consteval Type simple_type() {
    using Target = std::remove_cv_t<std::remove_pointer_t<T>>;
    // Must precede the integral test, which bool would pass too.
    if constexpr (std::is_same_v<T, bool>) {
        return {Type::kBoolean};
    } else if constexpr (std::is_floating_point_v<T>) {
        return {Type::kNumber};
    } else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
        return {Type::kInteger};
    } else if constexpr (std::is_same_v<T, std::string> || std::is_same_v<T, std::string_view> ||
                         std::is_same_v<T, const char*>) {
        return {Type::kString};
    } else if constexpr (std::is_same_v<Target, Object>) {
        // `info` stays null here, which stands for any engine object.
        return {Type::kObject};
    } else if constexpr (std::is_same_v<Target, ClassInfo>) {
        return {Type::kClass};
    } else if constexpr (Held<Target>) {
        // Keeps the address of `class_of`, not its result, so nothing is called while the constant
        // is made. `Target` has lost its pointer, so T and T* name the same class.
        return {.kind = Type::kObject, .info = &class_of<Target>};
    } else if constexpr (std::is_same_v<T, Matrix4x4> || std::is_same_v<T, Rect>) {
        return {.kind = Type::kObject, .info = &class_of<Boxed<T>>};
    } else if constexpr (requires { ValueType<T>::name; }) {
        // False for a type without a `ValueType` specialization, since the primary template is
        // only declared.
        return {.kind = Type::kValue, .name = ValueType<T>::name};
    } else if constexpr (std::is_same_v<T, LuaFunction>) {
        return {Type::kAnyFunction};
    } else if constexpr (std::is_same_v<T, LuaTable>) {
        return {Type::kTable};
    } else if constexpr (requires { Convert<T>::kScriptType; }) {
        return {.kind = Type::kSpecial, .name = Convert<T>::kScriptType};
    } else {
        return {Type::kAny};
    }
}

template <typename T>
inline constexpr Type type_of = simple_type<T>();

// The closing null keeps the array from having no elements when there are no parts; the span in
// `type_with` leaves it out.
template <typename... T>
inline constexpr const Type* types_of[] = {&type_of<std::remove_cvref_t<T>>..., nullptr};

// Parameters come first and results after them: with `kFunction, 1, float, bool` the parts are
// number and boolean, `parameters()` gives the first and `results()` the second. The same
// arguments name the same constant, so equal types share one address.
template <Type::Kind kKind, std::uint8_t kParameters, typename... Parts>
inline constexpr Type type_with{kKind, kParameters, {types_of<Parts...>, sizeof...(Parts)}};

// Scripts see a smart pointer as the object itself, so it takes the pointer's constant.
template <typename T>
inline constexpr Type type_of<Ref<T>> = type_of<T*>;
template <typename T>
inline constexpr Type type_of<std::shared_ptr<T>> = type_of<T*>;
template <typename T>
inline constexpr Type type_of<std::optional<T>> = type_with<Type::kOptional, 0, T>;
template <typename T>
inline constexpr Type type_of<std::vector<T>> = type_with<Type::kList, 0, T>;
// More special than the vector above: bytes reach scripts as a string, not as a list of integers.
template <>
inline constexpr Type type_of<std::vector<std::uint8_t>>{Type::kString};
template <typename T, std::size_t N>
inline constexpr Type type_of<std::array<T, N>> = type_with<Type::kList, 0, T>;
// Takes in whatever has a `mapped_type`, ordered or hashed.
template <typename Map>
requires requires { typename Map::mapped_type; }
inline constexpr Type type_of<Map> =
    type_with<Type::kMap, 0, typename Map::key_type, typename Map::mapped_type>;
template <typename R, typename... Args>
inline constexpr Type type_of<std::function<R(Args...)>> =
    type_with<Type::kFunction, sizeof...(Args), Args..., R>;
// A void result adds no part, so `results()` is empty; the general form above would list it as
// one.
template <typename... Args>
inline constexpr Type type_of<std::function<void(Args...)>> =
    type_with<Type::kFunction, sizeof...(Args), Args...>;

}  // namespace engine::lua
