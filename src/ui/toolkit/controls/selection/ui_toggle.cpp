/*
 * Keeps an on/off state and, within a group, switches the others off. Clicks and `set_value` pass
 * through `Set`, which asks the validator and hands a real change to `change`; that clears the
 * group, stores the state, shows it, tells the listeners and animates. Before `start` a wanted
 * state is only noted down, and `start` then settles which one of the group wins. A shared counter
 * stamps each choice, so that toggles hidden together or shown again later can tell which was
 * chosen last. Callbacks may destroy the toggle, so a `Ref` to itself is tested after them.
 */
#include "ui/toolkit/controls/selection/ui_toggle.h"

#include "engine/animation/animation.h"
#include "engine/animation/animator.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "engine/scene/routine.h"
#include "ui/toolkit/controls/feedback/active_animation.h"
#include "ui/toolkit/controls/notifications.h"
#include "ui/toolkit/controls/tweens/tween_alpha.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/sprites/ui_sprite.h"
#include "ui/toolkit/ui_panel.h"

namespace client {
namespace {

constexpr float kFadeTime = 0.15f;

// Counted up before it is used, so a stamp of 0 means never chosen.
std::uint64_t choices_made = 0;
const engine::Reset reset{choices_made};

// Whose own switch hides it; null for one that shows.
SceneObject* hidden_by(const UIToggle& toggle) {
    // Climbs past objects that are switched on themselves, and stops at the nearest one that
    // isn't, which may be the toggle's own.
    Transform* at = &toggle.transform();
    while (at && at->object().active_self()) at = at->parent();
    return at ? &at->object() : nullptr;
}

// A page has a panel, or more of the group.
bool is_cell(const Transform& holder, const UIToggle& toggle) {
    return !holder.object().component<UIPanel>() &&
           std::ranges::none_of(holder.object().components_in_children<UIToggle>(true),
                                [&](const UIToggle* other) {
                                    return other != &toggle && other->group == toggle.group;
                                });
}

// Below one parent: directly, or each in as many cells of its own.
bool side_by_side(const UIToggle& a, const UIToggle& b) {
    const Transform *around_a = a.transform().parent(), *around_b = b.transform().parent();
    // Both climb in step. If a sits in cell C1 and b in C2, both below R, one step takes each to R
    // and they match. If a sits directly below R, R holds b of the same group and is no cell, so
    // they aren't side by side.
    while (around_a != around_b) {
        if (!around_a || !around_b) return false;
        if (!is_cell(*around_a, a) || !is_cell(*around_b, b)) return false;
        around_a = around_a->parent();
        around_b = around_b->parent();
    }
    return true;
}

}  // namespace

constinit ChangingList<UIToggle> UIToggle::enabled_ones_{&UIToggle::place_};

std::vector<UIToggle*> UIToggle::list() { return enabled_ones_.members(); }

UIToggle* UIToggle::GetActiveToggle(int group) {
    // Only enabled toggles are searched. Group 0 gives the first ungrouped one that is on.
    for (UIToggle* toggle : list()) {
        if (toggle->group == group && toggle->value()) return toggle;
    }
    return nullptr;
}

bool UIToggle::isColliderEnabled() const { return has_enabled_collider(&object()); }

void UIToggle::enable() {
    enabled_ones_.add(this);
    // One that hasn't started is left out, because `start` clears the group itself if it comes on.
    if (mStarted && mIsActive && group != 0) start_routine(settle_row());
}

void UIToggle::disable() { enabled_ones_.remove(this); }

// The others of its row that are on, and show as it does, or would with the object that hides it.
std::vector<UIToggle*> UIToggle::rivals() const {
    SceneObject* const hider = hidden_by(*this);
    // `list()` has only the enabled ones, so the rivals of a hidden toggle are looked up below the
    // object that hides it.
    std::vector<UIToggle*> found = hider ? hider->components_in_children<UIToggle>(true) : list();
    std::erase_if(found, [&](const UIToggle* other) {
        return other == this || other->group != group || !other->value() ||
               hidden_by(*other) != hider || !side_by_side(*this, *other);
    });
    return found;
}

// Another may have been switched on while this one was hidden. The frame is for pages that take
// turns, which may both show for a moment.
engine::Routine UIToggle::settle_row() {
    const Ref self(this);
    co_await engine::next_frame();
    for (const Ref<UIToggle> other : rivals()) {
        if (!self || !mIsActive) co_return;
        // The later choice stays on, and with equal stamps this one does. Once this one has gone
        // off, the next round ends the routine.
        if (other) (other->choice_ > choice_ ? *this : *other).Set(false);
    }
}

void UIToggle::start() {
    startsActive |= std::exchange(startsChecked, false);
    startsActive = startsActive && !is_overruled();
    mIsActive = startsActive;
    mStarted = true;
    // Goes to `change` even though `mIsActive` is set already, so that the first state is told
    // too.
    if (allows(startsActive)) return change(startsActive, true);
    show(true);  // a refusal keeps the state untold, and doesn't turn it around
}

// What it will start with.
void UIToggle::order(bool state) {
    startsActive = state;
    if (state) choose();
}

// By one of its group that somebody has chosen later. Those that have started count only within its
// row, and against what was chosen: a layout's first page opens beside the pages of other windows.
bool UIToggle::is_overruled() const {
    // Say A is ordered on with stamp 1 and B with stamp 2, and neither has started. A starts
    // first, finds B wanted and 2 above 1, and so starts off; B then starts on.
    return group != 0 && std::ranges::any_of(list(), [this](const UIToggle* other) {
               return other->group == group && other->value() && other->asked_for_ > asked_for_ &&
                      (!other->mStarted || (asked_for_ > 0 && side_by_side(*this, *other)));
           });
}

void UIToggle::OnDestory() {
    onValueChange = nullptr;
    validator = nullptr;
}

void UIToggle::choose() { choice_ = asked_for_ = ++choices_made; }

void UIToggle::OnClick() {
    if (!enabled() || !isColliderEnabled() ||
        UICamera::currentTouchID == UICamera::kRightButtonID) {
        return;
    }
    // `set_value` would be asked for off here and ignore it, so the tap is stamped directly.
    if (mStarted && mIsActive && !can_go_off()) {
        choose();
    } else {
        set_value(!value());
    }
}

void UIToggle::set_value(bool state) {
    if (!mStarted) {
        order(state);
    } else if (state || can_go_off()) {
        Set(state);
    }
}

bool UIToggle::allows(bool state) {
    const Ref self(this);
    // Copied, since the validator may be replaced or cleared while it runs. If the toggle is
    // destroyed by it, the answer is no.
    const Validate asked = validator;
    return (!asked || asked(state)) && self;
}

void UIToggle::Set(bool state) {
    if (!allows(state)) return;
    if (!mStarted) {
        order(state);
        mIsActive = state;
        show(true);
    } else {
        // Stamped even if it is on already, so the repeated choice counts against its rivals.
        if (state) choose();
        if (mIsActive != state) change(state, instantTween);
    }
}

void UIToggle::change(bool state, bool instant) {
    const Ref self(this);
    if (state && group != 0) {
        // The others go off, and tell so, before this one is on. It goes no deeper, since
        // `Set(false)` doesn't enter this block.
        enabled_ones_.walk_with_newcomers([this](UIToggle& other) {
            if (&other != this && other.group == group) other.Set(false);
        });
        // The walk above covers only enabled toggles; those hidden along with this one are reached
        // through `rivals`.
        if (self && !object().active()) {
            for (const Ref<UIToggle> other : rivals()) {
                if (other) other->Set(false);
            }
        }
        if (!self) return;
    }
    mIsActive = state;
    // Only `choice_` is renewed here, not `asked_for_`: a start isn't somebody's choice, and
    // `is_overruled` must be able to tell them apart.
    if (state) choice_ = ++choices_made;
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
        // A fade still running would go on writing its own alpha over the one set below.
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
