// `TweenRotation`: turns its object, between two sets of Euler angles.
#pragma once

#include "ui/toolkit/controls/tweens/ui_tweener.h"

namespace client {

class TweenRotation : public UITweener {
public:
    Vector3 from{0}, to{0};
    bool quaternionLerp = false;  // the shortest way; else angle by angle, which can spin

    Quaternion value() const;
    void set_value(Quaternion rotation);

    void SetStartToCurrentValue() override { from = engine::to_euler(value()); }
    void SetEndToCurrentValue() override { to = engine::to_euler(value()); }
    void SetCurrentValueToStart() { set_value(engine::from_euler(from)); }
    void SetCurrentValueToEnd() { set_value(engine::from_euler(to)); }

    static TweenRotation* Begin(SceneObject* object, float duration, Quaternion target);

    static void describe(engine::Describe<TweenRotation>& c);

private:
    void OnUpdate(float factor, bool finished) override;
};

}  // namespace client
