/*
 * Tweens a widget's width in whole pixels, blending in floating point and rounding at each step.
 * The widget is looked up on first use and kept; without one the width reads as 0 and nothing is
 * written.
 */
#include "ui/toolkit/controls/tweens/tween_width.h"

#include "engine/object/describe.h"
#include "ui/toolkit/controls/tweens/tween_targets.h"
#include "ui/toolkit/wdgt_math.h"

namespace client {

int TweenWidth::value() { return kept_component(mWidget, *this) ? mWidget->width() : 0; }

void TweenWidth::set_value(int value) {
    if (kept_component(mWidget, *this)) mWidget->set_width(value);
}

int TweenWidth::blend(float factor) const {
    return WDGTMath::RoundToInt(WDGTMath::Lerp(float(from), float(to), factor));
}

TweenWidth* TweenWidth::Begin(UIWidget* widget, float duration, int target) {
    // A null widget becomes a null object, for which the base's `Begin` gives null.
    return begin<TweenWidth>(widget ? &widget->object() : nullptr, duration, target);
}

void TweenWidth::describe(engine::Describe<TweenWidth>& c) {
    describe_value(c)
        .stored<&TweenWidth::updateTable>("updateTable")
        .property<&TweenWidth::updateTable>("updateTable")
        .function<&Begin>("Begin");
}

}  // namespace client
