// `StepList`: the components that one kind of step is due for, in the order they joined.
//
// Components join and leave by themselves as they begin and cease to run. The list may change
// while it is walked: who leaves isn't called any more, who joins is called from the next walk on.
// Joining and leaving cost the same however long the list is.
#pragma once

#include <cstddef>
#include <exception>
#include <vector>

#include "engine/scene/component.h"

namespace engine {

class StepList {
public:
    StepList(unsigned index, const char* name) : index_(index), name_(name) {}

    void join(Component* component);
    void leave(Component* component);

    // Calls the step of everyone in the list.
    template <void (Component::*Call)()>
    void run() {
        const std::size_t end = components_.size();
        Component* component = nullptr;
        for (std::size_t i = 0; i < end;) {
            try {
                while (i < end) {
                    component = components_[i++];
                    if (component) (component->*Call)();
                }
            } catch (const std::exception& error) {
                report(*component, name_, error);
            }
        }
        close_gaps();
    }

    // Calls the start step of everyone in the list and of those who join meanwhile, and empties it.
    void run_starts();

    // The same for one, before a step that can't wait for the others.
    void run_start(Component* component);

    static void report(const Component& component, const char* step, const std::exception& error);

private:
    void close_gaps();

    unsigned index_;
    const char* name_;
    std::vector<Component*> components_;  // null where one left
    std::size_t gaps_ = 0;
};

struct Steps {
    static StepList starts, fixed_updates, updates, late_updates;
};

}  // namespace engine
