// A saved table's file: a header, and the text that rebuilds the table, deflated and scrambled.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/data/bytes.h"

namespace client::CookieManagerSpace {

// Scrambles the files; they are read with the seed that they were written with.
inline std::uint32_t CFGFILE_SEED = 0x5A17C0DE;

struct CookieHeader {
    static constexpr std::int32_t WINCLIENT_COOKIE_FILE = 0x434F4F4B;  // "KOOC"
    static constexpr std::int32_t COOKIE_FILE_VERSION = 1;

    std::int32_t fourcc = WINCLIENT_COOKIE_FILE;
    std::int32_t version = COOKIE_FILE_VERSION;
    std::int32_t raw_file_size = 0;  // of the text, and of what follows
};

// Empty when the text doesn't shrink, which the format needs. Any thread.
Bytes seal_cookie(std::string_view text);

// The text. Throws `std::runtime_error` with what is wrong.
std::string open_cookie(Bytes file);

}  // namespace client::CookieManagerSpace
