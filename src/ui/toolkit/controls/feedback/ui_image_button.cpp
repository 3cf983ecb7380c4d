/*
 * Picks a sprite name from the collider's state, the press flag and the highlight, and puts it on
 * the target sprite. The changes that this class handles, namely enabling, a press, a hover and
 * `set_isEnabled`, end in `UpdateImage`, which works the choice out afresh. Only the press is
 * stored here; the rest is asked for each time.
 */
#include "ui/toolkit/controls/feedback/ui_image_button.h"

#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/sprites/ui_atlas.h"
#include "ui/toolkit/sprites/ui_sprite.h"

namespace client {

bool UIImageButton::isEnabled() const { return has_enabled_collider(&object()); }

void UIImageButton::set_isEnabled(bool on) {
    if (Component* const collider = collider_of(&object())) collider->set_enabled(on);
    // The picture depends on the collider's state, so it is chosen after the change. Without a
    // collider only this refresh happens.
    UpdateImage();
}

void UIImageButton::enable() {
    // A press from before it was disabled must not show as pressed now.
    pressed_ = false;
    UpdateImage();
}

void UIImageButton::react(Event event, bool state) {
    if (event == Event::kPress) pressed_ = state;
    if (event == Event::kPress || event == Event::kHover) UpdateImage();
}

void UIImageButton::UpdateImage() {
    if (!target) target = object().component_in_children<UISprite>();
    // The first match wins: disabled beats pressed, and pressed beats hovered. A button that is
    // held under the pointer shows `pressedSprite`, and `hoverSprite` once it is released there.
    const std::string& name = !isEnabled()    ? disabledSprite
                              : pressed_      ? pressedSprite
                              : highlighted() ? hoverSprite
                                              : normalSprite;
    UISprite* const sprite = target.get();
    if (!sprite || !sprite->atlas() || !sprite->atlas()->GetSprite(name)) return;
    sprite->set_spriteName(name);
    // Comes after the name is set, since the size is to be that of the new picture.
    if (pixelSnap) sprite->MakePixelPerfect();
}

void UIImageButton::describe(engine::Describe<UIImageButton>& c) {
    using B = UIImageButton;
    describe_events(c).property<&B::isEnabled, &B::set_isEnabled>("isEnabled");
    c.setting<&B::target>("target")
        .setting<&B::normalSprite>("normalSprite")
        .setting<&B::hoverSprite>("hoverSprite")
        .setting<&B::pressedSprite>("pressedSprite")
        .setting<&B::disabledSprite>("disabledSprite")
        .setting<&B::pixelSnap>("pixelSnap");
}

}  // namespace client
