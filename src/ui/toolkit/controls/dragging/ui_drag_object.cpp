/*
 * Moves a target along with the pointer's path on a plane, then lets it coast. A press claims one
 * pointer and fixes the plane, each drag moves the target and feeds the momentum, and late_update
 * spends that momentum once no pointer holds it. Steps are in world space until move converts them
 * for the target's parent.
 */
#include "ui/toolkit/controls/dragging/ui_drag_object.h"

#include "engine/application/time.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/controls/dragging/pointer.h"
#include "ui/toolkit/controls/motion/spring_position.h"
#include "ui/toolkit/tools/local_space.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/ui_panel.h"

namespace client {

UIPanel* UIDragObject::panel() {
    // Reads target without a check, so callers make sure of it first. The panel found is kept for
    // later calls.
    if (!panelRegion && restrictWithinPanel) panelRegion = UIPanel::Find(target->parent());
    return panelRegion.get();
}

void UIDragObject::OnPress(bool pressed) {
    if (!pressed) {
        if (mTouchID != UICamera::currentTouchID) return;
        mTouchID.reset();
        if (target && dragEffect == DragEffect::MomentumAndSpring) keep_inside();
        return;
    }
    const float pace = engine::Time::scale();
    // Refuses presses while time is nearly stopped, but accepts them at a scale of exactly 0.
    if (by_other_mouse_button() || (pace > 0 && pace < 0.01f)) return;
    if (!active() || !target || mTouchID) return;
    // The plane is turned like the panel, or else like the UI camera. With neither, no pointer is
    // claimed and the drags that follow are ignored.
    const Component* faced = panel();
    if (!faced) faced = UICamera::currentCamera.get();
    if (!faced) return;
    mTouchID = UICamera::currentTouchID;
    mPlane = {UICamera::lastWorldPosition, faced->transform().rotation()};
    CancelMovement();
}

void UIDragObject::OnDrag() {
    if (mTouchID != UICamera::currentTouchID || !target || !UICamera::currentTouch) return;
    UICamera::currentTouch->clickNotification = UICamera::ClickNotification::BasedOnDelta;
    const std::optional<Vector3> moved = mPlane.advance(UICamera::currentRay());
    if (!moved) return;
    // Weighs the step on the target's own axes: with the default (1, 1, 0), a local (3, 4, 2)
    // becomes (3, 4, 0).
    const Vector3 way =
        target->direction_to_world(target->direction_to_local(*moved) * dragMovement);
    mMomentum.follow(way, momentumAmount, dragEffect);
    move(way);
    // The spring effect lets the target leave the panel while held; the release brings it back.
    if (dragEffect != DragEffect::MomentumAndSpring) keep_inside();
}

void UIDragObject::OnScroll(float delta) {
    // Only adds speed, which late_update turns into movement: a delta of 1 with a factor of 2 adds
    // a tenth of scrollMomentum.
    if (active()) mMomentum.velocity += scrollMomentum * (delta * scrollWheelFactor * 0.05f);
}

void UIDragObject::late_update() {
    if (mTouchID) return mMomentum.hold();
    if (!target || !mMomentum.moving()) return mMomentum.stop();
    // A spring left over from an earlier correction would move the target as well, so it ends
    // before coasting; keep_inside may start another.
    CancelSpring();
    move(mMomentum.coast(Vector3(0)));
    keep_inside();
}

void UIDragObject::move(Vector3 way) {
    const Transform* const parent = target->parent();
    target->set_local_position(target->local_position() +
                               (parent ? parent->vector_to_local(way) : way));
}

void UIDragObject::keep_inside() {
    if (!restrictWithinPanel || !panel()) return;
    Transform* const space = &panelRegion->transform();
    Bounds content;
    // A set contentRect alone decides what must fit, measured by its corners in the panel's space.
    if (contentRect) {
        Enclosure box;
        box.add(transformed(space_between(&contentRect->transform(), space),
                            contentRect->localCorners()));
        content = box.bounds();
    } else {
        content = WDGTMath::CalculateRelativeWidgetBounds(space, target.get());
    }
    const bool at_once = dragEffect != DragEffect::MomentumAndSpring;
    // A correction also ends the momentum, which would otherwise push the target out again.
    if (panelRegion->ConstrainTargetToBounds(target.get(), content, at_once)) mMomentum.stop();
}

void UIDragObject::CancelMovement() {
    mMomentum.stop();
    CancelSpring();
}

void UIDragObject::CancelSpring() {
    if (target) SpringPosition::stop(target->object());
}

void UIDragObject::describe(engine::Describe<UIDragObject>& c) {
    using D = UIDragObject;
    c.base<Component>()
        .stored<&D::dragMovement>("scale")
        .stored<&D::scrollWheelFactor>("scrollWheelFactor")
        .property<&D::dragMovement>("dragMovement")
        .operation<&D::CancelMovement>("CancelMovement")
        .operation<&D::CancelSpring>("CancelSpring")
        .handler<&D::OnPress>("OnPress")
        .handler<&D::OnDrag>("OnDrag")
        .handler<&D::OnScroll>("OnScroll");
    describe_drag_effect(c);
    c.setting<&D::target>("target")
        .setting<&D::panelRegion>("panelRegion")
        .setting<&D::scrollMomentum>("scrollMomentum")
        .setting<&D::restrictWithinPanel>("restrictWithinPanel")
        .setting<&D::contentRect>("contentRect")
        .setting<&D::dragEffect>("dragEffect")
        .setting<&D::momentumAmount>("momentumAmount");
}

}  // namespace client
