#include "ui/toolkit/controls/tweens/tween_rotation.h"

#include "engine/color.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {

using engine::from_euler;

Quaternion TweenRotation::value() const { return transform().local_rotation(); }

void TweenRotation::set_value(Quaternion rotation) { transform().set_local_rotation(rotation); }

void TweenRotation::OnUpdate(float factor, bool) {
    const float share = engine::clamp01(factor);
    set_value(quaternionLerp ? glm::slerp(from_euler(from), from_euler(to), share)
                             : from_euler(glm::mix(from, to, share)));
}

TweenRotation* TweenRotation::Begin(SceneObject* object, float duration, Quaternion target) {
    auto* const tween = UITweener::Begin<TweenRotation>(object, duration);
    if (!tween) return nullptr;
    tween->SetStartToCurrentValue();
    tween->to = engine::to_euler(target);
    tween->jump_if_instant();
    return tween;
}

void TweenRotation::describe(engine::Describe<TweenRotation>& c) {
    c.base<UITweener>()
        .stored<&TweenRotation::from>("from")
        .stored<&TweenRotation::to>("to")
        .stored<&TweenRotation::quaternionLerp>("quaternionLerp")
        .property<&TweenRotation::from>("from")
        .property<&TweenRotation::to>("to")
        .property<&TweenRotation::quaternionLerp>("quaternionLerp")
        .property<&TweenRotation::value, &TweenRotation::set_value>("value")
        .function<&TweenRotation::SetStartToCurrentValue>("SetStartToCurrentValue")
        .function<&TweenRotation::SetEndToCurrentValue>("SetEndToCurrentValue")
        .operation<&TweenRotation::SetCurrentValueToStart>("SetCurrentValueToStart")
        .operation<&TweenRotation::SetCurrentValueToEnd>("SetCurrentValueToEnd")
        .function<&TweenRotation::Begin>("Begin", "object, duration, target");
}

}  // namespace client
