/*
 * Escapes web addresses and their parts byte by byte, and tells local hosts from others.
 * `escape_illegal` leaves the separators of an address alone, while `percent_encode` escapes them
 * too, so it suits a single name or value but not a whole address.
 */
#include "net/http/http_address.h"

namespace client {

namespace {

bool is_letter_or_digit(unsigned char c) {
    return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
}

bool is_hex(unsigned char c) {
    return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'F') || (c >= 'a' && c <= 'f');
}

// 0xE4 becomes "%E4": the upper four bits give 14, the lower four 4.
void append_escaped(std::string& out, unsigned char c) {
    constexpr char kDigits[] = "0123456789ABCDEF";
    out += {'%', kDigits[c >> 4], kDigits[c & 15]};
}

}  // namespace

std::string escape_illegal(std::string_view address) {
    constexpr std::string_view kIllegal = " \"<>\\^`{|}";
    std::string out;
    out.reserve(address.size() + 16);
    for (std::size_t i = 0; i < address.size(); ++i) {
        const unsigned char c = address[i];
        // "%20" stays, but the "%" that ends "100%" becomes "%25". As that is kept in turn,
        // escaping an address twice changes nothing more.
        const bool escape_begins =
            i + 2 < address.size() && is_hex(address[i + 1]) && is_hex(address[i + 2]);
        if (c < 0x20 || c >= 0x7f || kIllegal.find(c) != kIllegal.npos ||
            (c == '%' && !escape_begins)) {
            append_escaped(out, c);
        } else {
            out += static_cast<char>(c);
        }
    }
    return out;
}

std::string percent_encode(std::string_view text) {
    std::string out;
    out.reserve(text.size() + 16);
    for (const unsigned char c : text) {
        if (is_letter_or_digit(c) || c == '-' || c == '.' || c == '_' || c == '~') {
            out += static_cast<char>(c);
        } else {
            append_escaped(out, c);
        }
    }
    return out;
}

bool is_on_this_machine(std::string_view address) {
    if (const auto scheme = address.find("://"); scheme != address.npos) {
        address.remove_prefix(scheme + 3);
    }
    if (address.starts_with("[::1]")) return true;
    const std::string_view host = address.substr(0, address.find_first_of(":/?#"));
    return host == "localhost" || host.starts_with("127.");
}

}  // namespace client
