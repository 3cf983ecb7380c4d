/*
 * Advances one animation by game time and hands its poses to the base class. Play() and the base's
 * prepare() both lead to show_first_pose(), which looks the name up in the current skeleton and
 * shows time 0; late_update() then moves the time on and shows the pose when the time has changed.
 */
#include "engine/skeleton/skeleton_animation.h"

#include <cmath>

#include "engine/application/log.h"
#include "engine/application/time.h"
#include "engine/object/describe.h"

namespace engine {

const SkeletonData::Animation* SkeletonAnimation::find(const std::string& wanted) const {
    const auto* const found = skeleton() ? skeleton()->find_animation(wanted) : nullptr;
    if (!found) log_error("the skeleton of \"" + name() + "\" has no animation \"" + wanted + "\"");
    return found;
}

bool SkeletonAnimation::Play(std::string name, bool looping) {
    if (!find(name)) return false;
    animation_ = std::move(name);
    loop = looping;
    show_first_pose();
    return true;
}

void SkeletonAnimation::show_first_pose() {
    playing_ = animation_.empty() ? nullptr : find(animation_);
    time_ = 0;
    show(playing_, time_);
}

void SkeletonAnimation::late_update() {
    if (!playing_ || !skeleton()) return;
    const float duration = playing_->duration;
    float time = time_ + Time::delta() * speed;
    // With a duration of 2, a time of 5 wraps to 5 - 2 * 2 = 1, and -0.5 to -0.5 + 2 = 1.5. A
    // duration of 0 gives NaN here, which the next line catches before the clamp.
    if (loop && (time >= duration || time < 0)) time -= duration * std::floor(time / duration);
    if (std::isnan(time)) return;
    time = std::clamp(time, 0.0f, duration);
    if (std::exchange(time_, time) != time) show(playing_, time);
}

void SkeletonAnimation::describe(Describe<SkeletonAnimation>& c) {
    using T = SkeletonAnimation;
    c.base<SkeletonRenderer>()
        .stored<&T::animation_>("animation")
        .stored<&T::loop>("loop")
        .stored<&T::speed>("speed")
        .property<&T::animation>("animation")
        .property<&T::loop>("loop")
        .property<&T::speed>("speed")
        .property<&T::time>("time")
        .function<&T::Play>("Play", "name, looping");
}

}  // namespace engine
