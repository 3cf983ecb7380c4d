// `UIDraggableCamera`: scrolls by moving its object's camera, whose view stays within the widgets
// below `rootForBounds`. Without one it disables itself at its start.
//
// `UIDragCamera`: on whatever can be grabbed; hands presses, drags and the wheel to such a camera.
#pragma once

#include "engine/scene/component.h"
#include "ui/toolkit/controls/motion/momentum.h"

namespace client {

class UIDraggableCamera : public engine::Component {
public:
    Ref<Transform> rootForBounds;
    Vector2 scale{1, 1};  // how much of a drag counts on each axis
    float scrollWheelFactor = 0;
    DragEffect dragEffect = DragEffect::MomentumAndSpring;
    bool smoothDragStart = true;  // the first step of a drag doesn't count
    float momentumAmount = 35;

    Vector2 currentMomentum() const { return mMomentum.velocity; }
    void set_currentMomentum(Vector2 momentum) { mMomentum.velocity = {momentum, 0}; }

    bool ConstrainToBounds(bool immediate);  // false when the view is within them
    void Press(bool pressed);
    void Drag(Vector2 delta);  // in pixels of the screen
    void Scroll(float delta);

    void start() override;
    void update() override;

    static void describe(engine::Describe<UIDraggableCamera>& c);

private:
    void move(Vector3 way);

    Momentum mMomentum;
    bool mPressed = false, mDragStarted = false;
};

class UIDragCamera : public engine::Component {
public:
    Ref<UIDraggableCamera> draggableCamera;  // the nearest above it, unless set

    static void describe(engine::Describe<UIDragCamera>& c);

private:
    bool forwards();

    void OnPress(bool pressed);
    void OnDrag(Vector2 delta);
    void OnScroll(float delta);
};

}  // namespace client
