// `UIDragObject`: drags a target by its own object's collider, with momentum, and if asked keeps it
// inside a panel. Only the finger that pressed first, or the left mouse button, drags.
#pragma once

#include <optional>

#include "engine/scene/component.h"
#include "ui/toolkit/controls/motion/drag_plane.h"
#include "ui/toolkit/controls/motion/momentum.h"

namespace client {

class UIPanel;
class UIRect;

class UIDragObject : public engine::Component {
public:
    using DragEffect = client::DragEffect;

    Ref<Transform> target;
    Vector3 dragMovement{1, 1, 0};  // how much of a drag counts on each of the target's axes
    DragEffect dragEffect = DragEffect::MomentumAndSpring;
    float momentumAmount = 35;
    Vector3 scrollMomentum{0};  // which way the wheel pushes, in the world
    float scrollWheelFactor = 0;

    bool restrictWithinPanel = false;
    Ref<UIPanel> panelRegion;  // the nearest above the target, unless set
    Ref<UIRect> contentRect;   // what has to stay inside; the target's widgets, unless set

    void CancelMovement();
    void CancelSpring();

    void late_update() override;
    void disable() override { mTouchID.reset(); }

    static void describe(engine::Describe<UIDragObject>& c);

private:
    void OnPress(bool pressed);
    void OnDrag();
    void OnScroll(float delta);

    UIPanel* panel();
    void move(Vector3 way);  // in the world
    void keep_inside();

    std::optional<int> mTouchID;  // of the pointer that holds it
    DragPlane mPlane;
    Momentum mMomentum;
};

}  // namespace client
