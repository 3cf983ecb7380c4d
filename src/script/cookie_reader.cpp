/*
 * Parses saved text line by line and applies each line to the global table at once, with raw
 * access, so no metamethod runs. `read_cookie_text` loops over `read_line`, which takes a path,
 * then either the same path again with ` or {}` or a literal value. Text is consumed from the
 * front of `rest_`, and a mismatch throws; the lines before it have then already taken effect.
 */
#include "script/cookie_reader.h"

#include <cmath>
#include <limits>
#include <stdexcept>
#include <string>

#include "engine/number_text.h"
#include "script/cookie_text.h"

namespace client::CookieManagerSpace {
namespace {

class Reader {
public:
    // The three positions are fixed from the stack's height on entry: with 2 values there, they
    // are 3, 4 and 5.
    Reader(lua_State* L, std::string_view text)
        : L_(L), rest_(text), cookies_(lua_gettop(L) + 1), table_(cookies_ + 1), key_(table_ + 1) {
        lua_pushstring(L, COOKIE_VAR);
        lua_rawget(L, LUA_GLOBALSINDEX);
        if (!lua_istable(L, cookies_)) refuse();
    }

    bool read_line() {
        if (rest_.empty()) return false;
        // Drops what the last line left, since the next pushes must land exactly at `table_` and
        // `key_`.
        lua_settop(L_, cookies_);
        const std::string_view line = rest_;
        const bool is_entry = read_path();
        const std::string_view path = line.substr(0, line.size() - rest_.size());
        expect(" = ");
        // The path's own text tells the two kinds of line apart: after `Cookies["t"] = ` comes
        // either `Cookies["t"]` once more or a literal, and no literal starts with that name.
        if (take(path)) {
            expect(" or {}");
            if (is_entry) make_table();
        } else {
            if (!is_entry) refuse();
            push_literal();
            lua_rawset(L_, table_);
        }
        expect("\n");
        return true;
    }

private:
    [[noreturn]] static void refuse() { throw std::runtime_error("not a saved table"); }

    bool take(std::string_view wanted) {
        if (!rest_.starts_with(wanted)) return false;
        rest_.remove_prefix(wanted.size());
        return true;
    }
    void expect(std::string_view wanted) {
        if (!take(wanted)) refuse();
    }

    // Pushes the table that the entry is in, and its key. False for "Cookies" itself.
    bool read_path() {
        expect(COOKIE_VAR);
        if (!take("[")) return false;
        lua_pushvalue(L_, cookies_);
        push_key();
        // For `["a"]["b"]`, `a` is looked up and its table replaces the parent at `table_`, which
        // frees `key_` for `b`. A parent that isn't a table yet is refused.
        while (take("[")) {
            lua_rawget(L_, table_);
            if (!lua_istable(L_, -1)) refuse();
            lua_replace(L_, table_);
            push_key();
        }
        return true;
    }

    void push_key() {
        push_literal();
        // Lua raises an error when `lua_rawset` gets a NaN as key, so it's refused here first.
        if (lua_type(L_, key_) == LUA_TNUMBER && std::isnan(lua_tonumber(L_, key_))) refuse();
        expect("]");
    }

    void make_table() {
        lua_pushvalue(L_, key_);
        lua_rawget(L_, table_);
        // As with Lua's `or`, a value that counts as true stays, so reading merges into a table
        // that is there.
        if (lua_toboolean(L_, -1)) return;
        lua_pop(L_, 1);
        lua_newtable(L_);
        if (lua_getmetatable(L_, cookies_)) lua_setmetatable(L_, -2);
        lua_rawset(L_, table_);
    }

    void push_literal() {
        if (take("\"")) {
            push_text();
        } else if (take("true")) {
            lua_pushboolean(L_, true);
        } else if (take("false")) {
            lua_pushboolean(L_, false);
        } else {
            push_number();
        }
    }

    void push_text() {
        std::string text;
        while (!take("\"")) {
            if (rest_.empty() || rest_.front() == '\n') refuse();
            if (take("\\")) {
                // Position 3, the `n`, becomes the line break at position 3 of the second list. An
                // empty rest would match at 0, hence its own test.
                const std::size_t which = std::string_view("\\\"rn").find(rest_.substr(0, 1));
                if (rest_.empty() || which == std::string_view::npos) refuse();
                text += "\\\"\r\n"[which];
            } else {
                text += rest_.front();
            }
            rest_.remove_prefix(1);
        }
        lua_pushlstring(L_, text.data(), text.size());
    }

    void push_number() {
        constexpr double kInfinity = std::numeric_limits<double>::infinity();
        if (take("(0/0)")) return lua_pushnumber(L_, std::numeric_limits<double>::quiet_NaN());
        if (take("1e999")) return lua_pushnumber(L_, kInfinity);
        if (take("-1e999")) return lua_pushnumber(L_, -kInfinity);
        const std::size_t length =
            std::min(rest_.find_first_not_of("0123456789.+-eE"), rest_.size());
        const auto number = engine::parse_number<double>(rest_.substr(0, length));
        if (!number) refuse();
        rest_.remove_prefix(length);
        lua_pushnumber(L_, *number);
    }

    lua_State* const L_;
    std::string_view rest_;
    const int cookies_, table_, key_;  // where they are on the stack
};

}  // namespace

void read_cookie_text(lua_State* L, std::string_view text) {
    Reader reader(L, text);
    while (reader.read_line()) continue;
}

}  // namespace client::CookieManagerSpace
