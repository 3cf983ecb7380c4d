/*
 * Copies one entry of a Lua table into a C++ variant and converts it on request. Only the
 * constructors touch Lua: they push the table, fetch the entry, let `read` copy it from the top
 * and restore the stack's height. The conversions work on the copy alone, where `integer` builds
 * on `number`, and `text` on `only_a_text`.
 */
#include "script/table_value.h"

#include <cmath>
#include <limits>

#include "core/text/format.h"
#include "core/text/text.h"
#include "engine/number_text.h"
#include "script/lua_script_mgr.h"

namespace client {
namespace {

template <typename Number>
Number parse(std::string_view text) {
    const auto number = engine::parse_number<Number>(trimmed(text));
    if (!number) throw ScriptError("\"" + std::string(text) + "\" is not a number");
    return *number;
}

}  // namespace

TableValue::TableValue(const engine::LuaTable& table, std::string_view key) {
    lua_State* L = Singleton<LuaScriptMgr>::Instance().GetL();
    const int top = lua_gettop(L);
    table.push(L);
    // If the handle doesn't give a table, the entry counts as missing, not as an error.
    if (lua_istable(L, -1)) {
        engine::lua::get_field(L, -1, key);
        read(L);
    }
    lua_settop(L, top);
}

TableValue::TableValue(const engine::LuaTable& table, int index) {
    lua_State* L = Singleton<LuaScriptMgr>::Instance().GetL();
    const int top = lua_gettop(L);
    table.push(L);
    if (lua_istable(L, -1)) {
        // A raw read, which passes by `__index`; the index is Lua's own, so lists start at 1.
        lua_rawgeti(L, -1, index);
        read(L);
    }
    lua_settop(L, top);
}

void TableValue::read(lua_State* L) {
    // Goes by the actual type, so the text "12" is kept as text and parsed only when a number is
    // asked for.
    switch (lua_type(L, -1)) {
        case LUA_TNIL:
            break;
        case LUA_TBOOLEAN:
            value_ = lua_toboolean(L, -1) != 0;
            break;
        case LUA_TNUMBER:
            value_ = lua_tonumber(L, -1);
            break;
        case LUA_TSTRING: {
            std::size_t length = 0;
            const char* text = lua_tolstring(L, -1, &length);
            // Taken with its length, so zero bytes inside the text survive.
            value_ = std::string(text, length);
            break;
        }
        default:
            value_ = Other{luaL_typename(L, -1)};
    }
}

int TableValue::integer() const {
    // Text is parsed as a whole number directly; the rounding below is for numbers and flags.
    if (const auto* text = std::get_if<std::string>(&value_)) return parse<int>(*text);
    const double rounded = std::nearbyint(number());
    // Written as a negation so that NaN, which fails every comparison, is refused too. It must
    // come before the cast, which is undefined for values outside the range.
    if (!(rounded >= std::numeric_limits<int>::min() &&
          rounded <= std::numeric_limits<int>::max())) {
        throw ScriptError("the number is too large");
    }
    return static_cast<int>(rounded);
}

double TableValue::number() const {
    if (const auto* other = std::get_if<Other>(&value_)) {
        throw ScriptError("a " + other->type + " is not a number");
    }
    if (const auto* flag = std::get_if<bool>(&value_)) return *flag;
    if (const auto* number = std::get_if<double>(&value_)) return *number;
    if (const auto* text = std::get_if<std::string>(&value_)) return parse<double>(*text);
    return 0;
}

std::string TableValue::text() const {
    if (const auto* flag = std::get_if<bool>(&value_)) return format("{0}", *flag);
    if (const auto* number = std::get_if<double>(&value_)) return format("{0}", *number);
    if (const auto* other = std::get_if<Other>(&value_)) return other->type;
    // Only a text or a missing entry gets this far, so this call doesn't throw.
    return only_a_text();
}

std::string TableValue::only_a_text() const {
    if (!*this) return {};
    if (const auto* text = std::get_if<std::string>(&value_)) return *text;
    throw ScriptError("expected a text");
}

}  // namespace client
