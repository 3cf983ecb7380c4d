/*
 * Decides whether a tapped thing still lies where it was seen, after it has been hidden and shown
 * again. A press starts a routine that records its place and its goal frame by frame; hiding marks
 * the frame of a reuse, and the routine judges the place in a later frame and reports through the
 * callback. `seen_` moves on only while nothing is pending or the thing counts as the same, so a
 * wrong place doesn't become the reference. Leaving stops the routine and forgets an unreported
 * reuse.
 */
#include "ui/toolkit/input/tapped_place.h"

#include <algorithm>

#include "core/z_client_proxy.h"
#include "engine/application/time.h"
#include "engine/physics/collider.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/controls/motion/spring_position.h"
#include "ui/toolkit/controls/tweens/tween_position.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/ui_panel.h"
#include "ui/toolkit/ui_widget.h"

namespace client {
namespace {

Vector3 now(const Transform& moved) { return moved.local_position(); }

const TweenPosition* tween_of(const Transform& moved) {
    for (const TweenPosition* tween : moved.object().components<TweenPosition>()) {
        if (tween->enabled()) return tween;
    }
    return nullptr;
}

Vector3 glide_end(const Transform& moved) {
    // A tween played backwards ends at its `from`. An enabled tween wins over a spring, and with
    // neither the current position is the goal.
    if (const auto* const tween = tween_of(moved)) {
        return tween->direction() > 0 ? tween->to : tween->from;
    }
    const auto* const spring = moved.object().component<SpringPosition>();
    return spring && spring->enabled() ? spring->target : now(moved);
}

Vector3 glide_start(const Transform& moved) {
    const auto* const tween = tween_of(moved);
    return !tween ? now(moved) : tween->direction() > 0 ? tween->from : tween->to;
}

// Without any scale, and as if no panel had been scrolled.
Vector2 place_of(const SceneObject& tapped, Vector3 (*position)(const Transform&)) {
    Vector2 place{0};
    for (const Transform* at = &tapped.transform(); at; at = at->parent()) {
        // Each parent's position is added, so a panel moved by 120 with a clip offset of -120 adds
        // nothing.
        place += Vector2(position(*at));
        if (const auto* const panel = at->object().component<UIPanel>())
            place += panel->clipOffset();
    }
    return place;
}

// Half its width and its height, with its own scale. Pictures below it stand in for its own, and
// its collider where there are none.
Vector2 reach_of(SceneObject& tapped) {
    const auto* const widget = tapped.component<UIWidget>();
    const auto* const box = tapped.component<engine::BoxCollider>();
    Vector2 half =
        widget ? Vector2(widget->width(), widget->height()) / 2.0f
               : Vector2(WDGTMath::CalculateRelativeWidgetBounds(&tapped.transform()).extents);
    if (half == Vector2(0) && box) half = Vector2(box->size()) / 2.0f;
    // `abs`, since a mirrored scale would make the reach negative and nothing would lie within it.
    // A widget of 160 by 60 at scale 0.9 reaches 72 and 27.
    return abs(half * Vector2(tapped.transform().local_scale()));
}

}  // namespace

void TappedPlace::press() {
    leave();
    see();
    // By the driver: what is tapped may be hidden and shown in every frame.
    looks_ = zClientProxy::StartRoutineFunc(look_in_each_frame());
}

void TappedPlace::leave() {
    looks_.stop();
    reused_since_ = kNever;
    is_sent_off_ = false;
}

void TappedPlace::hide() {
    hidden_in_ = engine::Time::frame();
    if (is_settled()) reused_since_ = hidden_in_;
    if (looks_.running()) hidden_goal_ = goal();
}

bool TappedPlace::show() {
    if (looks_.running() && goal() != hidden_goal_) is_sent_off_ = true;
    return is_hidden_in_this_frame();
}

// Clears the pending reuse either way, and measures only if there was one.
bool TappedPlace::settle() { return std::exchange(reused_since_, kNever) == kNever || is_same(); }

engine::Routine TappedPlace::look_in_each_frame() {
    for (;;) {
        co_await engine::next_frame();
        if (tapped_.active()) {
            look();  // may end this
        } else if (!is_hidden_in_this_frame()) {
            co_return;
        }
    }
}

void TappedPlace::look() {
    const bool same = is_settled() || is_same();
    if (same) see();
    // A reuse in frame 10 is passed over in frame 10 and told of in frame 11.
    if (is_settled() || reused_since_ == engine::Time::frame()) return;
    // If it was hidden again in this very frame, that newer reuse is still to be judged and stays
    // pending for the next look.
    reused_since_ = is_hidden_in_this_frame() ? hidden_in_ : kNever;
    is_sent_off_ = false;
    // Comes last, since the listener may call `leave`, which stops the routine that this runs in.
    told_(same);
}

void TappedPlace::see() { seen_ = {place_of(tapped_.object(), now), goal()}; }

bool TappedPlace::is_same() const {
    SceneObject& tapped = tapped_.object();
    const auto is_near = [this, reach = reach_of(tapped)](Vector2 place) {
        return std::ranges::any_of(
            seen_, [&](Vector2 seen) { return all(lessThanEqual(abs(place - seen), reach)); });
    };
    return is_near(place_of(tapped, now)) || is_near(goal()) ||
           (!is_sent_off_ && is_near(place_of(tapped, glide_start)));
}

Vector2 TappedPlace::goal() const { return place_of(tapped_.object(), glide_end); }

bool TappedPlace::is_hidden_in_this_frame() const { return hidden_in_ == engine::Time::frame(); }

}  // namespace client
