// Two components that keep their object's camera in shape, in every frame.
#pragma once

#include "engine/scene/component.h"
#include "ui/toolkit/ui_types.h"

namespace client {

// `UIOrthoCamera`: one unit of its object is one pixel. A `UIRoot` above it does that in its own
// way, and switches it off.
class UIOrthoCamera : public engine::Component {
public:
    void update() override;

    static void describe(engine::Describe<UIOrthoCamera>& c);
};

// `UIViewport`: the camera draws into the part of the screen between two objects, as another camera
// sees them. It rests while the first one's object is inactive.
class UIViewport : public engine::Component {
public:
    Ref<Camera> sourceCamera;  // the main camera, unless set
    Ref<Transform> topLeft, bottomRight;
    float fullSize = 1;  // its orthographic size if it had the screen's whole height

    void late_update() override;

    static void describe(engine::Describe<UIViewport>& c);
};

}  // namespace client
