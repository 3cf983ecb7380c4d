// `Tween`: easing curves. Each maps the time of an animation, from 0 at its start to 1 at its end,
// to how far it has come; times outside run through the same formulas. Callers use `tweenTo`. Any
// thread.
#pragma once

#include <cstdint>
#include <string>

namespace client {

enum class TweenType : std::int32_t {
    None = -1,
    Linear,
    Sine_EaseIn,
    Sine_EaseOut,
    Sine_EaseInOut,
    Quad_EaseIn,
    Quad_EaseOut,
    Quad_EaseInOut,
    Cubic_EaseIn,
    Cubic_EaseOut,
    Cubic_EaseInOut,
    Quart_EaseIn,
    Quart_EaseOut,
    Quart_EaseInOut,
    Quint_EaseIn,
    Quint_EaseOut,
    Quint_EaseInOut,
    Expo_EaseIn,
    Expo_EaseOut,
    Expo_EaseInOut,
    Circ_EaseIn,
    Circ_EaseOut,
    Circ_EaseInOut,
    Elastic_EaseIn,
    Elastic_EaseOut,
    Elastic_EaseInOut,
    Back_EaseIn,
    Back_EaseOut,
    Back_EaseInOut,
    Bounce_EaseIn,
    Bounce_EaseOut,
    Bounce_EaseInOut,
    TWEEN_EASING_MAX = 10000,
};

// "Cubic_EaseIn"; "None" for one without a name.
std::string name_of(TweenType type);

class Tween {
public:
    // A type without a curve of its own, such as `None`, gets `Sine_EaseInOut`.
    static float tweenTo(float time, TweenType type);

    // The elastic curves with a period of their own; `tweenTo` takes 0.3.
    static float elasticEaseIn(float time, float period);
    static float elasticEaseOut(float time, float period);
    static float elasticEaseInOut(float time, float period);

    // Power curves: time to the power of `rate`, and its counterparts.
    static float easeIn(float time, float rate);
    static float easeOut(float time, float rate);
    static float easeInOut(float time, float rate);

    // A cubic Bezier value with the control values a, b, c and d.
    static float bezieratFunction(float a, float b, float c, float d, float t);
};

}  // namespace client
