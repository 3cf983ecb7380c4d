// `UIEventTrigger`: runs a list of delegates for each event of its object.
//
// While any trigger's list runs, all triggers ignore their events. Without an enabled collider only
// a drag's start, steps and end count.
#pragma once

#include "ui/toolkit/controls/triggered_control.h"
#include "ui/toolkit/input/event_delegate.h"

namespace client {

class UIEventTrigger : public TriggeredControl {
public:
    static inline Ref<UIEventTrigger> current;  // whose list is running

    EventDelegate::List onHoverOver, onHoverOut, onPress, onRelease, onSelect, onDeselect, onClick,
        onDoubleClick, onDragStart, onDragEnd, onDragOver, onDragOut, onDrag;

    bool isColliderEnabled() const;

    static void describe(engine::Describe<UIEventTrigger>& c);

private:
    void react(Event event, bool state) override;
};

}  // namespace client
