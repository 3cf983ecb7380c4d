/*
 * Copies plain fields to the rect or widget on the same object in the late step. The copy is made
 * whether or not the field has changed, so a colour, alpha or size that something else set earlier
 * in the step is overwritten.
 */
#include "ui/toolkit/controls/display/animated_values.h"

#include "engine/object/describe.h"
#include "ui/toolkit/controls/tweens/tween_targets.h"
#include "ui/toolkit/tools/wdgt_math.h"

namespace client {

void AnimatedAlpha::late_update() {
    if (UIRect* const rect = kept_component(mRect, *this)) rect->set_alpha(alpha);
}

void AnimatedAlpha::describe(engine::Describe<AnimatedAlpha>& c) {
    c.base<Component>().stored<&AnimatedAlpha::alpha>("alpha");
}

void AnimatedColor::late_update() {
    if (UIWidget* const widget = kept_component(mWidget, *this)) widget->set_color(color);
}

void AnimatedColor::describe(engine::Describe<AnimatedColor>& c) {
    c.base<Component>().stored<&AnimatedColor::color>("color");
}

void AnimatedWidget::late_update() {
    UIWidget* const widget = kept_component(mWidget, *this);
    if (!widget) return;
    // An animation passes through fractions, but the size is set in whole units: 99.6 becomes 100.
    widget->set_width(WDGTMath::RoundToInt(width));
    widget->set_height(WDGTMath::RoundToInt(height));
}

void AnimatedWidget::describe(engine::Describe<AnimatedWidget>& c) {
    c.base<Component>().stored<&AnimatedWidget::width>("width").stored<&AnimatedWidget::height>(
        "height");
}

}  // namespace client
