#include "core/data/json_helper.h"

#include <iterator>

#include "core/data/data_encrypt.h"
#include "core/files/files.h"
#include "engine/json_text.h"

namespace client {

std::string JsonHelper::ToJson(const Json& tree) {
    return tree.dump(4, ' ', false, Json::error_handler_t::replace);
}

Json JsonHelper::parse(std::string_view json) {
    if (TextEncrypt::Enabled && DataEncrypt::IsBufferEncrypt(as_bytes(json))) {
        Bytes buffer(json.begin(), json.end());
        DataEncrypt::LoadEncryptBuffer(buffer);
        return engine::parse_json<Json>(buffer);
    }
    return engine::parse_json<Json>(json);
}

Json JsonHelper::parse(std::istream& reader) {
    return engine::parse_json<Json>(std::string(std::istreambuf_iterator(reader), {}));
}

Json JsonHelper::parse_file(const std::string& path) {
    return engine::parse_json<Json>(read_file(path));
}

}  // namespace client
