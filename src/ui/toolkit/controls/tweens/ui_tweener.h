// `UITweener`: the base of components that take something from one value to another in time: once,
// over and over, or there and back.
//
//     TweenScale* pop = TweenScale::Begin(window, 0.3f, Vector3(1));
//     pop->method = TweenType::Back_EaseOut;
//     pop->AddOnFinished([] { ... }, true);
//
// A tween runs while it is enabled. `UpdateTweener` steps them all, once in a frame, in the order
// in which they were enabled; one that is enabled meanwhile gets its step too. At its end a `Once`
// tween disables itself and then tells, in this order:
//
//     onFinishedCallBack, onfinishedDelegate            once for each `Play` or `Begin`
//     onFinished, eventReceiver, onfinishedCallBack     unless another's `onFinished` is running
//
// Any of them may play it again, or destroy it.
#pragma once

#include <optional>
#include <string>

#include "core/math/tween.h"
#include "engine/animation/curve.h"
#include "engine/lua/values.h"
#include "ui/toolkit/changing_list.h"
#include "ui/toolkit/input/event_delegate.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UITweener : public engine::Component {
public:
    enum class Style { Once, Loop, PingPong };

    static void UpdateTweener();
    static inline Ref<UITweener> current;  // whose `onFinished` is running

    TweenType method = TweenType::None;  // `None` follows the curve
    std::optional<engine::Curve> animationCurve = engine::Curve::linear(0, 0, 1, 1);
    Style style = Style::Once;
    bool ignoreTimeScale = true;
    float delay = 0, duration = 1;  // seconds
    int tweenGroup = 0;             // `Begin` leaves those of other groups than 0 alone
    bool steeperCurves = false;     // only kept for scripts

    engine::LuaFunction onFinishedCallBack;
    voidDelegate onfinishedDelegate;
    EventDelegate::List onFinished;
    Ref<SceneObject> eventReceiver;  // is sent `callWhenFinished`, with the tween
    std::string callWhenFinished;
    std::function<void(bool forward)> onfinishedCallBack;

    void SetOnFinished(EventDelegate delegate);
    void AddOnFinished(EventDelegate delegate);
    void AddOnFinished(EventDelegate delegate, bool oneShot);
    void RemoveOnFinished(const EventDelegate& delegate);

    float tweenFactor() const { return mFactor; }  // how far it has come, 0 to 1
    void set_tweenFactor(float factor);
    float amountPerDelta() const;  // of that in a second; negative in reverse
    int direction() const { return reverse_ ? -1 : 1; }

    // These go on from where it is.
    virtual void Play(bool forward);
    void PlayForward() { Play(true); }
    void PlayReverse() { Play(false); }
    void Toggle();
    void ResetToBeginning();  // of the direction that it has

    void Sample(float factor, bool finished);  // writes the value for that factor, eased
    void OnFinishExcute();

    virtual void SetStartToCurrentValue() {}
    virtual void SetEndToCurrentValue() {}

    // The object's tween of that kind, or a new one, set to run forward once from its beginning.
    // Only `method`, `delay` and the callbacks stay as they were. Null without an object.
    template <typename T>
    static T* Begin(SceneObject* object, float duration) {
        return static_cast<T*>(Begin(object, engine::class_of<T>(), duration));
    }

    void awake() override { callbackExcute = false; }
    void enable() override;
    void disable() override;
    void end() override { onFinishedCallBack = nullptr; }

    static void describe(engine::Describe<UITweener>& c);

protected:
    UITweener() = default;

    virtual void OnUpdate(float factor, bool finished) = 0;
    float eased(float factor) const;
    void jump_if_instant();  // without a duration: to its end at once, and nobody is told

private:
    static UITweener* Begin(SceneObject* object, const engine::ClassInfo& type, float duration);
    void UpdateSelf();
    void tell_delegates();

    static ChangingList<UITweener> tweenerList;
    ListPlace place_ = 0;
    std::optional<double> mStartTime;
    float mFactor = 0;
    bool reverse_ = false;
    bool callbackExcute = false, inCallback = false;
    int stackDepth = 0;
    std::uint32_t mFrameCount = ~0u;  // of its last step
    EventDelegate::List mTemp;        // `onFinished`, while it runs
};

}  // namespace client
