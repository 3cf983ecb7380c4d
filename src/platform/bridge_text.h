// The texts that go to the host activity and come back from it.
//
//     compact_json({{"msgtype", type}, {"exchange", 0.5f}})    {"msgtype":"pay","exchange":0.5}
//     read_answer<int>("GetDPI", answer)                       throws when the answer is no number
//     length_only(answer)                                      "(24 characters)"
//
// Host and scripts have always known this form of JSON, byte for byte: no blanks, everything but
// floating numbers as text, and nothing beyond plain ASCII.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>

#include "core/text/format.h"

namespace client {

std::string compact_json(std::initializer_list<std::pair<std::string_view, FormatArg>> members);

// An answer that is missing, or isn't of the form that its key promises. Has its caller's
// attention: nobody goes on with a guess.
struct AnswerError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// For bool ("True" or "False" in any case), std::int32_t, std::int64_t and float. Blanks around the
// value don't count.
template <typename T>
T read_answer(std::string_view key, const std::optional<std::string>& answer);

// The same for a text that comes unasked: none when it is no whole number.
std::optional<std::int32_t> read_whole_number(std::string_view text);

// What stands in the log for a text that may hold secrets.
std::string length_only(std::string_view text);

}  // namespace client
