// One message of the game-server protocol in memory, and the place in it where the next field is
// written or read. Fields lie one behind the other, numbers little-endian, with nothing in between.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>
#include <span>
#include <stdexcept>

namespace client {

// A field that can't be written or read; the message stays as it was before it.
struct FieldError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

class MessageBuffer {
public:
    static constexpr std::size_t kSize = 131072;

    std::size_t place() const { return place_; }
    void set_place(std::int64_t place) {
        place_ = static_cast<std::size_t>(std::clamp<std::int64_t>(place, 0, kSize));
    }

    // The next `length` bytes, and moves on behind them.
    std::span<std::uint8_t> take(std::size_t length) {
        const std::size_t start = place_;
        if (start + length > kSize) [[unlikely]]
            fail();
        place_ = start + length;
        return {bytes_.data() + start, length};
    }

    template <typename Number>
    void put(Number value) {
        std::memcpy(take(sizeof value).data(), &value, sizeof value);
    }
    template <typename Number>
    Number get() {
        Number value;
        std::memcpy(&value, take(sizeof value).data(), sizeof value);
        return value;
    }

    // What lies before the place.
    std::span<const std::uint8_t> passed() const { return std::span(bytes_).first(place_); }
    void clear_passed() { std::fill_n(bytes_.begin(), place_, std::uint8_t{0}); }

    std::span<std::uint8_t, kSize> bytes() { return bytes_; }

private:
    [[noreturn]] static void fail();

    std::array<std::uint8_t, kSize> bytes_{};
    std::size_t place_ = 0;
};

}  // namespace client
