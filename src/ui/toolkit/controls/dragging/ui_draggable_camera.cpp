/*
 * Pans a camera over a field of widgets and passes it input from the objects that are grabbed.
 * Press halts all motion, Drag moves the camera and feeds its momentum, and update coasts on after
 * the release. ConstrainToBounds compares the view with the widgets in the camera object's own
 * space, then shifts the camera back at once or by a spring.
 */
#include "ui/toolkit/controls/dragging/ui_draggable_camera.h"

#include "core/log/vlog.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "ui/toolkit/controls/motion/spring_position.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/tools/local_space.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_root.h"

namespace client {

void UIDraggableCamera::start() {
    if (rootForBounds) return;
    VLog::Log("{0} needs the 'Root For Bounds' parameter to be set",
              WDGTTools::GetHierarchy(&object()));
    set_enabled(false);
}

bool UIDraggableCamera::ConstrainToBounds(bool immediate) {
    auto* const camera = object().component<Camera>();
    if (!rootForBounds || !camera) return false;
    const Corners view = WDGTTools::GetWorldCorners(camera, {}, &transform());
    const Bounds area = WDGTMath::CalculateRelativeWidgetBounds(&transform(), rootForBounds.get());
    // Gives the shift that brings the view into the area: a view from -100 to 100 over an area
    // from -80 to 300 moves by 20.
    const Vector2 way = WDGTMath::ConstrainRect(view[0], view[2], area.center - area.extents,
                                                area.center + area.extents);
    // Written as a negation so that a NaN length also counts as nothing to correct.
    if (!(glm::length(way) > 0.001f)) return false;
    // The shift is in the camera's own space but the position is in its parent's. The w of 0
    // converts it as a direction, without the translation.
    SpringPosition::bring_back(
        transform(), space_between(&transform(), transform().parent()) * Vector4(way, 0, 0),
        immediate);
    return true;
}

void UIDraggableCamera::move(Vector3 way) {
    transform().set_local_position(transform().local_position() + way);
}

void UIDraggableCamera::Press(bool pressed) {
    if (pressed) mDragStarted = false;
    if (!rootForBounds) return;
    mPressed = pressed;
    if (pressed) {
        mMomentum.stop();
        SpringPosition::stop(object());
    } else if (dragEffect == DragEffect::MomentumAndSpring) {
        // Other effects have already corrected the view during the drag.
        ConstrainToBounds(false);
    }
}

void UIDraggableCamera::Drag(Vector2 delta) {
    // The exchange has to come first, so that the first step is marked even when smoothDragStart
    // is off.
    if (!std::exchange(mDragStarted, true) && smoothDragStart) return;
    if (const UICamera::Pointer& touch = UICamera::currentTouch) {
        touch->clickNotification = UICamera::ClickNotification::BasedOnDelta;
    }
    // The camera goes against the pointer, so the content seems to follow it: 10 pixels to the
    // right with an adjustment of 1.5 move it 15 to the left.
    const Vector3 way(-delta * scale * UIRoot::GetPixelSizeAdjustment(&object()), 0);
    // One infinite or NaN step would spoil the position for good.
    if (!std::isfinite(glm::length(way))) return;
    move(way);
    mMomentum.follow(way, momentumAmount, dragEffect);
    if (dragEffect != DragEffect::MomentumAndSpring && ConstrainToBounds(true)) mMomentum.stop();
}

void UIDraggableCamera::Scroll(float delta) {
    if (active()) mMomentum.turn_wheel(delta * scrollWheelFactor);
}

void UIDraggableCamera::update() {
    if (mPressed) return mMomentum.hold();
    if (!mMomentum.moving(0.01f)) return mMomentum.stop();
    move(mMomentum.coast(Vector3(scale * 20.0f, 0)));
    // Once the view is inside, a spring still running would pull against the coasting. Outside,
    // the spring just started has to go on.
    if (!ConstrainToBounds(dragEffect != DragEffect::MomentumAndSpring)) {
        SpringPosition::stop(object());
    }
}

void UIDraggableCamera::describe(engine::Describe<UIDraggableCamera>& c) {
    using D = UIDraggableCamera;
    c.base<Component>()
        .needs<Camera>()
        .property<&D::currentMomentum, &D::set_currentMomentum>("currentMomentum")
        .function<&D::ConstrainToBounds>("ConstrainToBounds", "immediate")
        .function<&D::Press>("Press", "pressed")
        .function<&D::Drag>("Drag", "delta")
        .function<&D::Scroll>("Scroll", "delta")
        .setting<&D::rootForBounds>("rootForBounds")
        .setting<&D::scale>("scale")
        .setting<&D::scrollWheelFactor>("scrollWheelFactor")
        .setting<&D::dragEffect>("dragEffect")
        .setting<&D::smoothDragStart>("smoothDragStart")
        .setting<&D::momentumAmount>("momentumAmount");
}

bool UIDragCamera::forwards() {
    // Looked up on first use and kept; while none is found, each event searches again.
    if (!draggableCamera) draggableCamera = WDGTTools::FindInParents<UIDraggableCamera>(&object());
    return active() && draggableCamera && draggableCamera->enabled();
}

void UIDragCamera::OnPress(bool pressed) {
    if (forwards()) draggableCamera->Press(pressed);
}

void UIDragCamera::OnDrag(Vector2 delta) {
    if (forwards()) draggableCamera->Drag(delta);
}

void UIDragCamera::OnScroll(float delta) {
    if (forwards()) draggableCamera->Scroll(delta);
}

void UIDragCamera::describe(engine::Describe<UIDragCamera>& c) {
    c.base<Component>()
        .handler<&UIDragCamera::OnPress>("OnPress")
        .handler<&UIDragCamera::OnDrag>("OnDrag")
        .handler<&UIDragCamera::OnScroll>("OnScroll")
        .setting<&UIDragCamera::draggableCamera>("draggableCamera");
}

}  // namespace client
