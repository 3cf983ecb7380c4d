// `TableValue`: one entry of a script's table, converted the way configuration is read: a text that
// holds a number counts as that number, true and false as 1 and 0, a missing entry as 0 or "".
//
//     if (TableValue(common, "skip_update").integer() == 1) ...
//
// Numbers become whole ones by rounding, halves to the even neighbour. A value that doesn't convert
// throws `ScriptError`.
#pragma once

#include <string>
#include <string_view>
#include <variant>

#include "engine/lua/values.h"

namespace client {

class TableValue {
public:
    TableValue(const engine::LuaTable& table, std::string_view key);
    TableValue(const engine::LuaTable& table, int index);

    explicit operator bool() const { return value_.index() != 0; }

    int integer() const;
    double number() const;
    std::string text() const;         // of whatever is there
    std::string only_a_text() const;  // throws for anything else that is there

private:
    void read(lua_State* L);

    struct Other {
        std::string type;
    };
    std::variant<std::monostate, bool, double, std::string, Other> value_;
};

}  // namespace client
