#include "ui/toolkit/controls/tweens/tween_fov.h"

#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "ui/toolkit/controls/tweens/tween_targets.h"

namespace client {

float TweenFOV::value() { return kept_component(mCam, *this) ? mCam->field_of_view() : 0; }

void TweenFOV::set_value(float value) {
    if (kept_component(mCam, *this)) mCam->set_field_of_view(value);
}

float TweenFOV::blend(float factor) const { return glm::mix(from, to, factor); }

TweenFOV* TweenFOV::Begin(SceneObject* object, float duration, float target) {
    return begin<TweenFOV>(object, duration, target);
}

void TweenFOV::describe(engine::Describe<TweenFOV>& c) {
    describe_value(c).function<&Begin>("Begin", "object, duration, target");
}

}  // namespace client
