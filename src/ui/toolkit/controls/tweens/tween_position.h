// `TweenPosition`: moves its object. An anchored rect is moved by whole pixels, with its anchors.
#pragma once

#include "ui/toolkit/controls/tweens/value_tween.h"

namespace client {

class UIRect;

class TweenPosition : public ValueTween<Vector3> {
public:
    TweenPosition() : ValueTween(Vector3(0)) {}

    bool worldSpace = false;

    Vector3 value() override;
    void set_value(Vector3 value) override;

    static TweenPosition* Begin(SceneObject* object, float duration, Vector3 target,
                                std::optional<bool> worldSpace = {});

    static void describe(engine::Describe<TweenPosition>& c);

private:
    Vector3 blend(float factor) const override;

    std::optional<Ref<UIRect>> mRect;  // looked for once
};

}  // namespace client
