/*
 * Fades an audio source between two volumes and marks it heard or not after each step. The source
 * is looked up by `value` or `set_value`, and kept.
 */
#include "ui/toolkit/controls/tweens/tween_volume.h"

#include "engine/audio/audio_source.h"
#include "engine/object/describe.h"
#include "ui/toolkit/controls/tweens/tween_targets.h"

namespace client {

float TweenVolume::value() { return kept_component(mSource, *this) ? mSource->volume() : 0; }

void TweenVolume::set_value(float value) {
    if (kept_component(mSource, *this)) mSource->set_volume(value);
}

float TweenVolume::blend(float factor) const { return glm::mix(from, to, factor); }

void TweenVolume::OnUpdate(float factor, bool finished) {
    ValueTween::OnUpdate(factor, finished);
    // Runs after the base has written the volume, so the test sees the new one: 0.02 is heard,
    // 0.005 is not.
    if (mSource) mSource->set_heard(mSource->volume() > 0.01f);
}

TweenVolume* TweenVolume::Begin(SceneObject* object, float duration, float target) {
    return begin<TweenVolume>(object, duration, target);
}

void TweenVolume::describe(engine::Describe<TweenVolume>& c) {
    describe_value(c).function<&Begin>("Begin", "object, duration, target");
}

}  // namespace client
