#include "core/data/json_helper.h"

#include "core/data/data_encrypt.h"
#include "core/files/files.h"

namespace client {

std::string JsonHelper::ToJson(const Json& tree) {
    return tree.dump(4, ' ', false, Json::error_handler_t::replace);
}

Json JsonHelper::parse(std::string_view json) {
    if (TextEncrypt::Enabled && DataEncrypt::IsBufferEncrypt(as_bytes(json))) {
        Bytes buffer(json.begin(), json.end());
        DataEncrypt::LoadEncryptBuffer(buffer);
        return Json::parse(buffer);
    }
    return Json::parse(json);
}

Json JsonHelper::parse_file(const std::string& path) { return Json::parse(read_file(path)); }

}  // namespace client
