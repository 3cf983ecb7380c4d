// `UIButtonScale`, `UIButtonOffset` and `UIButtonRotation`: show that their object is hovered or
// pressed, by tweening a transform away from the pose that it started with, and back.
//
// Disabling one stops its tween and puts the pose back at once.
#pragma once

#include <optional>

#include "ui/toolkit/controls/triggered_control.h"

namespace client {

class UITweener;

class ButtonFeedback : public TriggeredControl {
public:
    Ref<Transform> tweenTarget;  // its own, unless set
    Vector3 hover, pressed;
    float duration = 0.2f;

    void start() override;
    void disable() override;

protected:
    ButtonFeedback(Vector3 hover, Vector3 pressed, Vector3 neutral)
        : TriggeredControl(Highlight::kHovers), hover(hover), pressed(pressed), neutral_(neutral) {}

    virtual void remember_pose(const Transform& target) = 0;
    // To that pose, changed by so much.
    virtual UITweener* begin_tween(SceneObject* target, float seconds, Vector3 change) = 0;

    void react(Event event, bool state) override;
    void head_for(std::optional<Vector3> change);  // none: back

    template <typename Kind>
    static void describe_feedback(engine::Describe<Kind>& c);

private:
    void prepare();

    const Vector3 neutral_;
    Ref<Transform> remembered_;  // whose pose it knows
    Ref<UITweener> tween_;
};

class UIButtonScale : public ButtonFeedback {
public:
    UIButtonScale() : ButtonFeedback(Vector3(1.1f), Vector3(1.05f), Vector3(1)) {}
    static void describe(engine::Describe<UIButtonScale>& c);

private:
    void remember_pose(const Transform& target) override;
    UITweener* begin_tween(SceneObject* target, float seconds, Vector3 change) override;

    Vector3 mScale{1};
};

// While it is pressed, dragging over it counts as a hover, and dragging out as none.
class UIButtonOffset : public ButtonFeedback {
public:
    UIButtonOffset() : ButtonFeedback(Vector3(0), {2, -2, 0}, Vector3(0)) {}
    static void describe(engine::Describe<UIButtonOffset>& c);

    void disable() override;

private:
    void react(Event event, bool state) override;
    void remember_pose(const Transform& target) override;
    UITweener* begin_tween(SceneObject* target, float seconds, Vector3 change) override;

    Vector3 mPos{0};
    bool mPressed = false;
};

// By Euler angles.
class UIButtonRotation : public ButtonFeedback {
public:
    UIButtonRotation() : ButtonFeedback(Vector3(0), Vector3(0), Vector3(0)) {}
    static void describe(engine::Describe<UIButtonRotation>& c);

private:
    void remember_pose(const Transform& target) override;
    UITweener* begin_tween(SceneObject* target, float seconds, Vector3 change) override;

    Quaternion mRot = engine::kNoRotation;
};

}  // namespace client
