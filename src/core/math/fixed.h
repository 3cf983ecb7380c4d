// `Fixed`: a number in 1/65536ths, for results that must be the same on every processor. Sums wrap
// around; products, quotients and conversions are cut towards zero and stop at the limits, so that
// dividing by zero gives the largest or the smallest number, or 0 for 0.
#pragma once

#include <cstdint>
#include <limits>

namespace client {

class Fixed {
public:
    explicit Fixed(float f) : n(cut(static_cast<float>(M) * f)) {}

    Fixed Add(Fixed f) const { return wrapped(unsigned_n() + f.unsigned_n()); }
    Fixed Sub(Fixed f) const { return wrapped(unsigned_n() - f.unsigned_n()); }
    Fixed Mul(Fixed f) const { return Fixed(cut(double{1} * n * f.n / M), kRaw); }
    Fixed Div(Fixed f) const {
        if (f.n == 0) return Fixed(n == 0 ? 0 : n > 0 ? kMost : kLeast, kRaw);
        return Fixed(cut(double{1} * n * M / f.n), kRaw);
    }
    float GetN() const { return static_cast<float>(n) / static_cast<float>(M); }

    friend bool operator==(Fixed, Fixed) = default;

private:
    static constexpr std::int32_t M = 65536;
    static constexpr std::int32_t kMost = std::numeric_limits<std::int32_t>::max();
    static constexpr std::int32_t kLeast = std::numeric_limits<std::int32_t>::min();
    enum Raw { kRaw };

    Fixed(std::int32_t n, Raw) : n(n) {}

    static std::int32_t cut(double value) {
        if (!(value == value)) return 0;
        return value >= kMost ? kMost : value <= kLeast ? kLeast : static_cast<std::int32_t>(value);
    }
    std::uint32_t unsigned_n() const { return static_cast<std::uint32_t>(n); }
    static Fixed wrapped(std::uint32_t n) { return Fixed(static_cast<std::int32_t>(n), kRaw); }

    std::int32_t n;
};

}  // namespace client
