// Describes a public field that is both kept in content and seen by scripts:
//
//     setting<&UIToggle::group>(c, "group");
#pragma once

#include <string_view>

#include "engine/object/describe.h"

namespace client {

template <auto Field, typename T>
void setting(engine::Describe<T>& c, std::string_view name) {
    c.template stored<Field>(name).template property<Field>(name);
}

}  // namespace client
