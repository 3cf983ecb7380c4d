// `UIAnchor`: the older way of anchoring. It puts its object at a side, a corner or the middle of a
// container, or without one of the camera's view; the object keeps its own z. It waits while
// an `Animation` on its object plays.
//
// A container is its object's widget, else its panel's region, else all widgets below it.
#pragma once

#include "engine/scene/component.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UIAnchor : public engine::Component {
public:
    enum class Side {
        BottomLeft,
        Left,
        TopLeft,
        Top,
        TopRight,
        Right,
        BottomRight,
        Bottom,
        Center
    };

    Ref<Camera> uiCamera;  // that of its layer, unless set
    Ref<SceneObject> container;
    Side side = Side::Center;
    Vector2 relativeOffset{0};  // in the container's width and height
    Vector2 pixelOffset{0};
    bool runOnlyOnce = true;  // then disables itself, and runs again with "ScreenSizeChanged"

    void start() override;
    void update() override;

    static void describe(engine::Describe<UIAnchor>& c);

private:
    void ScreenSizeChanged();
    void place();

    bool mStarted = false;
};

}  // namespace client
