#include "core/text/mask_address.h"

#include <algorithm>

namespace client {

std::string mask_address(std::string_view address) {
    constexpr std::string_view kHidden = "***";
    const std::size_t query = std::min(address.find_first_of("?#"), address.size());
    std::string out(address.substr(0, query));
    if (const std::size_t host = out.find("://"); host != out.npos) {
        const std::size_t end = std::min(out.find('/', host + 3), out.size());
        const std::size_t login = out.rfind('@', end);
        if (login != out.npos && login > host) out.replace(host + 3, login - host - 3, kHidden);
    }

    std::string_view rest = address.substr(query);
    while (!rest.empty()) {
        const std::size_t end = std::min(rest.find('&', 1), rest.size());
        const std::size_t equals = rest.find('=');
        if (equals < end) {
            out += rest.substr(0, equals + 1);
        } else {
            out += rest.front();
        }
        out += kHidden;
        rest.remove_prefix(end);
    }
    return out;
}

}  // namespace client
