#include "ui/toolkit/controls/tweens/tween_alpha.h"

#include "engine/color.h"
#include "engine/object/describe.h"
#include "ui/toolkit/ui_rect.h"

namespace client {

float TweenAlpha::value() {
    if (const auto* rect = static_cast<UIRect*>(target_.find(object(), engine::class_of<UIRect>())))
        return rect->alpha();
    return target_.color().value_or(Color()).a;
}

void TweenAlpha::set_value(float value) {
    if (auto* rect = static_cast<UIRect*>(target_.find(object(), engine::class_of<UIRect>())))
        return rect->set_alpha(value);
    if (const auto color = target_.color())
        target_.set_color({color->r, color->g, color->b, value});
}

float TweenAlpha::blend(float factor) const { return glm::mix(from, to, engine::clamp01(factor)); }

TweenAlpha* TweenAlpha::Begin(SceneObject* object, float duration, float target) {
    return begin<TweenAlpha>(object, duration, target);
}

void TweenAlpha::describe(engine::Describe<TweenAlpha>& c) {
    describe_value(c).function<&Begin>("Begin", "object, duration, target");
}

}  // namespace client
