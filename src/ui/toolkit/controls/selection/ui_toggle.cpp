#include "ui/toolkit/controls/selection/ui_toggle.h"

#include "engine/animation/animation.h"
#include "engine/animation/animator.h"
#include "engine/application/time.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "ui/toolkit/controls/feedback/active_animation.h"
#include "ui/toolkit/controls/notifications.h"
#include "ui/toolkit/controls/tweens/tween_alpha.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/sprites/ui_sprite.h"

namespace client {
namespace {

constexpr float kFadeTime = 0.15f;

std::uint64_t times_switched_on = 0;
const engine::Reset reset{times_switched_on};

}  // namespace

constinit ChangingList<UIToggle> UIToggle::enabled_ones_{&UIToggle::place_};

std::vector<UIToggle*> UIToggle::list() { return enabled_ones_.members(); }

UIToggle* UIToggle::GetActiveToggle(int group) {
    for (UIToggle* toggle : list()) {
        if (toggle->group == group && toggle->value()) return toggle;
    }
    return nullptr;
}

bool UIToggle::isColliderEnabled() const { return has_enabled_collider(&object()); }

void UIToggle::enable() {
    enabled_ones_.add(this);
    shown_in_ = engine::Time::frame();
    if (mStarted && mIsActive && group != 0) settle_row();
}

void UIToggle::disable() {
    enabled_ones_.remove(this);
    switched_while_hidden_ = false;
}

// One that is switched on while hidden can't tell those that are hidden with it. Other windows and
// pages of its group, which may show for a moment beside it, keep theirs.
void UIToggle::settle_row() {
    const Ref self(this);
    enabled_ones_.walk([&](UIToggle& other) {
        if (!self || !mIsActive || &other == this || other.group != group) return;
        if (!other.mStarted || !other.mIsActive || other.shown_in_ != shown_in_) return;
        if (other.transform().parent() != transform().parent()) return;
        const bool is_newer = switched_on_ > other.switched_on_;
        UIToggle &newer = is_newer ? *this : other, &older = is_newer ? other : *this;
        if (newer.switched_while_hidden_) older.Set(false);
    });
}

void UIToggle::start() {
    startsActive |= std::exchange(startsChecked, false);
    startsActive = startsActive && !is_overruled();
    mIsActive = startsActive;
    mStarted = true;
    if (allows(startsActive)) return change(startsActive, true);
    show(true);  // a refusal keeps the state untold, and doesn't turn it around
}

// What it will start with.
void UIToggle::order(bool state) {
    startsActive = state;
    if (state) switched_on_ = ++times_switched_on;
}

// By one of its group that has yet to start, and was switched on later.
bool UIToggle::is_overruled() const {
    return group != 0 && std::ranges::any_of(list(), [this](const UIToggle* other) {
               return other->group == group && !other->mStarted && other->startsActive &&
                      other->switched_on_ > switched_on_;
           });
}

void UIToggle::OnDestory() {
    onValueChange = nullptr;
    validator = nullptr;
}

void UIToggle::OnClick() {
    if (enabled() && isColliderEnabled() && UICamera::currentTouchID != UICamera::kRightButtonID)
        set_value(!value());
}

void UIToggle::set_value(bool state) {
    if (!mStarted) {
        order(state);
    } else if (state || group == 0 || optionCanBeNone) {
        Set(state);
    }
}

bool UIToggle::allows(bool state) {
    const Ref self(this);
    const Validate asked = validator;
    return (!asked || asked(state)) && self;
}

void UIToggle::Set(bool state) {
    if (!allows(state)) return;
    if (!mStarted) {
        order(state);
        mIsActive = state;
        show(true);
    } else if (mIsActive != state) {
        change(state, instantTween);
    }
}

void UIToggle::change(bool state, bool instant) {
    const Ref self(this);
    if (state && group != 0) {
        enabled_ones_.walk_with_newcomers([this](UIToggle& other) {
            if (&other != this && other.group == group) other.Set(false);
        });
        if (!self) return;
    }
    mIsActive = state;
    if (state) switched_on_ = ++times_switched_on;
    switched_while_hidden_ = state && !enabled_ones_.contains(this);
    show(instant || !object().active());
    if (!current) {
        const AsCurrent notifying(current, this);
        engine::LuaFunction(onValueChange).call(state);
        if (self) execute_or_send(onChange, eventReceiver, functionName, state);
    }
    if (self) animate(instant || !object().active());
}

// By the state that it has now: a notification may have changed it again.
void UIToggle::animate(bool instant) {
    using namespace AnimationOrTween;
    engine::ClipPlayer* player = animator.get();
    if (!player) player = activeAnimation.get();
    ActiveAnimation* const playing =
        ActiveAnimation::Play(player, "", mIsActive ? Direction::Forward : Direction::Reverse,
                              EnableCondition::IgnoreDisabledState);
    if (playing && instant) playing->Finish();
}

void UIToggle::show(bool instant) {
    if (!activeSprite) return;
    const float alpha = mIsActive ? 1 : 0;
    if (instant) {
        if (const auto running = std::exchange(fade_, nullptr)) running->set_enabled(false);
        activeSprite->set_alpha(alpha);
    } else {
        fade_ = TweenAlpha::Begin(&activeSprite->object(), kFadeTime, alpha);
    }
}

void UIToggle::describe(engine::Describe<UIToggle>& c) {
    c.base<UIWidgetContainer>()
        .stored<&UIToggle::checkSprite>("checkSprite")
        .stored<&UIToggle::checkAnimation>("checkAnimation")
        .stored<&UIToggle::eventReceiver>("eventReceiver")
        .stored<&UIToggle::functionName>("functionName")
        .stored<&UIToggle::startsChecked>("startsChecked")
        .property<&UIToggle::list>("list")
        .property<&UIToggle::current>("current")
        .property<&UIToggle::validator>("validator")
        .property<&UIToggle::onValueChange>("onValueChange", "state: boolean")
        .property<&UIToggle::value, &UIToggle::set_value>("value")
        .property<&UIToggle::isColliderEnabled>("isColliderEnabled")
        .function<&UIToggle::GetActiveToggle>("GetActiveToggle", "group")
        .operation<&UIToggle::Set>("Set", "state")
        .handler<&UIToggle::OnClick>("OnClick")
        .setting<&UIToggle::group>("group")
        .setting<&UIToggle::activeSprite>("activeSprite")
        .setting<&UIToggle::activeAnimation>("activeAnimation")
        .setting<&UIToggle::animator>("animator")
        .setting<&UIToggle::startsActive>("startsActive")
        .setting<&UIToggle::instantTween>("instantTween")
        .setting<&UIToggle::optionCanBeNone>("optionCanBeNone")
        .setting<&UIToggle::onChange>("onChange");
}

}  // namespace client
