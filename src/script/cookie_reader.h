// Reads a saved table's text back into the scripts' global "Cookies".
//
// The text is Lua, as `CookieText` writes it, but it's never run: files lie where others can change
// them. So nothing else is taken than these lines, with texts, numbers, true and false for keys and
// values:
//
//     Cookies["t"] = Cookies["t"] or {}
//     Cookies["t"]["volume"] = 0.5
#pragma once

#include <lua.hpp>
#include <string_view>

namespace client::CookieManagerSpace {

// Throws `std::runtime_error` at the first line that is none of these. Gives each table that it
// makes the metatable of "Cookies", and leaves the stack as it may be.
void read_cookie_text(lua_State* L, std::string_view text);

}  // namespace client::CookieManagerSpace
