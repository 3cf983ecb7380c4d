/*
 * Steps the running tweens and tells their listeners at the end. Enabling puts a tween in
 * `tweenerList`; `UpdateTweener` walks it, and `UpdateSelf` moves `mFactor`, wraps or clamps it
 * and hands it to `Sample`, which eases it for the kind's `OnUpdate`. A finished `Once` tween goes
 * on to `OnFinishExcute`. The static `current` is shared between tweens, so while one runs its
 * `onFinished`, another that ends inside it holds its delegates back.
 */
#include "ui/toolkit/controls/tweens/ui_tweener.h"

#include <cmath>

#include "core/log/vlog.h"
#include "engine/application/time.h"
#include "engine/finite.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "ui/toolkit/bridge/ui_helper.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {
namespace {

using engine::Time;

// Starts at a number that the first frames do not have, so the first pass is not skipped.
std::uint32_t currentFrame = ~0u;  // of the last pass
const engine::Reset reset{currentFrame};

// Rounds down, so -0.25 gives 0.75; an infinite or undefined factor gives 0 rather than spreading.
float fraction(float factor) { return std::isfinite(factor) ? factor - std::floor(factor) : 0; }

}  // namespace

constinit ChangingList<UITweener> UITweener::tweenerList{&UITweener::place_};

void UITweener::enable() { tweenerList.add(this); }

void UITweener::disable() {
    // The delay is counted afresh when the tween is enabled again.
    mStartTime.reset();
    tweenerList.remove(this);
}

void UITweener::UpdateTweener() {
    if (std::exchange(currentFrame, Time::frame()) == Time::frame()) return;
    tweenerList.walk_with_newcomers([](UITweener& tween) { tween.UpdateSelf(); });
}

void UITweener::UpdateSelf() {
    // Should the walk meet it twice in a frame, say after it was enabled again, it still moves
    // once.
    if (std::exchange(mFrameCount, Time::frame()) == Time::frame()) return;
    const double now = ignoreTimeScale ? Time::unscaled_now() : Time::now();
    if (!mStartTime) mStartTime = now + delay;
    if (now < *mStartTime) return;

    const float delta = ignoreTimeScale ? Time::unscaled_delta() : Time::delta();
    if (delta > 0) mFactor += delta * amountPerDelta();
    const bool beyond = mFactor > 1 || mFactor < 0;
    if (style == Style::Loop && mFactor > 1) {
        mFactor = fraction(mFactor);
    } else if (style == Style::PingPong && beyond) {
        // Forward, 1.25 turns back to 0.75; in reverse, -0.25 turns to 0.25.
        mFactor = mFactor > 1 ? 1 - fraction(mFactor) : fraction(-mFactor);
        reverse_ = !reverse_;
    }
    if (style != Style::Once || (duration != 0 && !beyond)) return Sample(mFactor, false);

    // One without a duration ends in its first frame, however short that is.
    mFactor = duration == 0 ? float(!reverse_) : engine::clamp01(mFactor);
    // `OnUpdate` may lead to the tween's destruction, so its members are not touched again until
    // this is tested.
    const Ref self(this);
    Sample(mFactor, true);
    if (self) OnFinishExcute();
}

float UITweener::eased(float factor) const {
    if (method != TweenType::None || !animationCurve) return Tween::tweenTo(factor, method);
    return animationCurve->evaluate(engine::clamp01(factor));
}

void UITweener::Sample(float factor, bool finished) { OnUpdate(eased(factor), finished); }

void UITweener::OnFinishExcute() {
    // Comes first, so that a callback which plays the tween again is not undone.
    set_enabled(false);
    // The first call does not count. Calls nested in its callbacks bring the depth to 1, then 2,
    // and the third is cut off before it tells anybody.
    if (inCallback && ++stackDepth >= 3) {
        if (!UIHelper::doLuaString) return;
        return UIHelper::doLuaString(
            "VLog.LuaLog(1, '[Key path! error!] In UITweener , there are infinite loop Possible, "
            "break callback!' .. debug.traceback())");
    }
    inCallback = true;
    // Set before the calls: a `Play` from within clears it again, and the next end tells them once
    // more.
    if (!std::exchange(callbackExcute, true)) {
        // Both are called through copies, so a callback may replace the member it came from.
        engine::LuaFunction(onFinishedCallBack).call();
        if (const voidDelegate callback = onfinishedDelegate) callback();
    }
    if (!current) {
        tell_delegates();
        if (const auto callback = onfinishedCallBack) callback(!reverse_);
    }
    stackDepth = 0;
    inCallback = false;
}

void UITweener::tell_delegates() {
    current = this;
    // The list is set aside while it runs, so delegates may add to `onFinished`; afterwards the
    // lasting ones go back behind the newcomers.
    mTemp = std::exchange(onFinished, {});
    EventDelegate::Execute(mTemp);
    for (EventDelegate& delegate : std::exchange(mTemp, {})) {
        if (!delegate.oneShot) EventDelegate::Add(onFinished, std::move(delegate));
    }
    if (eventReceiver && !callWhenFinished.empty()) {
        eventReceiver->send_message(std::string(callWhenFinished), current);
    }
    current = nullptr;
}

void UITweener::SetOnFinished(EventDelegate delegate) {
    EventDelegate::Set(onFinished, std::move(delegate));
}

