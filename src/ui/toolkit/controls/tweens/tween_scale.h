// `TweenScale`: scales its object.
#pragma once

#include "ui/toolkit/controls/tweens/value_tween.h"

namespace client {

class UITable;

class TweenScale : public ValueTween<Vector3> {
public:
    TweenScale() : ValueTween(Vector3(1)) {}

    bool updateTable = false;  // the table above it lays itself out anew with each step

    Vector3 value() override;
    void set_value(Vector3 value) override;

    // How a pressed thing answers: it shrinks, and when it is let go springs back to its own size.
    static constexpr float kShrinkTime = 0.1f;
    void shrink(Vector3 pressed);
    void spring_back();
    void rest();  // has its own size at once, and tells nobody

    static TweenScale* Begin(SceneObject* object, float duration, Vector3 target);

    static void describe(engine::Describe<TweenScale>& c);

private:
    Vector3 blend(float factor) const override;

    Ref<UITable> mTable;
};

}  // namespace client
