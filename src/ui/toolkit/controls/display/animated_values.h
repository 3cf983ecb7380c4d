// `AnimatedAlpha`, `AnimatedColor` and `AnimatedWidget`: plain fields for an animation to drive,
// which reach the widget on their object in each late step.
#pragma once

#include "engine/scene/component.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UIRect;
class UIWidget;

class AnimatedAlpha : public engine::Component {
public:
    float alpha = 1;  // of a panel, too

    void late_update() override;
    static void describe(engine::Describe<AnimatedAlpha>& c);

private:
    Ref<UIRect> mRect;
};

class AnimatedColor : public engine::Component {
public:
    Color color{1, 1, 1, 1};

    void late_update() override;
    static void describe(engine::Describe<AnimatedColor>& c);

private:
    Ref<UIWidget> mWidget;
};

class AnimatedWidget : public engine::Component {
public:
    float width = 1, height = 1;

    void late_update() override;
    static void describe(engine::Describe<AnimatedWidget>& c);

private:
    Ref<UIWidget> mWidget;
};

}  // namespace client
