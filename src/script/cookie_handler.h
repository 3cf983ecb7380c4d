// `CookieHandler`: the scripts' global table "Cookies", and its tables as files.
//
// The table takes numbers, texts, flags and tables of these; what else is assigned to a new key is
// refused with a line in the log. Each of its tables is saved and read by itself:
//
//     handler.WriteCookie("settings", "settings", "");     // into <writable>/cookies/settings.cfg
//     handler.ReadCookie("settings", "");                  // and back into Cookies.settings
//
// A file holds the Lua text that rebuilds the table, deflated and scrambled behind a
// `CookieHeader`. Whatever happens during a save, the old file or the new one is there afterwards.
// A file with wrong content is deleted when it's read; one that can't be read right now stays.
// Nothing is raised into Lua: failures are logged. Main thread only.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/data/bytes.h"
#include "engine/reset.h"

namespace client::CookieManagerSpace {

class CookieText;

struct CookieHeader {
    static constexpr std::int32_t WINCLIENT_COOKIE_FILE = 0x434F4F4B;  // "KOOC"
    static constexpr std::int32_t COOKIE_FILE_VERSION = 1;

    std::int32_t fourcc = WINCLIENT_COOKIE_FILE;
    std::int32_t version = COOKIE_FILE_VERSION;
    std::int32_t raw_file_size = 0;  // of the text, and of what follows
};

class CookieHandler {
public:
    // Scrambles the files; they are read with the seed that they were written with.
    static inline std::uint32_t CFGFILE_SEED = 0x5A17C0DE;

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

    const std::string& cookie_path() const { return m_cookie_path; }

private:
    bool save(const CookieText& text, std::string_view file_name, std::string_view folder) const;
    std::string place(std::string_view folder, const std::string& name) const;

    std::string m_cookie_path;
    static const engine::Reset reset_;
};

// The steps between a file and the table. `open_cookie` throws with what is wrong, `run_cookie`
// gives it, or nothing; `seal_cookie` gives nothing when the text doesn't shrink, which the format
// needs.
std::string open_cookie(Bytes file);
std::string run_cookie(std::string_view text, const std::string& name);
Bytes seal_cookie(std::string_view text);

}  // namespace client::CookieManagerSpace
