/*
 * Decides when a press and a drag amount to dragging an item, and keeps the transforms that
 * containers and the root offer. A press stores its pointer and a deadline; the drag's start must
 * come from that same pointer and pass the restriction. With press and hold, the start is left to
 * update, which waits for the deadline.
 */
#include "ui/toolkit/controls/dragging/ui_drag_drop.h"

#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/controls/dragging/pointer.h"
#include "ui/toolkit/tools/real_time.h"

namespace client {

void UIDragDropItem::OnPress(bool pressed) {
    if (!pressed) {
        // Another finger's release must not end this press.
        if (mTouch == UICamera::currentTouch) let_go();
    } else if (interactable && !by_other_mouse_button() && !mTouch) {
        mTouch = UICamera::currentTouch;
        mDragStartTime = RealTime::time() + pressAndHoldDelay;
    }
}

void UIDragDropItem::OnDragStart() {
    if (!interactable || !enabled() || !mTouch || mTouch != UICamera::currentTouch) return;
    const Vector2 way = glm::abs(mTouch->totalDelta);
    // Ties pass: a way of (5, 5) suits both restrictions, while (3, 4) is refused as horizontal.
    if (restriction == Restriction::Horizontal && way.x < way.y) return;
    if (restriction == Restriction::Vertical && way.y < way.x) return;
    mHolding = restriction == Restriction::PressAndHold;
    if (!mHolding) StartDragging();
}

void UIDragDropItem::update() {
    // The delay counts from the press: pressed at 10 with a delay of 1, it starts after 11.
    // Clearing the flag first makes it start once.
    if (!mHolding || RealTime::time() <= mDragStartTime) return;
    mHolding = false;
    StartDragging();
}

void UIDragDropItem::describe(engine::Describe<UIDragDropItem>& c) {
    using D = UIDragDropItem;
    c.base<Component>()
        .enumeration<Restriction>("Restriction", {{"None", Restriction::None},
                                                  {"Horizontal", Restriction::Horizontal},
                                                  {"Vertical", Restriction::Vertical},
                                                  {"PressAndHold", Restriction::PressAndHold}})
        .property<&D::draggedItems>("draggedItems")
        .function<&D::StartDragging>("StartDragging")
        .function<&D::StopDragging>("StopDragging", "object")
        .handler<&D::OnPress>("OnPress")
        .handler<&D::OnDragStart>("OnDragStart")
        .setting<&D::restriction>("restriction")
        .setting<&D::cloneOnDrag>("cloneOnDrag")
        .setting<&D::pressAndHoldDelay>("pressAndHoldDelay")
        .setting<&D::interactable>("interactable");
}

void UIDragDropContainer::start() {
    if (!reparentTarget) reparentTarget = &transform();
}

void UIDragDropContainer::describe(engine::Describe<UIDragDropContainer>& c) {
    c.base<Component>().setting<&UIDragDropContainer::reparentTarget>("reparentTarget");
}

void UIDragDropRoot::enable() { root = &transform(); }

void UIDragDropRoot::disable() {
    // If another root was enabled since, its transform stays.
    if (root.get() == &transform()) root = nullptr;
}

void UIDragDropRoot::describe(engine::Describe<UIDragDropRoot>& c) {
    c.base<Component>().property<&UIDragDropRoot::root>("root");
}

}  // namespace client
