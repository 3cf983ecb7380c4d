/*
 * Plays one clip at a time. `play` picks a clip and sets the time to its start or end, `advance`
 * moves the time on, and `pose` lets the rig show the clip at that time. `moved_` links them:
 * whatever changes the time sets it, and `pose` does nothing until then, so a clip at rest doesn't
 * overwrite its objects.
 */
#include "engine/animation/animation.h"

#include <algorithm>
#include <cmath>

#include "engine/object/describe.h"

namespace engine {

void Animation::add_clip(AnimationClip* clip) {
    if (!clip) return;
    // A clip of the same name makes way for the new one, so names stay unique in the list;
    // references that have become empty go too.
    std::erase_if(clips_, [&](const Ref<AnimationClip>& other) {
        return !other || other->name() == clip->name();
    });
    clips_.emplace_back(clip);
}

AnimationClip* Animation::find_clip(std::string_view name) const {
    if (name.empty()) return clip();
    for (const Ref<AnimationClip>& other : clips_) {
        if (other && other->name() == name) return other.get();
    }
    // The default clip needn't be in the list to be found by its name, but a listed clip of that
    // name comes first.
    return clip_ && clip_->name() == name ? clip() : nullptr;
}

bool Animation::play(std::string_view name) {
    AnimationClip* const wanted = find_clip(name);
    if (!wanted) return false;
    // Without this, calling it once a frame would hold the clip at its start.
    if (playing() && current() == wanted) return true;
    current_ = wanted;
    playing_ = true;
    set_time(speed() < 0 ? wanted->length() : 0);
    pose_before_drawing();
    return true;
}

void Animation::set_time(float seconds) {
    if (!current_ || std::isnan(seconds)) return;
    time_ = std::clamp(seconds, 0.0f, current_->length());
    moved_ = true;
}

void Animation::enable() {
    ClipPlayer::enable();
    if (!play_automatically || !clip_) return;
    // `play` leaves a clip alone that is still playing, so it has to be stopped first to begin
    // anew.
    stop();
    play();
}

void Animation::advance(double seconds) {
    if (!playing()) return;
    const double length = current_->length();
    time_ += seconds;
    moved_ = true;
    if (current_->loop()) {
        // Works in both directions: for a length of 1, a time of 2.5 becomes 0.5 and -0.25 becomes
        // 0.75. The clamp catches rounding, and a length of 0 is never divided by.
        time_ =
            length > 0 ? std::clamp(time_ - std::floor(time_ / length) * length, 0.0, length) : 0;
    } else if (seconds > 0 ? time_ >= length : seconds < 0 && time_ <= 0) {
        // Set to the exact end, however far the step went past it. `moved_` is still set, so this
        // last pose is shown although the clip no longer plays.
        time_ = seconds > 0 ? length : 0;
        playing_ = false;
    }
}

void Animation::pose() {
    if (std::exchange(moved_, false) && current_) rig_.show(transform(), *current_, time());
}

void Animation::describe(Describe<Animation>& c) {
    c.base<ClipPlayer>()
        .stored<&Animation::clip_>("clip")
        .stored<&Animation::clips_>("clips")
        .stored<&Animation::play_automatically>("playAutomatically")
        .property<&Animation::clip, &Animation::set_clip>("clip")
        .property<&Animation::play_automatically>("playAutomatically")
        .property<&Animation::playing>("playing")
        .property<&Animation::current>("current")
        .property<&Animation::time, &Animation::set_time>("time")
        .function<&Animation::add_clip>("AddClip", "clip")
        .function<&Animation::find_clip>("FindClip", "name")
        .function<[](Animation& self, std::optional<std::string> name) {
            return self.play(name.value_or(""));
        }>("Play", "name")
        .function<&Animation::stop>("Stop");
}

}  // namespace engine
