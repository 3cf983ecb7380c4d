/*
 * Plays a clip forwards or backwards on either kind of player and announces its end. Play disables
 * the player and records the direction, and update then steps it by hand in unscaled time until it
 * arrives at the end for that direction. Arriving disables this component, notifies the listeners
 * and may deactivate the object. Listeners and activation can run other code, so references are
 * checked again afterwards.
 */
#include "ui/toolkit/controls/feedback/active_animation.h"

#include <algorithm>

#include "engine/animation/animation.h"
#include "engine/animation/animator.h"
#include "engine/application/time.h"
#include "engine/finite.h"
#include "engine/object/describe.h"
#include "ui/toolkit/controls/notifications.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {
namespace {

using engine::Animation, engine::Animator, engine::ClipPlayer;

// How far into its clip a player is, 0 to 1.
struct Progress {
    float share = 0;
    bool loops = false;
    bool has_length = false;
};

Progress progress_of(ClipPlayer* player) {
    if (const auto* animator = engine::as<Animator>(player)) {
        const engine::AnimatorState state = animator->state();
        return {engine::clamp01(state.normalized_time), state.loop, state.length > 0};
    }
    const auto* const animation = engine::as<Animation>(player);
    const engine::AnimationClip* const clip = animation ? animation->current() : nullptr;
    // Without a clip of some length the result has no length, which arrived takes as finished.
    if (!clip || clip->length() <= 0) return {};
    // Time becomes a share: 0.5 s into a clip of 2 s is 0.25.
    return {animation->time() / clip->length(), clip->loop(), true};
}

// Makes it the player's clip. Gives how far that was, if it was its clip already.
std::optional<float> choose_clip(ClipPlayer& player, std::string_view name) {
    // Read before playing, which may change the position.
    const float share = progress_of(&player).share;
    bool same = false;
    if (auto* animator = engine::as<Animator>(&player)) {
        // An empty name means the current state, so it counts as the same clip.
        same = name.empty() || animator->state().name == name;
        animator->play(name, 0);
    } else if (auto* animation = engine::as<Animation>(&player)) {
        same = animation->current() == animation->find_clip(name);
        animation->play(name);
    }
    return same ? std::optional(share) : std::nullopt;
}

}  // namespace

ActiveAnimation* ActiveAnimation::Play(ClipPlayer* player, std::string_view clipName,
                                       Direction playDirection, EnableCondition enableBeforePlay,
                                       DisableCondition disableCondition) {
    if (!player) return nullptr;
    const std::string name(clipName);  // waking the object may run anything
    const Ref<ClipPlayer> alive = player;
    SceneObject& object = player->object();
    if (!object.active() && enableBeforePlay == EnableCondition::DoNothing) return nullptr;
    player->set_enabled(false);
    if (!object.active() && enableBeforePlay == EnableCondition::EnableThenPlay) {
        WDGTTools::SetActive(&object, true);
        if (!alive) return nullptr;
    }

    auto* self = object.component<ActiveAnimation>();
    if (!self) self = object.add_component<ActiveAnimation>();
    if (!self) return nullptr;
    // Toggle reverses a run that last went forward; after anything else it goes forward.
    const bool forward = playDirection == Direction::Toggle
                             ? self->mLastDirection != Direction::Forward
                             : playDirection != Direction::Reverse;
    self->mLastDirection = forward ? Direction::Forward : Direction::Reverse;
    self->mDisableDirection = disableCondition;
    self->player_ = player;
    self->set_enabled(true);
    // The direction is applied in update, so a negative speed here would turn it round twice.
    player->set_speed(std::abs(player->speed()));

    const std::optional<float> share = choose_clip(*player, name);
    const bool turns_round = std::exchange(self->under_way_, true);
    // The same clip goes on from where it was if a run was under way or it stood between its ends:
    // turned round at 0.3, it plays from 0.3 back to 0. A finished one goes through Reset instead.
    if (share && (turns_round || (*share > 0 && *share < 1))) {
        self->show(*share);
    } else {
        self->Reset();
    }
    return self;
}

void ActiveAnimation::show(float share) {
    if (auto* animator = engine::as<Animator>(player_.get())) {
        animator->play("", 0, share);
    } else if (auto* animation = engine::as<Animation>(player_.get());
               animation && animation->current()) {
        // Animation counts in seconds, so the share is multiplied by the length; the animator
        // above takes the share itself.
        animation->set_time(share * animation->current()->length());
    }
    if (player_) player_->step(0);
}

bool ActiveAnimation::arrived() const {
    const Progress progress = progress_of(player_.get());
    const auto* const animation = engine::as<Animation>(player_.get());
    if (!progress.has_length || (animation && !animation->playing())) return true;
    // A looping clip never arrives by its position. The exact comparison relies on the share
    // stopping at 0 or 1, as the clamp ensures for an animator.
    return !progress.loops && progress.share == (mLastDirection == Direction::Forward ? 1 : 0);
}

void ActiveAnimation::update() {
    if (player_) player_->step(engine::Time::unscaled_delta() * float(mLastDirection));
    if (!arrived()) return;
    if (auto* animation = engine::as<Animation>(player_.get())) animation->stop();
    // Disabled before the listeners run, so that one of them can call Play and leave it enabled.
    set_enabled(false);
    // Cleared before notifying, so each run is announced once and a run begun by a listener can be
    // told apart below.
    if (!std::exchange(under_way_, false)) return;

    const Ref<ActiveAnimation> alive = this;
    const AsCurrent notifying(current, this);
    EventDelegate::Execute(onFinished);
    if (alive && eventReceiver && !callWhenFinished.empty()) {
        eventReceiver->send_message(std::string(callWhenFinished));
    }
    // Stays active if a listener began a new run. The two enums are compared by number, so the
    // condition matches only the direction just played.
    if (alive && !under_way_ && int(mDisableDirection) == int(mLastDirection)) {
        WDGTTools::SetActive(&object(), false);
    }
}

void ActiveAnimation::describe(engine::Describe<ActiveAnimation>& c) {
    c.base<Component>()
        .stored<&ActiveAnimation::onFinished>("onFinished")
        .stored<&ActiveAnimation::eventReceiver>("eventReceiver")
        .stored<&ActiveAnimation::callWhenFinished>("callWhenFinished")
        .handler<&ActiveAnimation::Finish>("Finish")
        .handler<&ActiveAnimation::Reset>("Reset");
}

}  // namespace client
