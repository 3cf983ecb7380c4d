/*
 * Computes easing values by using the type as an index into a table of functions, with the sine
 * in-out curve for values outside the table. Names come from the same order: after `Linear`, each
 * family takes three consecutive values, for in, out and in-out. A change to the enum's order
 * therefore has to be made in the table and the name lists too. The power curves with a free
 * `rate` and the Bezier function stand apart from the table.
 */
#include "core/math/tween.h"

#include <cmath>
#include <iterator>
#include <string_view>

namespace client {

namespace {

constexpr float kPi = 3.1415927f;
constexpr float kTwoPi = kPi * 2;
constexpr float kHalfPi = 1.5707964f;
constexpr float kElasticPeriod = 0.3f;
constexpr float kOvershoot = 1.70158f;
// About 2.595; only the in-out back curve uses it, where each half covers half the way.
constexpr float kWideOvershoot = kOvershoot * 1.525f;

// Unrolled by the compiler; `n` must be at least 1, as the recursion ends there.
template <int n>
constexpr float power(float x) {
    if constexpr (n == 1) {
        return x;
    } else {
        return x * power<n - 1>(x);
    }
}

float exp2_of(float x) { return std::pow(2.0f, x); }

template <int n>
float power_in(float t) {
    return power<n>(t);
}

template <int n>
float power_out(float t) {
    // An even power loses the sign of `t - 1`, and this puts it back. At t = 0.5, n = 2 gives
    // -(0.25 - 1) = 0.75 and n = 3 gives -0.125 + 1 = 0.875.
    constexpr float kSign = n % 2 ? 1 : -1;
    return kSign * (power<n>(t - 1) + kSign);
}

template <int n>
float power_in_out(float t) {
    constexpr float kSign = n % 2 ? 1 : -1;
    const float x = 2 * t;
    return x < 1 ? 0.5f * power<n>(x) : kSign * 0.5f * (power<n>(x - 2) + kSign * 2);
}

// Four parabolas of equal steepness that meet at height 1, since 2.75 squared is 7.5625. The later
// ones dip to 0.75, 0.9375 and 0.984375, and the last is back at 1 when t = 1.
float bounce(float t) {
    constexpr float kSteepness = 7.5625f;
    if (t < 1 / 2.75) return kSteepness * t * t;
    if (t < 2 / 2.75) return kSteepness * power<2>(t - 0.54545456f) + 0.75f;
    if (t < 2.5 / 2.75) return kSteepness * power<2>(t - 0.8181818f) + 0.9375f;
    return kSteepness * power<2>(t - 0.95454544f) + 0.984375f;
}

float sine_in_out(float t) { return -0.5f * (std::cos(kPi * t) - 1); }

using Curve = float (*)(float t);

// By `TweenType`.
constexpr Curve kCurves[] = {
    [](float t) { return t; },
    [](float t) { return 1 - std::cos(t * kHalfPi); },
    [](float t) { return std::sin(t * kHalfPi); },
    sine_in_out,
    power_in<2>,
    power_out<2>,
    power_in_out<2>,
    power_in<3>,
    power_out<3>,
    power_in_out<3>,
    power_in<4>,
    power_out<4>,
    power_in_out<4>,
    power_in<5>,
    power_out<5>,
    power_in_out<5>,
    [](float t) { return t == 0 ? 0 : exp2_of(10 * (t - 1)) - 0.001f; },
    [](float t) { return t == 1 ? 1 : 1 - exp2_of(-10 * t); },
    [](float t) {
        const float x = 2 * t;
        return x < 1 ? 0.5f * exp2_of(10 * (x - 1)) : 0.5f * (2 - exp2_of(-10 * (x - 1)));
    },
    [](float t) { return -(std::sqrt(1 - t * t) - 1); },
    [](float t) { return std::sqrt(1 - power<2>(t - 1)); },
    [](float t) {
        const float x = 2 * t;
        return x < 1 ? -0.5f * (std::sqrt(1 - x * x) - 1)
                     : 0.5f * (std::sqrt(1 - power<2>(x - 2)) + 1);
    },
    [](float t) { return Tween::elasticEaseIn(t, kElasticPeriod); },
    [](float t) { return Tween::elasticEaseOut(t, kElasticPeriod); },
    [](float t) { return Tween::elasticEaseInOut(t, kElasticPeriod); },
    [](float t) { return t * t * ((kOvershoot + 1) * t - kOvershoot); },
    [](float t) {
        // Runs from -1 to 0, so this is the ease-in curve turned about: it passes 1 and then
        // settles back on it.
        const float u = t - 1;
        return u * u * ((kOvershoot + 1) * u + kOvershoot) + 1;
    },
    [](float t) {
        // Both halves give 0.5 at t = 0.5, where x = 1 and u = -1.
        const float x = 2 * t, u = x - 2;
        return x < 1 ? 0.5f * x * x * ((kWideOvershoot + 1) * x - kWideOvershoot)
                     : 0.5f * u * u * ((kWideOvershoot + 1) * u + kWideOvershoot) + 1;
    },
    [](float t) { return 1 - bounce(1 - t); },
    bounce,
    [](float t) {
        return t < 0.5f ? 0.5f * (1 - bounce(1 - 2 * t)) : 0.5f * bounce(2 * t - 1) + 0.5f;
    },
};
// Checks the length only; entries in the wrong order would still compile.
static_assert(std::size(kCurves) == static_cast<std::size_t>(TweenType::Bounce_EaseInOut) + 1);

// The shift by a quarter period makes the wave -1 at t = 0, which lets the callers' curves meet 0,
// 0.5 or 1 exactly there. `period` must not be zero.
float elastic_wave(float t, float period) {
    return std::sin((t - period * 0.25f) * kTwoPi / period);
}

}  // namespace

std::string name_of(TweenType type) {
    constexpr std::string_view kCourses[] = {"Sine", "Quad", "Cubic",   "Quart", "Quint",
                                             "Expo", "Circ", "Elastic", "Back",  "Bounce"};
    constexpr std::string_view kEnds[] = {"_EaseIn", "_EaseOut", "_EaseInOut"};
    if (type == TweenType::Linear) return "Linear";
    // `None` is -1 and wraps to a huge number, so the one range check below catches it along with
    // `TWEEN_EASING_MAX`.
    const std::size_t curve = std::size_t(type) - std::size_t(TweenType::Sine_EaseIn);
    if (curve >= std::size(kCourses) * std::size(kEnds)) return "None";
    // `Cubic_EaseIn` is 7, so `curve` is 6: 6 / 3 picks "Cubic" and 6 % 3 picks "_EaseIn".
    return std::string(kCourses[curve / 3]).append(kEnds[curve % 3]);
}

float Tween::tweenTo(float time, TweenType type) {
    // Unsigned, so that negative types also fail the single comparison.
    const auto index = static_cast<std::uint32_t>(type);
    return index < std::size(kCurves) ? kCurves[index](time) : sine_in_out(time);
}

float Tween::elasticEaseIn(float time, float period) {
    // Without this the start would be slightly off 0, as the wave there is damped to 2^-10 but not
    // gone.
    if (time == 0 || time == 1) return time;
    const float u = time - 1;
    return -exp2_of(10 * u) * elastic_wave(u, period);
}

float Tween::elasticEaseOut(float time, float period) {
    if (time == 0 || time == 1) return time;
    return exp2_of(-10 * time) * elastic_wave(time, period) + 1;
}

float Tween::elasticEaseInOut(float time, float period) {
    if (time == 0 || time == 1) return time;
    const float u = 2 * time - 1;
    if (u < 0) return -0.5f * exp2_of(10 * u) * elastic_wave(u, period);
    return 0.5f * exp2_of(-10 * u) * elastic_wave(u, period) + 1;
}

float Tween::easeIn(float time, float rate) { return std::pow(time, rate); }

// The inverse of `easeIn`, not its mirror image: with rate 2, time 0.25 gives 0.5, where
// `Quad_EaseOut` gives 0.4375. `rate` must not be zero.
float Tween::easeOut(float time, float rate) { return std::pow(time, 1 / rate); }

float Tween::easeInOut(float time, float rate) {
    const float x = 2 * time;
    return x < 1 ? 0.5f * std::pow(x, rate) : 1 - 0.5f * std::pow(2 - x, rate);
}

// The four weights add up to 1. The value is a at t = 0, d at t = 1, and (a + 3b + 3c + d) / 8
// halfway.
float Tween::bezieratFunction(float a, float b, float c, float d, float t) {
    const float u = 1 - t;
    return u * u * u * a + 3 * t * u * u * b + 3 * t * t * u * c + t * t * t * d;
}

}  // namespace client
