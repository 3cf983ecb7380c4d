/*
 * Turns hover and press events into tweens between a remembered pose and changed versions of it.
 * `react` picks the change, `head_for` makes sure that the target's pose is known, and the
 * subclass's `begin_tween` applies the change to that pose. Goals are worked out from the
 * remembered pose and not from the current one, so interrupted or repeated tweens don't add up.
 * The way back is a tween too, with the neutral change: 1 for a scale, 0 for an offset or a
 * rotation.
 */
#include "ui/toolkit/controls/feedback/button_feedback.h"

#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/controls/tweens/tween_position.h"
#include "ui/toolkit/controls/tweens/tween_rotation.h"
#include "ui/toolkit/controls/tweens/tween_scale.h"

namespace client {

void ButtonFeedback::start() {
    TriggeredControl::start();
    prepare();
}

// Runs at the start and again before each tween, so an event that comes before `start`, or a
// target that was replaced meanwhile, is dealt with. The pose is read only when the target differs
// from the remembered one; reading it again in mid-tween would make a half-changed pose the new
// resting pose.
void ButtonFeedback::prepare() {
    if (!tweenTarget) tweenTarget = &transform();
    if (std::exchange(remembered_, tweenTarget) != tweenTarget) remember_pose(*tweenTarget);
}

void ButtonFeedback::disable() {
    // Goes to `remembered_` and not to `tweenTarget`, which may have been set to another transform
    // since, while the known pose belongs to the remembered one. Without a tween there is nothing
    // to put back.
    if (tween_ && remembered_) begin_tween(&remembered_->object(), 0, neutral_);
    tween_ = nullptr;
}

void ButtonFeedback::react(Event event, bool state) {
    if (event == Event::kPress && state) {
        head_for(pressed);
    } else if (event == Event::kPress || event == Event::kHover) {
        // After a release the pointer may still be over the object, so `highlighted` decides
        // between the hover pose and the resting one. A hover event brings its own state.
        const bool hovered = event == Event::kHover ? state : highlighted();
        head_for(hovered ? std::optional(hover) : std::nullopt);
    }
}

void ButtonFeedback::head_for(std::optional<Vector3> change) {
    prepare();
    tween_ = begin_tween(&tweenTarget->object(), duration, change.value_or(neutral_));
}

template <typename Kind>
void ButtonFeedback::describe_feedback(engine::Describe<Kind>& c) {
    describe_events(c);
    c.template setting<&Kind::tweenTarget>("tweenTarget")
        .template setting<&Kind::hover>("hover")
        .template setting<&Kind::pressed>("pressed")
        .template setting<&Kind::duration>("duration");
}

void UIButtonScale::remember_pose(const Transform& target) { mScale = target.local_scale(); }

UITweener* UIButtonScale::begin_tween(SceneObject* target, float seconds, Vector3 change) {
    // Multiplies each axis: a remembered scale of 2 with a hover of 1.1 heads for 2.2, and the
    // neutral 1 leads back to 2.
    return TweenScale::Begin(target, seconds, mScale * change);
}

void UIButtonScale::describe(engine::Describe<UIButtonScale>& c) { describe_feedback(c); }

void UIButtonOffset::react(Event event, bool state) {
    // Recorded before the event is passed on, because the next line needs it. A drag-over without
    // a press stays what it is, and the base class ignores it.
    if (event == Event::kPress) mPressed = state;
    ButtonFeedback::react(event == Event::kDragOver && mPressed ? Event::kHover : event, state);
}

void UIButtonOffset::disable() {
    mPressed = false;
    ButtonFeedback::disable();
}

void UIButtonOffset::remember_pose(const Transform& target) { mPos = target.local_position(); }

UITweener* UIButtonOffset::begin_tween(SceneObject* target, float seconds, Vector3 change) {
    return TweenPosition::Begin(target, seconds, mPos + change, false);
}

void UIButtonOffset::describe(engine::Describe<UIButtonOffset>& c) { describe_feedback(c); }

void UIButtonRotation::remember_pose(const Transform& target) { mRot = target.local_rotation(); }

UITweener* UIButtonRotation::begin_tween(SceneObject* target, float seconds, Vector3 change) {
    TweenRotation* const tween =
        TweenRotation::Begin(target, seconds, mRot * engine::from_euler(change));
    if (tween) tween->quaternionLerp = true;  // or -5 degrees would be a spin by 355
    return tween;
}

void UIButtonRotation::describe(engine::Describe<UIButtonRotation>& c) { describe_feedback(c); }

}  // namespace client
