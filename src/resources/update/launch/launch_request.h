// The question to the studio's launch configuration service: who this client is, and which
// resources it has. While requests are enciphered it is posted to the gateway, and the answer comes
// back enciphered too.
#pragma once

#include <optional>
#include <string>

#include "net/http/http_accessor.h"

namespace client {

void request_launch_configuration(const std::string& config_url, HttpCallback callback);

// The answer's text; none when it can't be deciphered.
std::optional<std::string> launch_configuration_text(const HttpRequestResult& answer);

}  // namespace client
