#include "ui/toolkit/controls/tweens/tween_height.h"

#include "engine/object/describe.h"
#include "ui/toolkit/controls/tweens/tween_targets.h"
#include "ui/toolkit/wdgt_math.h"

namespace client {

int TweenHeight::value() { return kept_component(mWidget, *this) ? mWidget->height() : 0; }

void TweenHeight::set_value(int value) {
    if (kept_component(mWidget, *this)) mWidget->set_height(value);
}

int TweenHeight::blend(float factor) const {
    return WDGTMath::RoundToInt(WDGTMath::Lerp(float(from), float(to), factor));
}

TweenHeight* TweenHeight::Begin(UIWidget* widget, float duration, int target) {
    return begin<TweenHeight>(widget ? &widget->object() : nullptr, duration, target);
}

void TweenHeight::describe(engine::Describe<TweenHeight>& c) {
    describe_value(c)
        .stored<&TweenHeight::updateTable>("updateTable")
        .property<&TweenHeight::updateTable>("updateTable")
        .function<&Begin>("Begin");
}

}  // namespace client
