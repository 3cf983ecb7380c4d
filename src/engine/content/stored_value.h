// Lets a `Value` be a stored field. In content it is null, a flag, a number, a text, a list of two
// to four numbers (a vector or a colour), or an object:
//
//     {"object": "door"}, {"object": "door", "component": 2}      as in `object_tree.h`
//     {"class": "Light", "object": {"object": "lamp"}}            of that class
#pragma once

#include "engine/object/field_type.h"
#include "engine/object/value.h"

namespace engine {

void write_value(Json& out, const Value& value, const References& refs);
void read_value(const Json& in, Value& value, const References& refs);
void each_ref(Value& value, const RefVisitor& visitor);

}  // namespace engine
