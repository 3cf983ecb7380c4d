/*
 * Splits the host's voice answers at "@", taking one field after another off the front of the
 * text.
 */
#include "platform/services/voice_result.h"

#include <algorithm>

#include "platform/bridge_text.h"

namespace client {
namespace {

constexpr std::string_view kError = "error";

// Empty behind the last one.
std::string_view take_field(std::string_view& text) {
    const std::string_view field = text.substr(0, text.find('@'));
    // Skips the "@" as well. The last field has none behind it: for "4" this removes min(2, 1)
    // characters and leaves the text empty.
    text.remove_prefix(std::min(field.size() + 1, text.size()));
    return field;
}

}  // namespace

std::optional<VoiceResult> read_record_result(std::string_view text) {
    const std::string_view first = take_field(text);
    const auto second = read_whole_number(take_field(text));
    if (!second) return std::nullopt;
    return VoiceResult{first != kError, std::string(first), *second, std::string(take_field(text))};
}

std::optional<VoiceResult> read_speech_result(std::string_view text) {
    // Checked before the number is asked for, which a bare "error" lacks.
    if (text.substr(0, text.find('@')) == kError) return VoiceResult{false, std::string(kError)};
    return read_record_result(text);
}

}  // namespace client
