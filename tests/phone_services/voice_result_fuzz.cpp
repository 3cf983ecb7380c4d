// Any bytes are no result, or one that reads the same when it is written down again.
#include <cstdlib>

#include "platform/services/voice_result.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    for (const auto read : {client::read_record_result, client::read_speech_result}) {
        const auto result = read({reinterpret_cast<const char*>(data), size});
        if (!result) continue;
        if (result->ok == (result->first == "error")) std::abort();
        const auto again =
            read(result->first + "@" + std::to_string(result->second) + "@" + result->third);
        if (!again || again->first != result->first || again->second != result->second ||
            again->third != result->third) {
            std::abort();
        }
    }
    return 0;
}
