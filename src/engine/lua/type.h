// `Type`: what kind of value a bound member takes or gives, as scripts see it. The scripts'
// reference is written from these, and tests make up arguments by them; calls don't look at them.
//
// They are constants that `type_of.h` derives from the C++ types, one for each different type.
#pragma once

#include <cstdint>
#include <span>

namespace engine {
class ClassInfo;
}

namespace engine::lua {

struct Type {
    enum Kind : std::uint8_t {
        kAny,
        kBoolean,
        kInteger,  // also an enumeration's value
        kNumber,
        kString,
        kTable,     // any table
        kClass,     // a class's table, or its name
        kObject,    // an object or record of the class `info`; any engine object when that is null
        kValue,     // a table of fields: `name` is "Vector3", say
        kSpecial,   // has a conversion of its own: `name` is "string|integer", say
        kOptional,  // nil, or its part
        kList,      // of its part
        kMap,       // from its first part to its second
        kFunction,  // its parts are the parameters, without self, and then the results
        kAnyFunction,  // also a bound function that reads the stack itself
    };

    Kind kind = kAny;
    std::uint8_t parameter_count = 0;
    std::span<const Type* const> parts = {};
    const char* name = nullptr;
    const ClassInfo& (*info)() = nullptr;

    std::span<const Type* const> parameters() const { return parts.first(parameter_count); }
    std::span<const Type* const> results() const { return parts.subspan(parameter_count); }
};

}  // namespace engine::lua
