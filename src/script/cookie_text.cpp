#include "script/cookie_text.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "core/log/vlog.h"
#include "core/text/format.h"

namespace client::CookieManagerSpace {
namespace {

constexpr std::size_t kDeepest = 200;  // tables in each other

std::string in_quotes(std::string_view text) {
    std::string out = "\"";
    for (const char c : text) {
        switch (c) {
            case '\\':
                out += "\\\\";
                break;
            case '"':
                out += "\\\"";
                break;
            case '\r':
                out += "\\r";
                break;
            case '\n':
                out += "\\n";
                break;
            default:
                out += c;
        }
    }
    return out += '"';
}

std::string text_of(double number) {
    if (std::isnan(number)) return "(0/0)";
    if (std::isinf(number)) return number > 0 ? "1e999" : "-1e999";
    return format("{0}", number);
}

// The basic value there as Lua writes it; none for any other.
std::optional<std::string> literal(lua_State* L, int index) {
    switch (lua_type(L, index)) {
        case LUA_TNUMBER:
            return text_of(lua_tonumber(L, index));
        case LUA_TBOOLEAN:
            return lua_toboolean(L, index) ? "true" : "false";
        case LUA_TSTRING: {
            std::size_t length;
            const char* text = lua_tolstring(L, index, &length);
            return in_quotes({text, length});
        }
        default:
            return std::nullopt;
    }
}

}  // namespace

void CookieText::open() { text_ += path_ + " = " + path_ + " or {}\n"; }

void CookieText::enter(lua_State* L, int key) {
    path_ += "[" + literal(L, key).value() + "]";
    open();
}

bool CookieText::add_table(lua_State* L) {
    const void* table = lua_topointer(L, -1);
    if (std::find(tables_.begin(), tables_.end(), table) != tables_.end()) {
        VLog::LogError("Table {0} contains itself and cannot be saved", path_);
        return false;
    }
    if (tables_.size() == kDeepest || !lua_checkstack(L, 8)) {
        VLog::LogError("Table {0} is nested too deeply to be saved", path_);
        return false;
    }
    tables_.push_back(table);
    const int index = lua_gettop(L);
    lua_pushnil(L);
    while (lua_next(L, index)) {
        if (!add_entry(L)) return false;
        lua_pop(L, 1);
    }
    tables_.pop_back();
    return true;
}

bool CookieText::add_entry(lua_State* L) {
    const std::optional<std::string> key = literal(L, -2);
    if (!key) {
        VLog::LuaLog(kError, " push cookie filed;  Need Basic Type Here!");
        return false;
    }
    const std::size_t outer = path_.size();
    path_ += "[" + *key + "]";
    bool added = true;
    if (const auto value = literal(L, -1)) {
        text_ += path_ + " = " + *value + "\n";
    } else if (lua_istable(L, -1)) {
        open();
        added = add_table(L);
    } else {
        VLog::Log("This Type Cannot Write to Cookies!Need[Table, Number, String]!");
    }
    path_.resize(outer);
    return added;
}

}  // namespace client::CookieManagerSpace
