// `TweenColor`: tints its object's widget, or what else `TintTarget` finds.
#pragma once

#include "ui/toolkit/controls/tweens/tween_targets.h"
#include "ui/toolkit/controls/tweens/value_tween.h"

namespace client {

class TweenColor : public ValueTween<Color> {
public:
    TweenColor() : ValueTween({1, 1, 1, 1}) {}

    Color value() override;
    void set_value(Color value) override;

    static TweenColor* Begin(SceneObject* object, float duration, Color target);

    static void describe(engine::Describe<TweenColor>& c);

private:
    Color blend(float factor) const override;

    TintTarget target_;
};

}  // namespace client
