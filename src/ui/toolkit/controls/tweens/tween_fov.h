// `TweenFOV`: changes the field of view of its object's camera.
#pragma once

#include "ui/toolkit/controls/tweens/value_tween.h"

namespace client {

class TweenFOV : public ValueTween<float> {
public:
    TweenFOV() : ValueTween(45) {}

    float value() override;
    void set_value(float value) override;

    static TweenFOV* Begin(SceneObject* object, float duration, float target);

    static void describe(engine::Describe<TweenFOV>& c);

private:
    float blend(float factor) const override;

    Ref<Camera> mCam;
};

}  // namespace client
