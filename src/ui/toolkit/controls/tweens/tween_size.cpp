/*
 * Tweens the width or the height of a widget in whole pixels. Both kinds share `SizeTween`, where
 * `across_` picks the side. `value` and `set_value` each look the widget up through
 * `kept_component`, so either may come first, and the table above follows if asked.
 */
#include "ui/toolkit/controls/tweens/tween_size.h"

#include "engine/object/describe.h"
#include "ui/toolkit/controls/layout/ui_table.h"
#include "ui/toolkit/controls/tweens/tween_targets.h"
#include "ui/toolkit/tools/wdgt_math.h"

namespace client {

int SizeTween::value() {
    // Without a widget the size reads as 0, and `set_value` below writes nothing.
    if (!kept_component(mWidget, *this)) return 0;
    return across_ ? mWidget->width() : mWidget->height();
}

void SizeTween::set_value(int value) {
    if (!kept_component(mWidget, *this)) return;
    across_ ? mWidget->set_width(value) : mWidget->set_height(value);
    updateTable = updateTable && UITable::reposition_above(*this, mTable);
}

int SizeTween::blend(float factor) const {
    // From 100 to 103 at a factor of 0.25 gives 100.75, which becomes 101.
    return WDGTMath::RoundToInt(WDGTMath::Lerp(float(from), float(to), factor));
}

template <typename Kind>
void SizeTween::describe_size(engine::Describe<Kind>& c) {
    describe_value(c)
        .template stored<&Kind::updateTable>("updateTable")
        .template property<&Kind::updateTable>("updateTable")
        .template function<&Kind::Begin>("Begin", "widget, duration, size");
}

TweenWidth* TweenWidth::Begin(UIWidget* widget, float duration, int width) {
    // Tested first, as `object()` needs a widget; no tween is added then.
    return widget ? begin<TweenWidth>(&widget->object(), duration, width) : nullptr;
}

TweenHeight* TweenHeight::Begin(UIWidget* widget, float duration, int height) {
    return widget ? begin<TweenHeight>(&widget->object(), duration, height) : nullptr;
}

void TweenWidth::describe(engine::Describe<TweenWidth>& c) { describe_size(c); }
void TweenHeight::describe(engine::Describe<TweenHeight>& c) { describe_size(c); }

}  // namespace client
