// What scripts see of a described class, as plain functions and values for Lua.
#pragma once

#include <cstdint>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

struct lua_State;

namespace engine {
class ClassInfo;
}

namespace engine::lua {

struct Type;
struct ValueNames;

struct Member {
    using Function = int (*)(lua_State*);
    enum Kind {
        kFunction,        // object:Name(...); several of one name are overloads
        kStaticFunction,  // Class.Name(...); overloads likewise
        kProperty,        // object.name
        kStaticProperty,  // Class.name
    };

    std::string_view name;
    Kind kind;
    const Type* type = nullptr;  // of the function, or of the property's value
    Function call = nullptr;     // the function, or the property's getter
    Function set = nullptr;      // null for a property that can only be read

    // For overloads: how many arguments it takes at least and at most, without self, and whether
    // the `given` values from `first` on fit them.
    int required = 0;
    int arguments = 0;
    bool (*fits)(lua_State*, int first, int given) = nullptr;

    // Of a property whose value is a few numbers, such as a vector. Its functions then give and
    // take these one by one (see `thunk.h`), and the table is made and read in Lua, which does that
    // several times as fast as its C interface.
    const ValueNames* spread = nullptr;
    // The setter of such a property once more, as a C function of the userdata and the numbers. It
    // is false, and has done nothing, where the object doesn't fit. See `Describe::quick_property`.
    void (*quick_set)() = nullptr;

    std::string_view parameters = {};  // a function's, by name: see `parameter_names.h`

    const ClassInfo* owner = nullptr;  // the class that describes it
};

// Class.NAME
struct Constant {
    std::string_view name;
    std::variant<double, bool, std::string_view> value;
};

// Class.Name.Value; the values are numbers.
struct Enumeration {
    std::string_view name;
    const Type* type;  // `type_of` the C++ enumeration, which no other has
    std::vector<std::pair<std::string_view, std::int64_t>> values;
};

}  // namespace engine::lua
