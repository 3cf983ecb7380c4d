// `TweenWidth`, `TweenHeight`: change one side of their object's widget, in whole pixels.
#pragma once

#include "ui/toolkit/controls/tweens/value_tween.h"

namespace client {

class UITable;
class UIWidget;

class SizeTween : public ValueTween<int> {
public:
    bool updateTable = false;  // the table above it lays itself out anew with each step

    int value() override;
    void set_value(int value) override;

protected:
    explicit SizeTween(bool across) : ValueTween(100), across_(across) {}

    template <typename Kind>
    static void describe_size(engine::Describe<Kind>& c);

private:
    int blend(float factor) const override;

    const bool across_;
    Ref<UIWidget> mWidget;
    Ref<UITable> mTable;
};

class TweenWidth : public SizeTween {
public:
    TweenWidth() : SizeTween(true) {}
    static TweenWidth* Begin(UIWidget* widget, float duration, int width);
    static void describe(engine::Describe<TweenWidth>& c);
};

class TweenHeight : public SizeTween {
public:
    TweenHeight() : SizeTween(false) {}
    static TweenHeight* Begin(UIWidget* widget, float duration, int height);
    static void describe(engine::Describe<TweenHeight>& c);
};

}  // namespace client
