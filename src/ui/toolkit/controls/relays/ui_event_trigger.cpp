/*
 * Runs the delegate lists whose cue fits an event. One table ties each list to its cue and its
 * script name; react() walks it to find what to run, and describe() walks it to register the
 * lists, so the two can't drift apart.
 */
#include "ui/toolkit/controls/relays/ui_event_trigger.h"

#include "engine/object/describe.h"
#include "ui/toolkit/controls/notifications.h"
#include "ui/toolkit/input/ui_camera.h"

namespace client {
namespace {

using T = UIEventTrigger;
using enum T::Event;

// A new event needs a list in the class and a row here, and no other change in react() or
// describe().
constexpr struct {
    EventDelegate::List T::*list;
    std::string_view name;
    T::Cue cue;
} kLists[] = {
    {&T::onHoverOver, "onHoverOver", {kHover, true}},
    {&T::onHoverOut, "onHoverOut", {kHover, false}},
    {&T::onPress, "onPress", {kPress, true}},
    {&T::onRelease, "onRelease", {kPress, false}},
    {&T::onSelect, "onSelect", {kSelect, true}},
    {&T::onDeselect, "onDeselect", {kSelect, false}},
    {&T::onClick, "onClick", {kClick}},
    {&T::onDoubleClick, "onDoubleClick", {kDoubleClick}},
    {&T::onDragStart, "onDragStart", {kDragging, true}},
    {&T::onDragEnd, "onDragEnd", {kDragging, false}},
    {&T::onDragOver, "onDragOver", {kDragOver, true}},
    {&T::onDragOut, "onDragOut", {kDragOver, false}},
    {&T::onDrag, "onDrag", {kDrag}},
};

}  // namespace

bool UIEventTrigger::isColliderEnabled() const { return has_enabled_collider(&object()); }

void UIEventTrigger::react(Event event, bool state) {
    // `current` is shared by all triggers, so a delegate that sets off another trigger's event
    // starts no second list. Of the drag events, kDragOver still needs the collider.
    if (current || (event != kDragging && event != kDrag && !isColliderEnabled())) return;
    // It was null when the check above passed, and becomes null again when this goes out of scope,
    // which lets the next event in.
    const AsCurrent notifying(current, this);
    for (const auto& row : kLists) {
        if (row.cue.met_by(event, state)) EventDelegate::Execute(this->*row.list);
    }
}

void UIEventTrigger::describe(engine::Describe<UIEventTrigger>& c) {
    describe_events(c).property<&T::current>("current").property<&T::isColliderEnabled>(
        "isColliderEnabled");
    // The list pointers are template arguments, which a loop at run time couldn't supply, so the
    // table is unfolded by index.
    [&c]<std::size_t... kIndex>(std::index_sequence<kIndex...>) {
        (c.setting<kLists[kIndex].list>(kLists[kIndex].name), ...);
    }
    (std::make_index_sequence<std::size(kLists)>());
}

}  // namespace client
