// `Member`: one thing that scripts see of a described class, as plain functions for Lua.
#pragma once

#include <string_view>

struct lua_State;

namespace engine::lua {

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
    Function call = nullptr;  // the function, or the property's getter
    Function set = nullptr;   // null for a property that can only be read

    // For overloads: how many arguments it takes, without self, and whether the values from
    // `first` on fit them.
    int arguments = 0;
    bool (*fits)(lua_State*, int first) = nullptr;
};

}  // namespace engine::lua
