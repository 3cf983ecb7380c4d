/*
 * Moves an object from one pose to another, reading the given ends again at each step. `Begin`
 * sets the ends, forgets an earlier starting pose and jumps to the end if there is no duration.
 * `OnUpdate` does the rest, mixing position, local scale and rotation.
 */
#include "ui/toolkit/controls/tweens/tween_transform.h"

#include "engine/color.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {

TweenTransform::Pose::Pose(const Transform& transform)
    : position(transform.position()),
      scale(transform.local_scale()),
      rotation(transform.rotation()) {}

void TweenTransform::OnUpdate(float factor, bool finished) {
    if (!to) return;
    // Taken before the first write below, as later the transform holds a pose already on the way.
    if (!first_) first_.emplace(transform());
    const Pose a = from ? Pose(*from) : *first_, b(*to);
    transform().set_position(glm::mix(a.position, b.position, factor));
    transform().set_local_scale(glm::mix(a.scale, b.scale, factor));
    // An easing may give a factor beyond 0 to 1: place and scale then overshoot, while the
    // rotation stops at its end.
    transform().set_rotation(glm::slerp(a.rotation, b.rotation, engine::clamp01(factor)));
    if (finished && parentWhenFinished) transform().set_parent(to.get());
}

TweenTransform* TweenTransform::Begin(SceneObject* object, float duration, Transform* from,
                                      Transform* to) {
    auto* const tween = UITweener::Begin<TweenTransform>(object, duration);
    if (!tween) return nullptr;
    tween->from = from;
    tween->to = to;
    tween->first_.reset();
    // Comes after the ends are set, as it may sample them at once.
    tween->jump_if_instant();
    return tween;
}

void TweenTransform::describe(engine::Describe<TweenTransform>& c) {
    c.base<UITweener>()
        .stored<&TweenTransform::from>("from")
        .stored<&TweenTransform::to>("to")
        .stored<&TweenTransform::parentWhenFinished>("parentWhenFinished")
        .property<&TweenTransform::from>("from")
        .property<&TweenTransform::to>("to")
        .property<&TweenTransform::parentWhenFinished>("parentWhenFinished")
        .function<&TweenTransform::Begin>("Begin", "object, duration, from, to")
        .function<[](SceneObject* object, float duration, Transform* to) {
            return Begin(object, duration, nullptr, to);
        }>("Begin", "object, duration, to");
}

}  // namespace client
