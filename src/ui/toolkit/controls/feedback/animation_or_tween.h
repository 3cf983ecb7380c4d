// The settings that all controls share which play something on a trigger.
#pragma once

#include "ui/toolkit/controls/triggered_control.h"

namespace client::AnimationOrTween {

// The values double as positions in `kCues`, so the order here must be that of the table: a value
// added or moved here has to be added or moved there too.
enum class Trigger {
    OnClick,
    OnHover,
    OnPress,
    OnHoverTrue,
    OnHoverFalse,
    OnPressTrue,
    OnPressFalse,
    OnActivate,  // the toggle on the same object
    OnActivateTrue,
    OnActivateFalse,
    OnDoubleClick,
    OnSelect,
    OnSelectTrue,
    OnSelectFalse,
};

// Of each `Trigger`, in its order.
inline constexpr auto kCues = [] {
    using enum TriggeredControl::Event;
    // A cue without a state stands for both states of its event, one with a state for that state
    // alone. `OnHover` is value 1 and takes the cue at index 1, hover in or out; `OnHoverFalse` is
    // value 4 and takes index 4, hover out.
    return std::to_array<TriggeredControl::Cue>({{kClick},
                                                 {kHover},
                                                 {kPress},
                                                 {kHover, true},
                                                 {kHover, false},
                                                 {kPress, true},
                                                 {kPress, false},
                                                 {kToggle},
                                                 {kToggle, true},
                                                 {kToggle, false},
                                                 {kDoubleClick},
                                                 {kSelect},
                                                 {kSelect, true},
                                                 {kSelect, false}});
}();

enum class Direction { Reverse = -1, Toggle, Forward };
enum class EnableCondition { DoNothing, EnableThenPlay, IgnoreDisabledState };
// Numbered like `Direction`, so that a condition can be compared as an int with the way that was
// gone: -1 for reverse, 1 for forward. `DoNotDisable` is 0 and matches neither.
enum class DisableCondition { DisableAfterReverse = -1, DoNotDisable, DisableAfterForward };

}  // namespace client::AnimationOrTween
