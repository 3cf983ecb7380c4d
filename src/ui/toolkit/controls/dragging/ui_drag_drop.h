// Drag and drop, as layouts and scripts know it. An item decides whether a drag is meant for it and
// then calls `StartDragging`, which does nothing: items stay where they are. The container and the
// root only keep their settings.
#pragma once

#include <memory>
#include <vector>

#include "ui/toolkit/input/ui_camera.h"

namespace client {

class UIDragDropItem : public engine::Component {
public:
    // A drag counts only when it goes mostly that way, or once the press has lasted.
    enum class Restriction { None, Horizontal, Vertical, PressAndHold };

    static inline std::vector<Ref<UIDragDropItem>> draggedItems;

    Restriction restriction = Restriction::None;
    float pressAndHoldDelay = 1;
    bool cloneOnDrag = false, interactable = true;

    virtual void StartDragging() {}
    void StopDragging(SceneObject* /*surface*/) { mHolding = false; }

    void update() override;
    void disable() override { let_go(); }

    static void describe(engine::Describe<UIDragDropItem>& c);

private:
    void OnPress(bool pressed);
    void OnDragStart();
    void let_go() { mTouch = nullptr, mHolding = false; }

    UICamera::Pointer mTouch;  // that presses it
    float mDragStartTime = 0;
    bool mHolding = false;  // a drag waits for that time
};

class UIDragDropContainer : public engine::Component {
public:
    Ref<Transform> reparentTarget;  // its own, unless set before its start

    void start() override;

    static void describe(engine::Describe<UIDragDropContainer>& c);
};

class UIDragDropRoot : public engine::Component {
public:
    static inline Ref<Transform> root;  // of the one that was enabled last, while it is

    void enable() override;
    void disable() override;

    static void describe(engine::Describe<UIDragDropRoot>& c);
};

}  // namespace client
