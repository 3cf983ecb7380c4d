/*
 * Moves a component through its life. Changes to its switch and its leaving end in one function,
 * which compares what should hold now with the stored flags, joins or leaves the step lists and
 * calls the steps that fall due. Steps run inside a catch for standard exceptions, so one that
 * throws such an error doesn't break off the transition around it. Flags are written before the
 * steps they guard, because a step may come back in here.
 */
#include "engine/scene/component.h"

#include "engine/application/log.h"
#include "engine/object/describe.h"
#include "engine/scene/routine.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/step_list.h"

namespace engine {

Transform& Component::transform() const { return object_->transform(); }

const std::string& Component::name() const { return object_->name(); }
void Component::set_name(std::string_view name) { object_->set_name(name); }

void Component::set_enabled(bool enabled) {
    if (enabled == enabled_) return;
    enabled_ = enabled;
    settle();
}

Routine Component::start_routine(Routine routine, double budget) {
    if (object_->active() && !left_) {
        has_routines_ = true;
        // The budget comes in milliseconds and goes on in seconds: 4 becomes 0.004.
        Routines::start(*this, routine, budget / 1000);
    } else {
        log_error("a routine can't start on \"" + name() + "\": it is inactive");
    }
    return routine;
}

void Component::stop_routines() {
    // The flag spares components without routines the lookup by owner.
    if (std::exchange(has_routines_, false)) Routines::stop_all(*this);
}

void Component::call(void (Component::*step)(), const char* name) {
    try {
        (this->*step)();
    } catch (const std::exception& error) {
        StepList::report(*this, name, error);
    }
}

void Component::settle() {
    const unsigned steps = class_info().steps();
    if (!awoken_ && !left_ && object_->active()) {
        // Set before awake runs, so a setter called in there can't wake it twice.
        awoken_ = true;
        if (steps & kAwake) call(&Component::awake, "awake");
    }
    // Asked anew: waking may have changed all of it.
    const bool runs = enabled_ && awoken_ && !left_ && object_->active();
    if (runs == running_) return;
    // Noted before any step: if enable switches the component off, the nested call finds it
    // running, takes it off the lists and calls disable.
    running_ = runs;
    if (runs) {
        // The lists are joined before enable is called. Joining afterwards would put back a
        // component that switched itself off in there.
        if ((steps & kStart) && !started_) Steps::starts.join(this);
        if (steps & kFixedUpdate) Steps::fixed_updates.join(this);
        if (steps & kUpdate) Steps::updates.join(this);
        if (steps & kLateUpdate) Steps::late_updates.join(this);
        if (steps & kEnable) call(&Component::enable, "enable");
    } else {
        if (steps & kStart) Steps::starts.leave(this);
        if (steps & kFixedUpdate) Steps::fixed_updates.leave(this);
        if (steps & kUpdate) Steps::updates.leave(this);
        if (steps & kLateUpdate) Steps::late_updates.leave(this);
        if (steps & kDisable) call(&Component::disable, "disable");
    }
}

void Component::take_leave() {
    if (left_) return;
    // Set first, as it makes the component count as not running, so disable comes now, and no
    // routine can start from here on.
    left_ = true;
    settle();
    stop_routines();
    if (awoken_ && (class_info().steps() & kEnd)) call(&Component::end, "end");
}

void Component::dismantle() {
    take_leave();
    object_->forget(this);
}

void Component::describe(Describe<Component>& c) {
    c.stored<&Component::enabled_>("enabled")
        .property<&Component::name, &Component::set_name>("name")
        .property<[](Component& self) { return self.id(); }>("id")
        .property<&Component::enabled, &Component::set_enabled>("enabled")
        .property<&Component::active>("active")
        .property<[](Component& self) { return &self.object(); }>("object")
        .property<[](Component& self) { return &self.transform(); }>("transform");
}

}  // namespace engine
