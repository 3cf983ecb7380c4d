/*
 * Walks a Lua table depth first and writes a line for each value that it can save, with the full
 * path from the global table. `enter` moves `path_` down for good, whereas `add_entry` lengthens
 * it for one entry and cuts it back. `add_table` and `add_entry` call each other for inner tables;
 * a false from either ends the whole walk and leaves the text incomplete.
 */
#include "script/cookie_text.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "core/log/vlog.h"
#include "core/text/format.h"

namespace client::CookieManagerSpace {
namespace {

constexpr std::size_t kDeepest = 200;  // tables in each other

// These add to a text: a save writes many thousand values within a frame.

void add_quoted(std::string& to, std::string_view text) {
    to += '"';
    for (const char c : text) {
        switch (c) {
            case '\\':
                to += "\\\\";
                break;
            case '"':
                to += "\\\"";
                break;
            case '\r':
                to += "\\r";
                break;
            case '\n':
                to += "\\n";
                break;
            default:
                to += c;
        }
    }
    to += '"';
}

void add_number(std::string& to, double number) {
    if (std::isnan(number)) {
        to += "(0/0)";
    } else if (std::isinf(number)) {
        to += number > 0 ? "1e999" : "-1e999";
    } else if (std::abs(number) < 1e9 && number == std::trunc(number)) {
        to += std::to_string(static_cast<int>(number));  // most are
    } else {
        to += format("{0}", number);
    }
}

// The basic value there as Lua writes it. False for any other, which adds nothing.
bool add_literal(std::string& to, lua_State* L, int index) {
    switch (lua_type(L, index)) {
        case LUA_TNUMBER:
            add_number(to, lua_tonumber(L, index));
            return true;
        case LUA_TBOOLEAN:
            to += lua_toboolean(L, index) ? "true" : "false";
            return true;
        // Only real strings get here: `lua_tolstring` would turn a number key into a string in
        // place, which confuses `lua_next`.
        case LUA_TSTRING: {
            std::size_t length;
            const char* text = lua_tolstring(L, index, &length);
            add_quoted(to, {text, length});
            return true;
        }
        default:
            return false;
    }
}

}  // namespace

// `or {}` keeps a table that is there already. Written before the entries, the line gives them a
// parent when they are read.
void CookieText::open() { text_.append(path_).append(" = ").append(path_).append(" or {}\n"); }

void CookieText::enter(lua_State* L, int key) {
    path_ += '[';
    add_literal(path_, L, key);
    path_ += ']';
    open();
}

bool CookieText::add_table(lua_State* L) {
    const void* table = lua_topointer(L, -1);
    // Only the tables around this one are compared, so one table under two keys is written twice,
    // while a loop is refused.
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
    const std::size_t outer = path_.size(), line = text_.size();
    path_ += '[';
    // A key of another type fails the whole save, while a value of another type is only left out.
    if (!add_literal(path_, L, -2)) {
        VLog::LuaLog(kError, " push cookie filed;  Need Basic Type Here!");
        return false;
    }
    path_ += ']';
    bool added = true;
    text_.append(path_).append(" = ");
    if (add_literal(text_, L, -1)) {
        text_ += '\n';
    } else {
        // Takes back the `path = ` begun above, as a table needs the longer line from `open` and
        // other types get none.
        text_.resize(line);
        if (lua_istable(L, -1)) {
            open();
            added = add_table(L);
        } else {
            VLog::Log("This Type Cannot Write to Cookies!Need[Table, Number, String]!");
        }
    }
    path_.resize(outer);
    return added;
}

}  // namespace client::CookieManagerSpace
