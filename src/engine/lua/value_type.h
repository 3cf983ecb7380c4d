// Value types: what scripts have as plain tables of fields, with the metatable that their own
// constructor `name.New` gives. A C++ type becomes one beside its declaration:
//
//     template <>
//     struct lua::ValueType<Touch> {
//         static constexpr const char* name = "Touch";
//         static constexpr std::tuple fields{ValueField{"finger", &Touch::finger}, ...};
//     };
#pragma once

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

}  // namespace engine::lua
