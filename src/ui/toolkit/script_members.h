// How a `CallbackField` is described, so that scripts can assign it and read it back:
//
//     c.property<get_callback<&UIWidget::onChange>, set_callback<&UIWidget::onChange>>("onChange")
#pragma once

#include <utility>

namespace client {

template <auto Field>
struct CallbackAccess;

template <typename Owner, typename Callbacks, Callbacks Owner::*Field>
struct CallbackAccess<Field> {
    using Function = typename Callbacks::Function;
    using Self = Owner;
};

template <auto Field>
constexpr auto get_callback =
    [](typename CallbackAccess<Field>::Self& owner) { return (owner.*Field).assigned(); };

template <auto Field>
constexpr auto set_callback =
    [](typename CallbackAccess<Field>::Self& owner,
       typename CallbackAccess<Field>::Function function) { owner.*Field = std::move(function); };

}  // namespace client
