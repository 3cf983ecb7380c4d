#include "core/text/local_time.h"

namespace client {

std::string local_time(const char* pattern, std::time_t time) {
    std::tm local{};
    localtime_r(&time, &local);
    char text[64];
    return {text, std::strftime(text, sizeof text, pattern, &local)};
}

}  // namespace client
