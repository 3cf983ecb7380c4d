// `UIStretch`: the older way of sizing. It gives its object's widget, or else its panel's clip
// region, or else its scale, the size of a container, or without one of the camera's view.
#pragma once

#include "engine/scene/component.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UIStretch : public engine::Component {
public:
    enum class Style {
        None,
        Horizontal,
        Vertical,
        Both,
        BasedOnHeight,            // both sides are shares of the container's height
        FillKeepingRatio,         // covers it, in the shape of `initialSize`
        FitInternalKeepingRatio,  // fits into it, in that shape
    };

    Ref<Camera> uiCamera;  // that of its layer, unless set
    Ref<SceneObject> container;
    Style style = Style::None;
    Vector2 relativeSize{1}, initialSize{1};
    Vector2 borderPadding{0};  // is taken off at last
    bool runOnlyOnce = true;   // then disables itself, and runs again with "ScreenSizeChanged"

    void start() override;
    void update() override;

    static void describe(engine::Describe<UIStretch>& c);

private:
    void ScreenSizeChanged();
    Vector2 size_within(Vector2 room) const;
    void stretch();

    bool mStarted = false;
};

}  // namespace client
