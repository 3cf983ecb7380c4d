/*
 * Turns a key into press and click messages, a selection, or both. In each update a key that goes
 * down with a fitting modifier opens a press, and the key coming up closes it through release().
 * Disabling closes an open press the same way, and takes the binding off the shared list that
 * IsBound searches.
 */
#include "ui/toolkit/controls/navigation/ui_key_binding.h"

#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/input/ui_camera.h"

namespace client {
namespace {

using engine::Key;

std::vector<UIKeyBinding*> bindings;

// Handlers count on a current pointer: the controller stands in.
void deliver(SceneObject& object, std::string_view name, const engine::Value& argument = {}) {
    const auto before = std::exchange(UICamera::currentTouch, UICamera::controller);
    UICamera::Notify(&object, name, argument);
    UICamera::currentTouch = before;
}

}  // namespace

bool UIKeyBinding::IsBound(Key key) {
    return std::ranges::find(bindings, key, &UIKeyBinding::keyCode) != bindings.end();
}

void UIKeyBinding::enable() { bindings.push_back(this); }

void UIKeyBinding::disable() {
    std::erase(bindings, this);
    // The object hears that the press has ended, but gets neither a click nor the selection.
    release(false);
}

bool UIKeyBinding::modifier_fits() const {
    const auto held = [](Key a, Key b) { return UICamera::key_held(a) || UICamera::key_held(b); };
    const bool shift = UICamera::shift_held(), alt = held(Key::kLeftAlt, Key::kRightAlt),
               control = held(Key::kLeftControl, Key::kRightControl);
    switch (modifier) {
        case Modifier::Shift:
            return shift;
        case Modifier::Control:
            return control;
        case Modifier::Alt:
            return alt;
        case Modifier::None:
            // None asks that no modifier is held, while Any falls to the default and ignores them.
            // Shift with Control fits both Shift and Control, but not None.
            return !shift && !control && !alt;
        default:
            return true;
    }
}

void UIKeyBinding::update() {
    const bool was_typing = std::exchange(typing_, UICamera::inputHasFocus());
    if (keyCode == Key::kNone) return;
    if (!typing_ && !was_typing && UICamera::key_down(keyCode) && modifier_fits()) {
        pressed_ = true;
        if (action != Action::Select) deliver(object(), "OnPress", true);
    }
    // If a field took the focus while the key was held, the press ends without a click or a
    // selection.
    if (UICamera::key_up(keyCode)) release(!typing_);
}

void UIKeyBinding::release(bool counts) {
    // Cleared before the messages go out: a handler that disables this binding comes back here,
    // and must not end the press twice. A key that came up without a press of ours stops here too.
    if (!std::exchange(pressed_, false)) return;
    if (action != Action::Select) {
        deliver(object(), "OnPress", false);
        if (counts) deliver(object(), "OnClick");
    }
    // Asked after the messages, as their handlers may have switched the object off.
    if (counts && action != Action::PressAndClick && object().active())
        UICamera::set_selectedObject(&object());
}

void UIKeyBinding::describe(engine::Describe<UIKeyBinding>& c) {
    c.base<Component>()
        .stored<&UIKeyBinding::keyCode>("keyCode")
        .stored<&UIKeyBinding::modifier>("modifier")
        .stored<&UIKeyBinding::action>("action");
}

}  // namespace client
