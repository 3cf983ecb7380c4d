// Any text as the launch configuration service's answer. What can be read of it can be written down
// and read again.

#include <cstdlib>

#include "resources/update/launch/http_parser.h"
#include "resources/update/launch/mobile_json_table.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    using namespace client;
    const std::string_view text = as_text({data, size});
    HTTPParser::ParseToJson(text, [](std::string_view, std::string_view) {});
    try {
        HTTPParser::ParseVarneloLua(text);
        const MobileJsonTable table = read_mobile_json(HTTPParser::ParseVarneloJson(text));
        const std::string list = JsonHelper::ToJson(table.diff_file_list);
        const auto again = JsonHelper::ToObject<DiffFileList>(list);
        if (JsonHelper::ToJson(again) != list) std::abort();
    } catch (const std::exception&) {
    }
    return 0;
}
