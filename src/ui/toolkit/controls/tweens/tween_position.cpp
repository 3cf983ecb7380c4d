#include "ui/toolkit/controls/tweens/tween_position.h"

#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/tools/wdgt_math.h"

namespace client {

Vector3 TweenPosition::value() {
    return worldSpace ? transform().position() : transform().local_position();
}

void TweenPosition::set_value(Vector3 value) {
    if (worldSpace) return transform().set_position(value);
    if (!mRect) mRect = object().component<UIRect>();
    if (!*mRect || !(*mRect)->isAnchored()) return transform().set_local_position(value);
    const Vector3 way = value - transform().local_position();
    WDGTMath::MoveRect(mRect->get(), way.x, way.y);
}

Vector3 TweenPosition::blend(float factor) const { return glm::mix(from, to, factor); }

TweenPosition* TweenPosition::Begin(SceneObject* object, float duration, Vector3 target,
                                    std::optional<bool> worldSpace) {
    auto* const tween = UITweener::Begin<TweenPosition>(object, duration);
    if (!tween) return nullptr;
    tween->worldSpace = worldSpace.value_or(tween->worldSpace);
    tween->head_for(target);
    return tween;
}

void TweenPosition::describe(engine::Describe<TweenPosition>& c) {
    describe_value(c)
        .stored<&TweenPosition::worldSpace>("worldSpace")
        .property<&TweenPosition::worldSpace>("worldSpace")
        .function<&Begin>("Begin", "object, duration, target, worldSpace");
}

}  // namespace client
