// `TweenOrthoSize`: changes how much its object's orthographic camera sees.
#pragma once

#include "ui/toolkit/controls/tweens/value_tween.h"

namespace client {

class TweenOrthoSize : public ValueTween<float> {
public:
    TweenOrthoSize() : ValueTween(1) {}

    engine::LuaFunction UpdateEvent;  // gets each step's size before the camera does
    void UpdateCB(engine::LuaFunction function) { UpdateEvent = std::move(function); }

    float value() override;
    void set_value(float value) override;

    static TweenOrthoSize* Begin(SceneObject* object, float duration, float target);

    static void describe(engine::Describe<TweenOrthoSize>& c);

private:
    float blend(float factor) const override;
    void OnUpdate(float factor, bool finished) override;

    Ref<Camera> mCam;
};

}  // namespace client
