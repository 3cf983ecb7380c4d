// `RequestData`: the members of a request that is a JSON object of texts, as `compact_json` writes
// it. Asking for one that is missing, or isn't of that kind, throws.
#pragma once

#include <cstdint>
#include <map>
#include <string>

namespace client {

class RequestData {
public:
    explicit RequestData(const std::string& json);

    const std::string& text(const std::string& name) const;
    std::int32_t number(const std::string& name) const;

private:
    std::map<std::string, std::string> members_;
};

}  // namespace client
