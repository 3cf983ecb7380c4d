/*
 * Gives the target the fixed `state` on each click while the component is enabled; it doesn't
 * toggle, so a second click asks for the same state again.
 */
#include "ui/toolkit/controls/relays/ui_button_activate.h"

#include "engine/object/describe.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {

void UIButtonActivate::OnClick() {
    if (enabled()) WDGTTools::SetActive(target.get(), state);
}

void UIButtonActivate::describe(engine::Describe<UIButtonActivate>& c) {
    c.base<Component>()
        .handler<&UIButtonActivate::OnClick>("OnClick")
        .setting<&UIButtonActivate::target>("target")
        .setting<&UIButtonActivate::state>("state");
}

}  // namespace client
