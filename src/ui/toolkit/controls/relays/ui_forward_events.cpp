/*
 * Sends chosen events of its object on to a target, with their argument. A table pairs each flag
 * with its message, and its index picks both the handler made from forward() and the bit that
 * marks the event as under way.
 */
#include "ui/toolkit/controls/relays/ui_forward_events.h"

#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {
namespace {

using F = UIForwardEvents;

constexpr struct {
    bool F::*wanted;
    std::string_view flag, message;
} kEvents[] = {
    {&F::onHover, "onHover", "OnHover"},    {&F::onPress, "onPress", "OnPress"},
    {&F::onClick, "onClick", "OnClick"},    {&F::onDoubleClick, "onDoubleClick", "OnDoubleClick"},
    {&F::onSelect, "onSelect", "OnSelect"}, {&F::onDrag, "onDrag", "OnDrag"},
    {&F::onDrop, "onDrop", "OnDrop"},       {&F::onSubmit, "onSubmit", "OnSubmit"},
    {&F::onScroll, "onScroll", "OnScroll"},
};

}  // namespace

template <std::size_t kIndex>
void UIForwardEvents::forward(const engine::Value& argument) {
    // Each kind has its own bit: onClick, at index 2, has 4. A press that arrives while a click is
    // being passed on still goes through, and only another click is held back.
    constexpr unsigned kBit = 1u << kIndex;
    if (!enabled() || !(this->*kEvents[kIndex].wanted) || !target || (under_way_ & kBit)) return;
    under_way_ |= kBit;
    target->send_message(kEvents[kIndex].message, argument);
    under_way_ &= ~kBit;
}

void UIForwardEvents::describe(engine::Describe<UIForwardEvents>& c) {
    c.base<Component>().setting<&F::target>("target");
    // Handlers are registered for the whole table, whatever the flags say. forward() reads the
    // flag when an event comes, so a flag can change at any time.
    [&c]<std::size_t... kIndex>(std::index_sequence<kIndex...>) {
        (c.setting<kEvents[kIndex].wanted>(kEvents[kIndex].flag), ...);
        (c.handler<&F::forward<kIndex>>(kEvents[kIndex].message), ...);
    }
    (std::make_index_sequence<std::size(kEvents)>());
}

}  // namespace client
