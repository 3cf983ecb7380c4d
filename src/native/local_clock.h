// `LocalClock`: the local time of day as text, "12:34:56", worked out anew only when the second has
// changed. A clock belongs to one thread at a time.
#pragma once

#include <ctime>
#include <string_view>

namespace native {

class LocalClock {
public:
    // Good until the next call.
    std::string_view now() {
        const std::time_t second = std::time(nullptr);
        if (second != second_) {
            tm local{};
            localtime_r(&second, &local);
            std::strftime(text_, sizeof text_, "%H:%M:%S", &local);
            second_ = second;
        }
        return text_;
    }

private:
    std::time_t second_ = -1;
    char text_[16] = "";
};

}  // namespace native
