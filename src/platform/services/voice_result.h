// What the host tells when the player has spoken: fields with "@" between them, of which the second
// is a whole number. A first field "error" marks a failure.
//
//     read_record_result("local/1.ogg@4")         {true, "local/1.ogg", 4}
//     read_speech_result("clip@4@good day")       {true, "clip", 4, "good day"}
//
// None for a text without that number; only a failed speech needs none. Safe on any bytes.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace client {

struct VoiceResult {
    bool ok = false;
    std::string first;
    std::int32_t second = 0;
    std::string third = {};
};

std::optional<VoiceResult> read_record_result(std::string_view text);
std::optional<VoiceResult> read_speech_result(std::string_view text);

}  // namespace client
