// `HTTPParser`: the parts of the studio's answers.
//
// The launch configuration service sends JSON and a script in one text, each between marks of its
// own; what lies outside of them counts for nothing. A missing mark throws `std::runtime_error`.
#pragma once

#include <functional>
#include <string_view>

namespace client {

using HTTPParserCallback =
    std::function<void(std::string_view state_str, std::string_view json_str)>;

class HTTPParser {
public:
    static std::string_view ParseVarneloJson(std::string_view data);
    static std::string_view ParseVarneloLua(std::string_view data);

    // An answer of the form "state&key=data". Without a "&" its first seven characters are the
    // state.
    static void ParseToJson(std::string_view response, const HTTPParserCallback& callback);
};

}  // namespace client
