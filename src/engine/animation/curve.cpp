/*
 * Evaluates curves and describes them to content and scripts. Whatever way keys come in, they pass
 * through `Keys`, which sorts them and drops those without a finite time, so `evaluate` can rely
 * on their order.
 */
#include "engine/animation/curve.h"

#include "engine/object/describe.h"

namespace engine {
namespace {

// Works on a copy, because `set_keys` has to sort the whole list again. A key whose time is
// already taken lands behind the older ones.
void add_key(Curve& curve, const CurveKey& key) {
    std::vector<CurveKey> keys = curve.keys();
    keys.push_back(key);
    curve.set_keys(std::move(keys));
}

}  // namespace

Curve Curve::linear(float from_time, float from_value, float to_time, float to_value) {
    // Two points at one time would divide by zero; with slope 0 they simply make a jump.
    const float slope = to_time == from_time ? 0 : (to_value - from_value) / (to_time - from_time);
    return Curve({{from_time, from_value, 0, slope}, {to_time, to_value, slope, 0}});
}

float Curve::evaluate(float time) const {
    if (keys().empty()) return 0;
    const auto [a, b, t] = keys_.around(time);
    // `t` is also 0 outside the keys. Infinite tangents must leave here, or the sums below would
    // no longer be finite.
    if (t == 0 || std::isinf(a.out_tangent) || std::isinf(b.in_tangent)) return a.value;
    const float length = b.time - a.time, rise = b.value - a.value;
    const float leaving = a.out_tangent * length, arriving = b.in_tangent * length;
    // From 0 at time 0 to 4 at time 2 with slopes of 2, rise, leaving and arriving are all 4, so
    // cubic and square are 0 and halfway gives 2.
    const float cubic = leaving + arriving - 2 * rise, square = rise - leaving - cubic;
    return ((cubic * t + square) * t + leaving) * t + a.value;
}

void CurveKey::describe(Describe<CurveKey>& c) {
    c.stored<&CurveKey::time>("time")
        .stored<&CurveKey::value>("value")
        .stored<&CurveKey::in_tangent>("inTangent")
        .stored<&CurveKey::out_tangent>("outTangent")
        .function<[](float time, float value, std::optional<float> in, std::optional<float> out) {
            return CurveKey{time, value, in.value_or(0), out.value_or(0)};
        }>("New", "time, value, inTangent, outTangent")
        .property<&CurveKey::time>("time")
        .property<&CurveKey::value>("value")
        .property<&CurveKey::in_tangent>("inTangent")
        .property<&CurveKey::out_tangent>("outTangent");
}

void Curve::describe(Describe<Curve>& c) {
    c.stored<&Curve::keys_>("keys")
        .constructor<>()
        .constructor<std::vector<CurveKey>>("keys")
        .function<&Curve::linear>("Linear", "fromTime, fromValue, toTime, toValue")
        .function<&Curve::evaluate>("Evaluate", "time")
        .function<&add_key>("AddKey", "key")
        .function<[](Curve& curve, float time, float value) {
            add_key(curve, {time, value});
        }>("AddKey", "time, value")
        .property<&Curve::keys, &Curve::set_keys>("keys")
        .property<[](const Curve& curve) { return curve.keys().size(); }>("length");
}

}  // namespace engine
