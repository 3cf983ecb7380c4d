// Value types: what scripts have as plain tables of fields, with the metatable that their own
// constructor `name.New` gives. A C++ type becomes one beside its declaration:
//
//     template <>
//     struct lua::ValueType<Touch> {
//         static constexpr const char* name = "Touch";
//         static constexpr std::tuple fields{ValueField{"finger", &Touch::finger}, ...};
//     };
#pragma once

#include <array>
#include <span>
#include <tuple>

namespace engine::lua {

template <typename T>
struct ValueType;

template <typename Field>
struct ValueField {
    const char* name;
    Field field;
};
template <typename Field>
ValueField(const char*, Field) -> ValueField<Field>;

// The names of a value type, for code that needn't know the type itself.
struct ValueNames {
    const char* type;
    std::span<const char* const> fields;
};

template <typename T>
inline constexpr auto field_names_of = std::apply(
    [](const auto&... field) { return std::array{field.name...}; }, ValueType<T>::fields);
template <typename T>
inline constexpr ValueNames names_of{ValueType<T>::name, field_names_of<T>};

}  // namespace engine::lua
