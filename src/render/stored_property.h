// For descriptions: a field that content stores and scripts see, under the same name.
#pragma once

#include "engine/object/describe.h"

namespace client {

template <auto Field, typename T>
void stored_property(engine::Describe<T>& c, std::string_view name) {
    c.template stored<Field>(name).template property<Field>(name);
}

}  // namespace client
