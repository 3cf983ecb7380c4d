#include "ui/toolkit/input/tapped_place.h"

#include <algorithm>

#include "engine/application/time.h"
#include "engine/scene/routine.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/controls/motion/spring_position.h"
#include "ui/toolkit/controls/tweens/tween_position.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/ui_panel.h"
#include "ui/toolkit/ui_widget.h"

namespace client {
namespace {

Vector3 now(const Transform& moved) { return moved.local_position(); }

Vector3 at_rest(const Transform& moved) {
    for (const TweenPosition* tween : moved.object().components<TweenPosition>()) {
        if (tween->enabled()) return tween->direction() > 0 ? tween->to : tween->from;
    }
    const auto* const spring = moved.object().component<SpringPosition>();
    return spring && spring->enabled() ? spring->target : now(moved);
}

// Without any scale, and as if no panel had been scrolled.
Vector2 place_of(const SceneObject& tapped, Vector3 (*position)(const Transform&)) {
    Vector2 place{0};
    for (const Transform* at = &tapped.transform(); at; at = at->parent()) {
        place += Vector2(position(*at));
        if (const auto* const panel = at->object().component<UIPanel>())
            place += panel->clipOffset();
    }
    return place;
}

engine::Routine in_next_frame(std::function<void()> call) {
    co_await engine::next_frame();
    call();
}

}  // namespace

void TappedPlace::press(const SceneObject& tapped) {
    pressed_at_ = place_of(tapped, at_rest);
    reused_in_ = kNever;
}

void TappedPlace::reuse() { reused_in_ = engine::Time::frame(); }
bool TappedPlace::is_reused() const { return reused_in_ == engine::Time::frame(); }

// By the camera: what is tapped may be hidden and shown in every frame.
void TappedPlace::when_laid_out(std::function<void()> settle) {
    UICamera* const events = UICamera::eventHandler();
    if (events) events->start_routine(in_next_frame(std::move(settle)));
}

bool TappedPlace::settle(const SceneObject& tapped) {
    reused_in_ = kNever;
    const auto* const widget = tapped.component<UIWidget>();
    const float reach = widget ? float(std::min(widget->width(), widget->height())) / 2 : 0;
    return distance(pressed_at_, place_of(tapped, now)) <= reach ||
           distance(pressed_at_, place_of(tapped, at_rest)) <= reach;
}

}  // namespace client
