// `TweenHeight`: changes the height of its object's widget.
#pragma once

#include "ui/toolkit/controls/tweens/value_tween.h"

namespace client {

class UIWidget;

class TweenHeight : public ValueTween<int> {
public:
    TweenHeight() : ValueTween(100) {}

    bool updateTable = false;  // the table above it lays itself out anew with each step

    int value() override;
    void set_value(int value) override;

    static TweenHeight* Begin(UIWidget* widget, float duration, int target);

    static void describe(engine::Describe<TweenHeight>& c);

private:
    int blend(float factor) const override;

    Ref<UIWidget> mWidget;
};

}  // namespace client
