// `CookieHandler`: the scripts' global table "Cookies", and its tables as files.
//
// The table takes numbers, texts, flags and tables of these; what else is assigned to a new key is
// refused with a line in the log. Each of its tables is saved and read by itself:
//
//     handler.WriteCookie("settings", "settings", "");     // into <writable>/cookies/settings.cfg
//     handler.ReadCookie("settings", "");                  // and back into Cookies.settings
//
// A file (`cookie_format.h`) holds the Lua text that rebuilds the table. It is written beside the
// game (`cookie_files.h`), and read without running it (`cookie_reader.h`). A file with wrong
// content is deleted when it's read; one that can't be read right now stays. Nothing is raised into
// Lua: failures are logged. Main thread only.
#pragma once

#include <string>
#include <string_view>

#include "script/cookie_files.h"

namespace client::CookieManagerSpace {

class CookieText;

class CookieHandler {
public:
    CookieHandler();  // makes "Cookies" anew

    // The table's file into `Cookies`, under its name in lower case. An empty folder is the
    // default.
    bool ReadCookie(std::string_view name, std::string_view folder);
    // The table at a path such as "settings.sound" into a file; an empty path is "common". A table
    // whose own name holds dots is found by that.
    bool WriteCookie(std::string_view file_name, std::string_view table_path,
                     std::string_view folder);
    void WriteAllCookie(std::string_view folder);
    // An empty table under that name.
    void AddEmpty(std::string_view name);
    void finish_saving() { files_.finish(); }  // waits until the files are written

    const std::string& cookie_path() const { return m_cookie_path; }

private:
    void save(const CookieText& text, std::string_view file_name, std::string_view folder);
    std::string place(std::string_view folder, const std::string& name) const;

    std::string m_cookie_path;
    CookieFiles files_;
};

}  // namespace client::CookieManagerSpace
