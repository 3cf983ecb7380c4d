/*
 * Scales an object between two sizes and gives pressed things their shrink and spring. Each step
 * goes through `blend` to `set_value`, which writes the local scale and, if asked, has the table
 * above lay itself out. `spring_back` counts on the `to` and the factor that `shrink` left behind.
 */
#include "ui/toolkit/controls/tweens/tween_scale.h"

#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/controls/layout/ui_table.h"

namespace client {

Vector3 TweenScale::value() { return transform().local_scale(); }

void TweenScale::set_value(Vector3 value) {
    transform().set_local_scale(value);
    // Once `reposition_above` returns false the flag stays false, and later steps skip the call.
    updateTable = updateTable && UITable::reposition_above(*this, mTable);
}

Vector3 TweenScale::blend(float factor) const { return glm::mix(from, to, factor); }

void TweenScale::shrink(Vector3 pressed) {
    from = Vector3(1);
    to = pressed;
    duration = kShrinkTime;
    method = TweenType::Linear;
    PlayForward();
}

void TweenScale::spring_back() {
    from = Vector3(1);
    duration = 0.2f;
    method = TweenType::None;
    // Run backwards, it overshoots by as much as the object had shrunk.
    animationCurve = engine::Curve({{0, 0, -1.606284f, -1.606284f},
                                    {0.4998975f, -0.9955795f, -1.960803f, -1.960803f},
                                    {0.5030023f, -0.9954962f, 3.801933f, 3.801933f},
                                    {1, 1, 4.453877f, 4.453877f}});
    // With `to` at 0.9 and a factor near 0.5 the curve gives about -0.9955, and the scale is about
    // 1.0996.
    PlayReverse();
}

void TweenScale::rest() {
    onfinishedCallBack = nullptr;
    set_enabled(false);
    set_tweenFactor(0);
    set_value(from);
}

TweenScale* TweenScale::Begin(SceneObject* object, float duration, Vector3 target) {
    return begin<TweenScale>(object, duration, target);
}

void TweenScale::describe(engine::Describe<TweenScale>& c) {
    describe_value(c)
        .stored<&TweenScale::updateTable>("updateTable")
        .property<&TweenScale::updateTable>("updateTable")
        .function<&Begin>("Begin", "object, duration, target");
}

}  // namespace client
