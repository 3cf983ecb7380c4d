// Texts of web addresses. Keeps no state; any thread.
#pragma once

#include <string>
#include <string_view>

#include "core/text/mask_address.h"

namespace client {

// The address as it may go out: everything stays as the caller wrote it, "//" and ".." too; only
// bytes that no request line can hold, such as blanks, quotes or a lone "%", are escaped.
std::string escape_illegal(std::string_view address);

// A name or value for a query or a form: all but letters, digits and "-._~" is escaped.
std::string percent_encode(std::string_view text);

// Whether the address is one of this very machine, which needs no network.
bool is_on_this_machine(std::string_view address);

}  // namespace client
