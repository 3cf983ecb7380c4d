// The named values that a script gives a request, in the order in which each name first came.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "net/http/http_form.h"

namespace client {

class HttpParams {
public:
    // Replaces an existing value in its place. A name that is missing is logged and changes
    // nothing.
    void set(std::string_view name, std::string_view value);

    // The address with the parameters as its query: "url?a=1&b=2". They go in as they are, since
    // scripts escape what they need to, or escaped here.
    std::string append_to(std::string_view url, bool escaped = false) const;

    HttpForm to_form() const;

    auto begin() const { return values_.begin(); }
    auto end() const { return values_.end(); }

private:
    std::vector<std::pair<std::string, std::string>> values_;
};

}  // namespace client
