#include "net/http/http_params.h"

#include <algorithm>

#include "core/log/vlog.h"
#include "net/http/http_address.h"

namespace client {

void HttpParams::set(std::string_view name, std::string_view value) {
    if (name.empty()) {
        VLog::Log("a request's parameter has no name");
        return;
    }
    const auto found = std::ranges::find(
        values_, name, [](const auto& pair) { return std::string_view(pair.first); });
    if (found != values_.end()) {
        found->second = value;
    } else {
        values_.emplace_back(name, value);
    }
}

std::string HttpParams::append_to(std::string_view url, bool escaped) const {
    std::string out(url);
    char mark = '?';
    for (const auto& [name, value] : values_) {
        out += std::exchange(mark, '&');
        out += escaped ? percent_encode(name) : name;
        out += '=';
        out += escaped ? percent_encode(value) : value;
    }
    return out;
}

HttpForm HttpParams::to_form() const {
    HttpForm form;
    for (const auto& [name, value] : values_) form.add_field(name, value);
    return form;
}

}  // namespace client
