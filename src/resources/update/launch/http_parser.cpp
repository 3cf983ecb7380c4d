#include "resources/update/launch/http_parser.h"

#include <stdexcept>
#include <string>

#include "core/text/text.h"

namespace client {
namespace {

std::size_t find_mark(std::string_view data, std::string_view mark, std::size_t from) {
    const std::size_t found = data.find(mark, from);
    if (found == data.npos) throw std::runtime_error("no \"" + std::string(mark) + "\"");
    return found;
}

std::string_view between(std::string_view data, std::string_view start, std::string_view end) {
    const std::size_t from = find_mark(data, start, 0) + start.size();
    return data.substr(from, find_mark(data, end, from) - from);
}

}  // namespace

std::string_view HTTPParser::ParseVarneloJson(std::string_view data) {
    return between(data, "varnelo_json_start:", "varnelo_json_end");
}

std::string_view HTTPParser::ParseVarneloLua(std::string_view data) {
    return between(data, "varnelo_lua_start:", "varnelo_lua_end");
}

void HTTPParser::ParseToJson(std::string_view response, const HTTPParserCallback& callback) {
    const std::size_t state_end = response.find('&');
    if (state_end == response.npos) return callback(utf16_first(response, 7), {});
    const std::size_t key_end = response.find('=', state_end);
    callback(response.substr(0, state_end),
             key_end == response.npos ? std::string_view() : response.substr(key_end + 1));
}

}  // namespace client
