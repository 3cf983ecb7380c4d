// Reads and writes a described property or stored field whose name is only known at run time.
//
//     const std::optional<Value> width = read_member(*widget, "width");
//     write_member(*label, "fontSize", *width);
//
// A property goes before a field of its name, a class's own before its bases'. Properties are
// reached through what their description made for scripts, so that no class carries a second set of
// accessors: they convert as they do for scripts, and need the Lua state to be there.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/object/value.h"

namespace engine {

// None when there is no such member, or no `Value` holds its type.
std::optional<Value> read_member(Object& object, std::string_view name);

// False when there is no such member, it can only be read, or the value doesn't fit.
bool write_member(Object& object, std::string_view name, const Value& value);

// For messages: "void", "bool", "number", "text", "Vector2", or an object's class.
std::string kind_of(const Value& value);

bool same_value(const Value& a, const Value& b);

}  // namespace engine
