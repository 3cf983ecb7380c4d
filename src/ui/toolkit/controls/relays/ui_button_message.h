// `UIButtonMessage`: on its trigger, sends a message with its own object as the argument. A message
// that triggers it again isn't sent a second time.
#pragma once

#include <string>

#include "ui/toolkit/controls/triggered_control.h"

namespace client {

class UIButtonMessage : public TriggeredControl {
public:
    enum class Trigger { OnClick, OnMouseOver, OnMouseOut, OnPress, OnRelease, OnDoubleClick };

    UIButtonMessage() : TriggeredControl(Highlight::kHovers) {}

    Ref<SceneObject> target;  // its own object, unless set
    std::string functionName;
    Trigger trigger = Trigger::OnClick;
    bool includeChildren = false;

    static void describe(engine::Describe<UIButtonMessage>& c);

private:
    void react(Event event, bool state) override;

    bool sending_ = false;
};

}  // namespace client
