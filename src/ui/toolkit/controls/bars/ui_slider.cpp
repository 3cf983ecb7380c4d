/*
 * Turns presses and drags into values. `OnStart` attaches listeners to the background and the
 * thumb, and both lead to `handle`, which takes the event's camera before converting the pointer's
 * position, as the conversion depends on it.
 */
#include "ui/toolkit/controls/bars/ui_slider.h"

#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/input/ui_event_listener.h"
#include "ui/toolkit/ui_widget.h"

namespace client {

bool UISlider::isColliderEnabled() const { return has_enabled_collider(&object()); }

void UISlider::Upgrade() {
    using enum FillDirection;
    if (direction == Direction::Upgraded) return;
    mValue = rawValue;
    if (foreground) mFG = foreground->object().component<UIWidget>();
    if (std::exchange(direction, Direction::Upgraded) == Direction::Horizontal) {
        mFill = mInverted ? RightToLeft : LeftToRight;
    } else {
        mFill = mInverted ? TopToBottom : BottomToTop;
    }
}

void UISlider::OnStart() {
    listen_to(collider_of(mBG.get()) ? mBG->object() : object(), Part::Background);
    // A thumb that is the foreground itself is left out here; `UIScrollBar::OnStart` attaches to
    // the foreground on its own.
    if (collider_of(thumb.get()) && (!mFG || thumb.get() != &mFG->transform())) {
        listen_to(thumb->object(), Part::Foreground);
    }
}

void UISlider::listen_to(SceneObject& object, Part part) {
    UIEventListener* const listener = UIEventListener::Get(&object);
    // The listener sits on an object that may outlast the slider, so it holds a reference and
    // tests it on each event.
    listener->onPress.add([self = Ref(this), part](SceneObject*, bool pressed) {
        if (self) self->handle(part, pressed ? Gesture::Press : Gesture::Release);
    });
    listener->onDrag.add([self = Ref(this), part](SceneObject*, Vector2) {
        if (self) self->handle(part, Gesture::Drag);
    });
}

void UISlider::handle(Part part, Gesture gesture) {
    if (UICamera::currentScheme() == UICamera::ControlScheme::Controller) return;
    // `set_value` runs callbacks that may destroy this slider, so the reference is tested before
    // the release is told.
    const Ref<UISlider> self = this;
    mCam = UICamera::currentCamera;
    const float pointed = ScreenToValue(UICamera::lastEventPosition());
    if (part == Part::Background) {
        set_value(pointed);
    } else if (gesture == Gesture::Press) {
        // Keeps the thumb from jumping to the pointer: grabbed at 0.45 with the value at 0.5, the
        // offset is 0.05, and dragging to 0.6 sets 0.65.
        mOffset = value() - pointed;
    } else if (gesture == Gesture::Drag) {
        set_value(pointed + mOffset);
    }
    if (self && gesture == Gesture::Release) tell_of_release();
}

void UISlider::describe(engine::Describe<UISlider>& c) {
    c.base<UIProgressBar>()
        .stored<&UISlider::foreground>("foreground")
        .stored<&UISlider::rawValue>("rawValue")
        .stored<&UISlider::direction>("direction")
        .stored<&UISlider::mInverted>("mInverted")
        .property<&UISlider::isColliderEnabled>("isColliderEnabled");
}

}  // namespace client
