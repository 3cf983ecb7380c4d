// `TriggeredControl`: the base of controls that act on what the player does to their object. It
// hears the messages, and while it is enabled hands them to `react` as one kind of event.
//
//     void UIBell::react(Event event, bool state) {
//         if (Cue{Event::kPress, false}.met_by(event, state)) ring();
//     }
//     void UIBell::describe(engine::Describe<UIBell>& c) { describe_events(c); ... }
#pragma once

#include <optional>
#include <span>

#include "engine/scene/component.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class TriggeredControl : public engine::Component {
public:
    // Those from `kClick` on have no opposite: their state is always true.
    enum class Event {
        kHover,
        kPress,
        kSelect,
        kToggle,    // see `follow_toggle`
        kDragOver,  // false: out
        kDragging,  // starts, or ends
        kClick,
        kDoubleClick,
        kDrag,
    };

    // What a control waits for: an event, with that state or with either.
    struct Cue {
        Event event;
        std::optional<bool> state = {};

        bool met_by(Event happened, bool with) const {
            return happened == event && state.value_or(with) == with;
        }
    };

    void enable() override;
    void start() override { mStarted = true; }

protected:
    // With `Highlight::kHovers`, the controller's selection also counts as a hover, and so does
    // being enabled again under the pointer.
    enum class Highlight { kIgnored, kHovers };
    explicit TriggeredControl(Highlight highlight = Highlight::kIgnored) : highlight_(highlight) {}

    virtual void react(Event event, bool state) = 0;

    // For a setting whose values number a table of cues; false for any other value.
    template <typename Trigger>
    static bool triggers(std::span<const Cue> cues, Trigger trigger, Event event, bool state) {
        return std::size_t(trigger) < cues.size() &&
               cues[std::size_t(trigger)].met_by(event, state);
    }

    void follow_toggle(bool follow);  // the one on its object
    bool highlighted() const;         // a finger highlights nothing

    template <typename Kind>
    static engine::Describe<Kind>& describe_events(engine::Describe<Kind>& c) {
        using Self = TriggeredControl;
        return c.template base<Component>()
            .template handler<&Self::hear<Event::kHover>>("OnHover")
            .template handler<&Self::hear<Event::kPress>>("OnPress")
            .template handler<&Self::OnSelect>("OnSelect")
            .template handler<&Self::OnToggle>("OnToggle")
            .template handler<&Self::hear_as<Event::kDragOver, true>>("OnDragOver")
            .template handler<&Self::hear_as<Event::kDragOver, false>>("OnDragOut")
            .template handler<&Self::hear_as<Event::kDragging, true>>("OnDragStart")
            .template handler<&Self::hear_as<Event::kDragging, false>>("OnDragEnd")
            .template handler<&Self::hear_as<Event::kClick, true>>("OnClick")
            .template handler<&Self::hear_as<Event::kDoubleClick, true>>("OnDoubleClick")
            .template handler<&Self::hear_as<Event::kDrag, true>>("OnDrag");
    }

private:
    template <Event kEvent>
    void hear(bool state) {
        if (active()) react(kEvent, state);
    }
    template <Event kEvent, bool kState>
    void hear_as() {
        hear<kEvent>(kState);
    }
    void OnSelect(bool state);
    void OnToggle();

    const Highlight highlight_;
    bool mStarted = false;
    bool hovered_by_selection_ = false;
};

}  // namespace client
