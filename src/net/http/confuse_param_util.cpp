#include "net/http/confuse_param_util.h"

#include <openssl/evp.h>

#include <algorithm>
#include <ctime>
#include <memory>

#include "core/data/json_helper.h"
#include "core/log/vlog.h"
#include "core/settings/client_info.h"
#include "core/text/text.h"
#include "net/http/http_address.h"

namespace client {

namespace {

constexpr std::string_view kScript = ".php";

// What stands behind the last "/" of the path; empty when there is no path.
std::string_view last_segment(std::string_view address) {
    const std::size_t scheme = address.find("://");
    const std::string_view place = scheme == address.npos ? address : address.substr(scheme + 3);
    const std::size_t slash = place.rfind('/');
    if (slash == place.npos) return scheme == address.npos ? place : std::string_view();
    return place.substr(slash + 1);
}

std::string quote(std::string_view text) {
    return Json(text).dump(-1, ' ', false, Json::error_handler_t::replace);
}

void append_member(std::string& json, std::string_view name, std::string_view value) {
    const bool is_json = value.find('{') != value.npos && Json::accept(value);
    json += quote(name) + ':' + (is_json ? std::string(value) : quote(value)) + ',';
}

const EVP_CIPHER* cipher_for(std::string_view key, std::string_view iv) {
    if (iv.size() != 16) return nullptr;
    switch (key.size()) {
        case 16:
            return EVP_aes_128_cbc();
        case 24:
            return EVP_aes_192_cbc();
        case 32:
            return EVP_aes_256_cbc();
        default:
            return nullptr;
    }
}

std::optional<Bytes> run_cipher(bool encrypt, std::span<const std::uint8_t> input,
                                std::string_view key, std::string_view iv) {
    const EVP_CIPHER* const cipher = cipher_for(key, iv);
    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(
        EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    Bytes output(input.size() + EVP_MAX_BLOCK_LENGTH);
    int length = 0, rest = 0;
    if (!cipher || !context ||
        !EVP_CipherInit_ex(context.get(), cipher, nullptr, as_bytes(key).data(),
                           as_bytes(iv).data(), encrypt) ||
        !EVP_CipherUpdate(context.get(), output.data(), &length, input.data(),
                          static_cast<int>(input.size())) ||
        !EVP_CipherFinal_ex(context.get(), output.data() + length, &rest)) {
        return {};
    }
    output.resize(length + rest);
    return output;
}

}  // namespace

const engine::Reset ConfuseParamUtil::reset_{myKey, myIV};

std::optional<Bytes> ConfuseParamUtil::EncryptLinkParametersPost(std::string_view link,
                                                                 const HttpParams& posted) {
    const std::size_t mark = link.find('?');
    const std::string module = GetTsModel(link.substr(0, mark));
    if (module.empty()) return {};

    std::string json = "{\"ts_module\":" + quote(module) + ',';
    std::string_view query = mark == link.npos ? std::string_view() : link.substr(mark + 1);
    while (!query.empty()) {
        const std::string_view piece = query.substr(0, query.find('&'));
        const std::size_t equals = piece.find('=');
        if (equals == piece.npos) return {};
        append_member(json, piece.substr(0, equals), piece.substr(equals + 1));
        if (piece.size() + 1 == query.size()) return {};  // ends with "&"
        query.remove_prefix(std::min(piece.size() + 1, query.size()));
    }
    for (const auto& [name, value] : posted) append_member(json, name, value);
    json += "\"request_time\":\"" + std::to_string(GetCurrentTimeStamp()) + "\"}";

    if (mark != link.npos) VLog::Log("Link parameters -->" + mask_address(link.substr(mark)));
    return AESEncrypt(json, myKey, myIV);
}

std::string ConfuseParamUtil::ReplaceLinkInterfaceName(std::string_view link) {
    const std::string_view segment = last_segment(link);
    const std::string module = GetTsModel(link);
    std::string out(link);
    const std::size_t found = segment.find(module);
    if (!module.empty() && found != segment.npos) {
        out.replace(link.size() - segment.size() + found, module.size(), ClientInfo::Egateway);
    }
    return out;
}

std::optional<std::string> ConfuseParamUtil::GetResultFromBinaryEncryptData(
    std::span<const std::uint8_t> answer) {
    const std::string_view text = as_text(answer);
    if (text.find("error") != text.npos) {
        VLog::LogError("ConfuseParamUtil decryption error:{0}", text);
        return valid_utf8(text);
    }
    return AESDecrypt(answer, myKey, myIV);
}

std::string ConfuseParamUtil::GetTsModel(std::string_view address) {
    std::string name(last_segment(address));
    for (std::size_t at; (at = name.find(kScript)) != name.npos;) name.erase(at, kScript.size());
    return name;
}

std::int32_t ConfuseParamUtil::GetCurrentTimeStamp() {
    return static_cast<std::int32_t>(std::time(nullptr));
}

std::optional<Bytes> ConfuseParamUtil::AESEncrypt(std::string_view text, std::string_view key,
                                                  std::string_view iv) {
    return run_cipher(true, as_bytes(text), key, iv);
}

std::optional<std::string> ConfuseParamUtil::AESDecrypt(std::span<const std::uint8_t> data,
                                                        std::string_view key, std::string_view iv) {
    const std::optional<Bytes> plain = run_cipher(false, data, key, iv);
    if (!plain) return {};
    return valid_utf8(as_text(*plain));
}

}  // namespace client
