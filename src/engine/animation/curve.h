// `Curve`: a number that changes with time, drawn through keys by cubic Hermite pieces.
//
//     const Curve fade({{0, 1}, {2, 0}});     // time and value; flat at both ends
//     widget->set_alpha(fade.evaluate(seconds));
//
// Before the first key and after the last, their values hold; without keys the value is 0. An
// infinite tangent makes a step: the earlier value holds until the later key.
//
// A curve is a value. Content stores it as {"keys": [{"time": 0, "value": 1, "inTangent": 0,
// "outTangent": 0}, ...]}, and one that a script reads from a property is the script's own.
#pragma once

#include "engine/animation/keys.h"

namespace engine {

template <typename T>
class Describe;

struct CurveKey {
    float time = 0, value = 0;
    float in_tangent = 0, out_tangent = 0;  // the slopes before and after it

    static void describe(Describe<CurveKey>& c);
};

class Curve {
public:
    Curve() = default;
    explicit Curve(std::vector<CurveKey> keys) : keys_(std::move(keys)) {}

    // The straight line between two points.
    static Curve linear(float from_time, float from_value, float to_time, float to_value);

    float evaluate(float time) const;

    const std::vector<CurveKey>& keys() const { return keys_.all(); }  // in order of time
    void set_keys(std::vector<CurveKey> keys) { keys_ = std::move(keys); }

    static void describe(Describe<Curve>& c);

private:
    Keys<CurveKey> keys_;
};

}  // namespace engine
