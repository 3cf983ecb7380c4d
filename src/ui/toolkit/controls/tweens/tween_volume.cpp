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
    if (mSource) enable_source(mSource->volume() > 0.01f);
}

void TweenVolume::enable_source(bool heard) {
    if (heard == mSource->enabled()) return;
    if (heard) {
        mSource->set_enabled(true);
        if (std::exchange(goes_on_, false) && !mSource->playing()) mSource->play();
    } else {
        goes_on_ = mSource->playing();
        const double time = mSource->time();
        mSource->set_enabled(false);
        mSource->set_time(time);
    }
}

TweenVolume* TweenVolume::Begin(SceneObject* object, float duration, float target) {
    return begin<TweenVolume>(object, duration, target);
}

void TweenVolume::describe(engine::Describe<TweenVolume>& c) {
    describe_value(c).function<&Begin>("Begin", "object, duration, target");
}

}  // namespace client
