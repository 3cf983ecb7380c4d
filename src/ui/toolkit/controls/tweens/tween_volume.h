// `TweenVolume`: fades its object's audio source, which is enabled only while it can be heard. Its
// clip is held meanwhile.
#pragma once

#include "ui/toolkit/controls/tweens/value_tween.h"

namespace engine {
class AudioSource;
}

namespace client {

class TweenVolume : public ValueTween<float> {
public:
    TweenVolume() : ValueTween(1) {}

    float value() override;
    void set_value(float value) override;

    static TweenVolume* Begin(SceneObject* object, float duration, float target);

    static void describe(engine::Describe<TweenVolume>& c);

private:
    float blend(float factor) const override;
    void OnUpdate(float factor, bool finished) override;

    Ref<engine::AudioSource> mSource;
};

}  // namespace client
