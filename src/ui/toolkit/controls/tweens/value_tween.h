// `ValueTween`: a tween of one value, from `from` to `to`. A kind of tween only says how that value
// is read, written and blended.
//
// What a tween changes is looked up on its object when first needed, and kept. Without it, nothing
// is written.
#pragma once

#include "ui/toolkit/controls/tweens/ui_tweener.h"

namespace client {

template <typename T>
class ValueTween : public UITweener {
public:
    T from, to;

    virtual T value() = 0;
    virtual void set_value(T value) = 0;

    void SetStartToCurrentValue() override { from = value(); }
    void SetEndToCurrentValue() override { to = value(); }
    void SetCurrentValueToStart() { set_value(from); }
    void SetCurrentValueToEnd() { set_value(to); }

protected:
    explicit ValueTween(T both) : from(both), to(both) {}

    virtual T blend(float factor) const = 0;
    void OnUpdate(float factor, bool) override { set_value(blend(factor)); }

    // From the value that it has now. Without a duration it is there at once.
    void head_for(T target) {
        from = value();
        to = target;
        jump_if_instant();
    }
    template <typename Kind>
    static Kind* begin(SceneObject* object, float duration, T target) {
        Kind* const tween = UITweener::Begin<Kind>(object, duration);
        if (tween) tween->head_for(target);
        return tween;
    }

    template <typename Kind>
    static engine::Describe<Kind>& describe_value(engine::Describe<Kind>& c) {
        return c.template base<UITweener>()
            .template stored<&Kind::from>("from")
            .template stored<&Kind::to>("to")
            .template property<&Kind::from>("from")
            .template property<&Kind::to>("to")
            .template property<&Kind::value, &Kind::set_value>("value")
            .template function<&Kind::SetStartToCurrentValue>("SetStartToCurrentValue")
            .template function<&Kind::SetEndToCurrentValue>("SetEndToCurrentValue")
            .template function<&Kind::SetCurrentValueToStart>("SetCurrentValueToStart")
            .template function<&Kind::SetCurrentValueToEnd>("SetCurrentValueToEnd")
            .template handler<&Kind::SetCurrentValueToStart>("SetCurrentValueToStart")
            .template handler<&Kind::SetCurrentValueToEnd>("SetCurrentValueToEnd");
    }
};

}  // namespace client