void UITweener::AddOnFinished(EventDelegate delegate) {
    EventDelegate::Add(onFinished, std::move(delegate));
}

void UITweener::AddOnFinished(EventDelegate delegate, bool oneShot) {
    EventDelegate::Add(onFinished, std::move(delegate), oneShot);
}

void UITweener::RemoveOnFinished(const EventDelegate& delegate) {
    const EventDelegate unwanted = delegate;  // it may be one of the entries
    EventDelegate::Remove(onFinished, unwanted);
    // Without this, an entry removed during the run would be put back after it.
    EventDelegate::Remove(mTemp, unwanted);
}

void UITweener::set_tweenFactor(float factor) { mFactor = engine::clamp01(factor); }

float UITweener::amountPerDelta() const {
    // A duration of 0.25 s gives 4 a second, so a frame of 0.05 s moves the factor by 0.2.
    return (duration > 0 ? 1 / duration : 1000) * float(direction());
}

void UITweener::Play(bool forward) {
    callbackExcute = false;
    reverse_ = !forward;
    set_enabled(true);
}

void UITweener::Toggle() {
    // At factor 0 it goes forward, whichever way it went before. `callbackExcute` stays as it is,
    // so callbacks already told in this play are not told again.
    reverse_ = mFactor > 0 && !reverse_;
    set_enabled(true);
}

void UITweener::ResetToBeginning() {
    callbackExcute = false;
    mStartTime.reset();
    mFactor = reverse_ ? 1 : 0;
    // Shows the starting value at once, without enabling the tween.
    Sample(mFactor, false);
}

UITweener* UITweener::Begin(SceneObject* object, const engine::ClassInfo& type, float duration) {
    if (!object) return nullptr;
    const auto& all = object->all_components();
    const auto free = std::ranges::find_if(all, [&type](Component* one) {
        return one->is(type) && static_cast<UITweener*>(one)->tweenGroup == 0;
    });
    auto* const tween =
        static_cast<UITweener*>(free != all.end() ? *free : object->add_component(type));
    if (!tween) {
        VLog::Log("Unable to add {0} to {1}", type.name(), WDGTTools::GetHierarchy(object));
        return nullptr;
    }
    tween->mStartTime.reset();
    tween->duration = duration;
    tween->mFactor = 0;
    tween->style = Style::Once;
    tween->animationCurve = engine::Curve::linear(0, 0, 1, 1);
    tween->eventReceiver = nullptr;
    tween->callWhenFinished.clear();
    // Named with its class to pass by an override of the virtual `Play`.
    tween->UITweener::Play(true);
    return tween;
}

void UITweener::jump_if_instant() {
    if (duration > 0) return;
    // Goes past `OnFinishExcute`, where the callbacks are. The kind still sees `finished`, so a
    // `TweenTransform` takes its new parent here too.
    Sample(1, true);
    set_enabled(false);
}

void UITweener::describe(engine::Describe<UITweener>& c) {
    c.base<Component>()
        .stored<&UITweener::method>("method")
        .stored<&UITweener::style>("style")
        .stored<&UITweener::animationCurve>("animationCurve")
        .stored<&UITweener::ignoreTimeScale>("ignoreTimeScale")
        .stored<&UITweener::delay>("delay")
        .stored<&UITweener::duration>("duration")
        .stored<&UITweener::steeperCurves>("steeperCurves")
        .stored<&UITweener::tweenGroup>("tweenGroup")
        .stored<&UITweener::eventReceiver>("eventReceiver")
        .stored<&UITweener::callWhenFinished>("callWhenFinished")
        .stored<&UITweener::onFinished>("onFinished")
        .property<&UITweener::method>("method")
        .property<&UITweener::style>("style")
        .property<&UITweener::animationCurve>("animationCurve")
        .property<&UITweener::ignoreTimeScale>("ignoreTimeScale")
        .property<&UITweener::delay>("delay")
        .property<&UITweener::duration>("duration")
        .property<&UITweener::steeperCurves>("steeperCurves")
        .property<&UITweener::tweenGroup>("tweenGroup")
        .property<&UITweener::eventReceiver>("eventReceiver")
        .property<&UITweener::callWhenFinished>("callWhenFinished")
        .property<&UITweener::onFinishedCallBack>("onFinishedCallBack", "")
        .property<&UITweener::amountPerDelta>("amountPerDelta")
        .property<&UITweener::direction>("direction")
        .property<&UITweener::tweenFactor, &UITweener::set_tweenFactor>("tweenFactor")
        .function<&UITweener::UpdateTweener>("UpdateTweener")
        .operation<&UITweener::PlayForward>("PlayForward")
        .operation<&UITweener::PlayReverse>("PlayReverse")
        .operation<&UITweener::ResetToBeginning>("ResetToBeginning")
        .operation<&UITweener::Toggle>("Toggle")
        .handler<&UITweener::Play>("Play")
        .handler<&UITweener::SetStartToCurrentValue>("SetStartToCurrentValue")
        .handler<&UITweener::SetEndToCurrentValue>("SetEndToCurrentValue")
        .enumeration<Style>(
            "Style", {{"Once", Style::Once}, {"Loop", Style::Loop}, {"PingPong", Style::PingPong}})
        .function<[](UITweener& tween, std::optional<bool> forward) {
            // A script that leaves `forward` out plays it forward.
            tween.Play(forward.value_or(true));
        }>("Play", "forward");
}

}  // namespace client
