/*
 * Pins the easing curves of Tween::tweenTo by sampling them. One test compares the values at a
 * quarter and at three quarters with a table, which tells apart curves that share their ends. The
 * other looks at the ends themselves, at the exponential curves that miss them slightly, and at
 * times beyond 1.
 */
#include "core/math/tween.h"

#include <gtest/gtest.h>

#include <cmath>

namespace client {
namespace {

TEST(Tween, EveryCurveHasItsShape) {
    struct Case {
        TweenType type;
        float quarter, three_quarters;
    };
    using enum TweenType;
    // The rows can be checked against each other. An EaseOut mirrors its EaseIn, so Quad_EaseOut
    // at 0.75 is 1 - 0.25 * 0.25 = 0.9375, and the two values of an EaseInOut add up to 1. None
    // and TWEEN_EASING_MAX give the same values as Sine_EaseInOut.
    const Case cases[] = {
        {Linear, 0.25f, 0.75f},
        {Sine_EaseIn, 0.0761205f, 0.6173166f},
        {Sine_EaseOut, 0.3826834f, 0.9238795f},
        {Sine_EaseInOut, 0.1464466f, 0.8535534f},
        {None, 0.1464466f, 0.8535534f},
        {TWEEN_EASING_MAX, 0.1464466f, 0.8535534f},
        {Quad_EaseIn, 0.0625f, 0.5625f},
        {Quad_EaseOut, 0.4375f, 0.9375f},
        {Quad_EaseInOut, 0.125f, 0.875f},
        {Cubic_EaseIn, 0.015625f, 0.421875f},
        {Cubic_EaseOut, 0.578125f, 0.984375f},
        {Cubic_EaseInOut, 0.0625f, 0.9375f},
        {Quart_EaseIn, 0.00390625f, 0.3164063f},
        {Quart_EaseOut, 0.6835938f, 0.9960938f},
        {Quart_EaseInOut, 0.03125f, 0.96875f},
        {Quint_EaseIn, 0.0009766f, 0.2373047f},
        {Quint_EaseOut, 0.7626953f, 0.9990234f},
        {Quint_EaseInOut, 0.015625f, 0.984375f},
        {Expo_EaseIn, 0.0045243f, 0.1757767f},
        {Expo_EaseOut, 0.8232233f, 0.9944757f},
        {Expo_EaseInOut, 0.015625f, 0.984375f},
        {Circ_EaseIn, 0.0317542f, 0.3385622f},
        {Circ_EaseOut, 0.6614378f, 0.9682458f},
        {Circ_EaseInOut, 0.0669873f, 0.9330127f},
        {Elastic_EaseIn, -0.0055243f, 0.0883883f},
        {Elastic_EaseOut, 0.9116117f, 1.0055243f},
        {Back_EaseIn, -0.0641365f, 0.1825903f},
        {Back_EaseOut, 0.8174097f, 1.0641366f},
        {Back_EaseInOut, -0.0996818f, 1.0996819f},
        {Bounce_EaseIn, 0.0273438f, 0.5273438f},
        {Bounce_EaseOut, 0.4726563f, 0.9726563f},
        {Bounce_EaseInOut, 0.1171875f, 0.8828125f},
    };
    for (const auto& [type, quarter, three_quarters] : cases) {
        EXPECT_NEAR(Tween::tweenTo(0.25f, type), quarter, 2e-6) << static_cast<int>(type);
        EXPECT_NEAR(Tween::tweenTo(0.75f, type), three_quarters, 2e-6) << static_cast<int>(type);
    }
}

TEST(Tween, StartsAtZeroAndEndsAtOneButForTheExponentials) {
    using enum TweenType;
    for (int type = 0; type <= static_cast<int>(Bounce_EaseInOut); ++type) {
        const auto at = [type](float t) { return Tween::tweenTo(t, static_cast<TweenType>(type)); };
        // The tolerances are just wide enough for the exponentials: Expo_EaseInOut starts at 2^-10
        // / 2, about 0.00049, and Expo_EaseIn ends 0.001 short of 1.
        EXPECT_NEAR(at(0), 0, 0.0005) << type;
        EXPECT_NEAR(at(1), 1, 0.0011) << type;
    }
    EXPECT_EQ(Tween::tweenTo(0, Expo_EaseIn), 0);
    EXPECT_EQ(Tween::tweenTo(1, Expo_EaseIn), 0.999f);
    EXPECT_EQ(Tween::tweenTo(0, Expo_EaseInOut), 0.00048828125f);
    EXPECT_EQ(Tween::tweenTo(1, Expo_EaseInOut), 0.99951171875f);
    // Time is not clamped. Linear runs on past 1, while Circ_EaseIn needs the root of 1 - 1.5 *
    // 1.5, a negative number, and gives NaN.
    EXPECT_EQ(Tween::tweenTo(1.5f, Linear), 1.5f);
    EXPECT_TRUE(std::isnan(Tween::tweenTo(1.5f, Circ_EaseIn)));
}

}  // namespace
}  // namespace client
