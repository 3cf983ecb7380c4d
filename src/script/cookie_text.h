// `CookieText`: the Lua text that rebuilds a saved table.
//
//     CookieText text;             // Cookies = Cookies or {}
//     text.enter(L, key);          // Cookies["settings"] = Cookies["settings"] or {}
//     text.add_table(L);           // Cookies["settings"]["volume"] = 0.5
//
// Every value reads back equal, infinities and long whole numbers too (`cookie_reader.h`).
#pragma once

#include <lua.hpp>
#include <string>
#include <string_view>
#include <vector>

namespace client::CookieManagerSpace {

constexpr const char* COOKIE_VAR = "Cookies";

class CookieText {
public:
    CookieText() { open(); }

    // What follows belongs into the table whose key is there: a text or a number.
    void enter(lua_State* L, int key);
    // The entries of the table on top of the stack. False, with the reason in the log, when it
    // can't be saved.
    bool add_table(lua_State* L);

    const std::string& text() const { return text_; }

private:
    void open();
    bool add_entry(lua_State* L);

    std::string path_ = COOKIE_VAR;  // of the table that is being written
    std::string text_;
    std::vector<const void*> tables_;  // from the outermost to this one
};

}  // namespace client::CookieManagerSpace
