// `TweenAlpha`: fades its object's rect, or what else `TintTarget` finds.
#pragma once

#include "ui/toolkit/controls/tweens/tween_targets.h"
#include "ui/toolkit/controls/tweens/value_tween.h"

namespace client {

class TweenAlpha : public ValueTween<float> {
public:
    TweenAlpha() : ValueTween(1) {}

    float value() override;
    void set_value(float value) override;

    static TweenAlpha* Begin(SceneObject* object, float duration, float target);

    static void describe(engine::Describe<TweenAlpha>& c);

private:
    float blend(float factor) const override;

    TintTarget target_;
};

}  // namespace client
