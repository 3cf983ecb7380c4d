/*
 * Sends a named message when an event of its object matches the chosen trigger. react() gets each
 * event, compares it with the trigger's cue, and sends to the target, or to its own object when
 * there is none, with or without the children.
 */
#include "ui/toolkit/controls/relays/ui_button_message.h"

#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {

void UIButtonMessage::react(Event event, bool state) {
    using enum Event;
    // The rows stand in the order of Trigger's values: OnMouseOut, the third, is a hover with a
    // false state. A new trigger needs its row at the same place.
    static constexpr Cue kCues[] = {{kClick},       {kHover, true},  {kHover, false},
                                    {kPress, true}, {kPress, false}, {kDoubleClick}};
    // An event that comes while a message is being sent is dropped and not kept for later.
    if (sending_ || functionName.empty() || !triggers(kCues, trigger, event, state)) return;
    SceneObject& receiver = target ? *target : object();
    // A copy, so that a receiver may change functionName while the message is on its way.
    const std::string message = functionName;
    sending_ = true;
    if (includeChildren) {
        receiver.broadcast_message(message, &object());
    } else {
        receiver.send_message(message, &object());
    }
    sending_ = false;
}

void UIButtonMessage::describe(engine::Describe<UIButtonMessage>& c) {
    using enum Trigger;
    describe_events(c).enumeration<Trigger>("Trigger", {{"OnClick", OnClick},
                                                        {"OnMouseOver", OnMouseOver},
                                                        {"OnMouseOut", OnMouseOut},
                                                        {"OnPress", OnPress},
                                                        {"OnRelease", OnRelease},
                                                        {"OnDoubleClick", OnDoubleClick}});
    c.setting<&UIButtonMessage::target>("target")
        .setting<&UIButtonMessage::functionName>("functionName")
        .setting<&UIButtonMessage::trigger>("trigger")
        .setting<&UIButtonMessage::includeChildren>("includeChildren");
}

}  // namespace client
