// `ConfuseParamUtil`: requests to the studio's interfaces in enciphered form.
//
// Instead of a readable query, such a request posts a JSON object with the interface's name, every
// parameter and the time, enciphered with AES, to the gateway; the answer comes back the same way,
// or in plain text when it reports an error.
//
//     EncryptedForm form{ConfuseParamUtil::EncryptLinkParametersPost(url)};
//     const std::string gateway =
//         ConfuseParamUtil::ReplaceLinkInterfaceName(url.substr(0, url.find('?')));
//
// Key and vector are settings that must match the server's. While either is missing nothing can be
// enciphered, so that no such request ever goes out in the clear. They belong to the main thread,
// like everything that reads them.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "core/data/bytes.h"
#include "engine/reset.h"
#include "net/http/http_params.h"

namespace client {

class ConfuseParamUtil {
public:
    static inline std::string myKey;  // 32 characters
    static inline std::string myIV;   // 16 characters

    // The body for an address with its query, followed by parameters that would have been posted.
    // None when it can't be built: the address names no interface, a piece of the query has no "=",
    // or key or vector are missing.
    static std::optional<Bytes> EncryptLinkParametersPost(std::string_view link,
                                                          const HttpParams& posted = {});

    // "http://host/api/login.php" becomes "http://host/api/gateway_v2.php".
    static std::string ReplaceLinkInterfaceName(std::string_view link);

    // The answer's text; none when it can't be deciphered.
    static std::optional<std::string> GetResultFromBinaryEncryptData(
        std::span<const std::uint8_t> answer);

    // The interface that an address names: "login" for "http://host/api/login.php".
    static std::string GetTsModel(std::string_view address);

    static std::int32_t GetCurrentTimeStamp();  // Unix time

    // AES in CBC mode with PKCS#7 padding, over UTF-8 text. The length of the key's text chooses
    // AES-128, 192 or 256.
    static std::optional<Bytes> AESEncrypt(std::string_view text, std::string_view key,
                                           std::string_view iv);
    static std::optional<std::string> AESDecrypt(std::span<const std::uint8_t> data,
                                                 std::string_view key, std::string_view iv);

private:
    static const engine::Reset reset_;
};

}  // namespace client
