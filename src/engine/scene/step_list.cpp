/*
 * Keeps the components that are due for a step, in the order they joined. Each component stores
 * its own place in each list, so leaving needs no search. An entry that leaves becomes null, which
 * keeps the indices of a running walk valid; the gaps are closed when a walk ends.
 */
#include "engine/scene/step_list.h"

#include "engine/application/log.h"
#include "engine/object/class_info.h"

namespace engine {

StepList Steps::starts(0, "start");
StepList Steps::fixed_updates(1, "fixed_update");
StepList Steps::updates(2, "update");
StepList Steps::late_updates(3, "late_update");

void StepList::join(Component* component) {
    components_.push_back(component);
    // Counted from 1, as 0 means absent: the third to join gets 3 and stands in `components_[2]`.
    component->places_[index_] = static_cast<std::uint32_t>(components_.size());
}

void StepList::leave(Component* component) {
    std::uint32_t& place = component->places_[index_];
    if (place == 0) return;
    components_[place - 1] = nullptr;
    place = 0;
    ++gaps_;
}

void StepList::run_starts() {
    for (std::size_t i = 0; i < components_.size(); ++i) {
        Component* component = components_[i];
        if (component) run_start(component);
    }
    close_gaps();
}

void StepList::run_start(Component* component) {
    if (component->places_[index_] == 0) return;
    // Done before the call, so that a nested call for the same component finds place 0 and
    // returns.
    leave(component);
    component->started_ = true;
    component->call(&Component::start, "start");
}

void StepList::close_gaps() {
    if (gaps_ == 0) return;
    std::size_t kept = 0;
    for (Component* component : components_) {
        if (!component) continue;
        // Order is kept: A, null, C becomes A, C, and the place of C goes from 3 to 2.
        components_[kept++] = component;
        component->places_[index_] = static_cast<std::uint32_t>(kept);
    }
    components_.resize(kept);
    gaps_ = 0;
}

void StepList::report(const Component& component, const char* step, const std::exception& error) {
    log_error(component.class_info().name() + "." + step + ": " + error.what());
}

}  // namespace engine
