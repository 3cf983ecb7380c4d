#include "ui/toolkit/controls/tweens/tween_color.h"

#include "engine/color.h"
#include "engine/object/describe.h"
#include "ui/toolkit/ui_widget.h"

namespace client {

Color TweenColor::value() {
    if (const auto* widget =
            static_cast<UIWidget*>(target_.find(object(), engine::class_of<UIWidget>(), true)))
        return widget->color();
    return target_.color().value_or(Color());
}

void TweenColor::set_value(Color value) {
    if (auto* widget =
            static_cast<UIWidget*>(target_.find(object(), engine::class_of<UIWidget>(), true)))
        return widget->set_color(value);
    target_.set_color(value);
}

Color TweenColor::blend(float factor) const {
    return engine::mix(from, to, engine::clamp01(factor));
}

TweenColor* TweenColor::Begin(SceneObject* object, float duration, Color target) {
    return begin<TweenColor>(object, duration, target);
}

void TweenColor::describe(engine::Describe<TweenColor>& c) {
    describe_value(c).function<&Begin>("Begin", "object, duration, target");
}

}  // namespace client
