#include "ui/toolkit/controls/tweens/tween_ortho_size.h"

#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "ui/toolkit/controls/tweens/tween_targets.h"

namespace client {

float TweenOrthoSize::value() {
    return kept_component(mCam, *this) ? mCam->orthographic_size() : 0;
}

void TweenOrthoSize::set_value(float value) {
    if (kept_component(mCam, *this)) mCam->set_orthographic_size(value);
}

float TweenOrthoSize::blend(float factor) const { return glm::mix(from, to, factor); }

void TweenOrthoSize::OnUpdate(float factor, bool) {
    const float size = blend(factor);
    const Ref self(this);
    engine::LuaFunction(UpdateEvent).call(size);
    if (self) set_value(size);
}

TweenOrthoSize* TweenOrthoSize::Begin(SceneObject* object, float duration, float target) {
    return begin<TweenOrthoSize>(object, duration, target);
}

void TweenOrthoSize::describe(engine::Describe<TweenOrthoSize>& c) {
    describe_value(c)
        .property<&TweenOrthoSize::UpdateEvent>("UpdateEvent", "size: number")
        .function<&TweenOrthoSize::UpdateCB>("UpdateCB", "callback(size: number)")
        .function<&Begin>("Begin", "object, duration, target");
}

}  // namespace client
