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

    static TweenScale* Begin(SceneObject* object, float duration, Vector3 target);

    static void describe(engine::Describe<TweenScale>& c);

private:
    Vector3 blend(float factor) const override;

    Ref<UITable> mTable;
};

}  // namespace client
