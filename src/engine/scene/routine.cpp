/*
 * Runs coroutines over many frames. Started routines stand in one list by rising number; each
 * frame passes over it and continues those whose wait is over, as judged by a function that
 * depends on who asks. A routine that waits for an unstarted one carries it inside and runs it
 * itself, while a started one is followed by number and wakes its followers when it ends. The
 * state is counted by its holders and destroyed with the last, so whoever continues a routine
 * holds a copy meanwhile.
 */
#include "engine/scene/routine.h"

#include <algorithm>
#include <unordered_map>

#include "engine/application/time.h"
#include "engine/object/class_info.h"
#include "engine/scene/component.h"
#include "engine/scene/routine_failure.h"

namespace engine {
namespace {

using Wait = Routine::Wait;

// One that has left keeps an empty place until the next sweep, so loops by index don't shift.
struct Started {
    std::uint64_t number;
    Routine routine;  // none once it has left
};

// In their order. The list itself never ends: routines may still stand in it when the process does.
std::vector<Started>& started() {
    static auto* const list = new std::vector<Started>;
    return *list;
}

// The place of the routine that was started with that number; null when it has left.
Routine* find(std::uint64_t number) {
    // The list can be bisected because numbers only rise and new entries go to the back.
    const auto found = std::ranges::lower_bound(started(), number, {}, &Started::number);
    const bool there = found != started().end() && found->number == number && found->routine;
    return there ? &found->routine : nullptr;
}

// By the id of a component: the numbers of its routines, and of some that have left.
std::unordered_map<std::uint32_t, std::vector<std::uint64_t>>& by_owner() {
    static auto* const numbers = new std::unordered_map<std::uint32_t, std::vector<std::uint64_t>>;
    return *numbers;
}

void add_to_owner(const Component& owner, std::uint64_t number) {
    std::vector<std::uint64_t>& numbers = by_owner()[owner.id()];
    // Sweeping only when the room is used up keeps the cost per start low. With four numbers all
    // still live, room is made for nine, so five more starts pass before the next sweep.
    if (numbers.size() == numbers.capacity()) {
        std::erase_if(numbers, [](std::uint64_t old) { return !find(old); });
        numbers.reserve(numbers.size() * 2 + 1);  // as many starts again before the next sweep
    }
    numbers.push_back(number);
}

// When a wait is over depends on who asks.
bool in_frame(const Wait& wait) {
    if (wait.kind() == Wait::kEndOfFrame) return false;
    // A wait begun in frame 10 is over in frame 11 at the earliest, even if its condition already
    // holds. Waiting for a routine is exempt.
    return (wait.since() < Time::frame() || wait.kind() == Wait::kRoutine) && wait.over();
}
bool at_end_of_frame(const Wait& wait) { return wait.kind() == Wait::kEndOfFrame; }
bool at_end_of_routine(const Wait& wait) { return wait.kind() == Wait::kRoutine && wait.over(); }
bool within_budget(const Wait& wait) { return wait.kind() == Wait::kFrame; }
bool by_hand(const Wait& wait) {
    // Frame, time and end-of-frame waits are passed without asking them.
    return (wait.kind() != Wait::kOther && wait.kind() != Wait::kRoutine) || wait.over();
}

}  // namespace

Routine::Routine(promise_type* state) : state_(state) { ++state_->uses; }

Routine::Routine(const Routine& other) : state_(other.state_) {
    if (state_) ++state_->uses;
}

Routine::~Routine() {
    if (state_ && --state_->uses == 0) state_->handle().destroy();
}

bool Routine::done() const { return state_ && state_->handle().done(); }
bool Routine::running() const { return state_ && state_->running; }

void Routine::stop() {
    // The wait stays in the state, so a later start takes up at the same point.
    if (running()) Routines::forget(*state_);
}

bool Routine::step() {
    if (!state_) return false;
    const Routine kept = *this;  // the routine may drop this one
    const bool moved = kept.state_->advance(by_hand);
    if (kept.done()) {
        // Taken out before it is thrown, so the caller alone gets it and it isn't logged as well.
        if (auto failure = std::exchange(kept.state_->failure, nullptr)) {
            if (kept.running()) Routines::forget(*kept.state_);
            std::rethrow_exception(failure);
        }
        if (kept.running()) Routines::conclude(*kept.state_);
    }
    return moved;
}

bool Routine::finish() {
    const Routine kept = *this;
    while (!kept.done()) {
        if (!Routine(kept).step()) return false;
    }
    return true;
}

// Passes one wait at most. Suppose A waits for an unstarted B: B is the innermost and is resumed
// up to its wait. Once that is over and B ends, the next turn of the loop finds A without a wait
// and resumes it in the same call.
bool Routine::promise_type::advance(bool (*over)(const Wait&)) {
    const bool started = running;
    bool moved = false;
    // A step may stop the routine that it belongs to, and then nothing around it goes on either.
    while (!handle().done() && running == started) {
        promise_type* innermost = this;
        while (innermost->inner && !innermost->inner.done()) innermost = innermost->inner.state_;
        // The routine is trying to continue itself from within; resuming a coroutine that isn't
        // suspended is undefined.
        if (innermost->busy) return moved;
        Wait* const wait = innermost->wait;
        if (wait && (moved || !over(*wait))) {
            if (running && wait->kind() == Wait::kRoutine) {
                // The number is that of the outermost routine, the one that stands in the list,
                // even if an inner one waits.
                static_cast<RoutineWait*>(wait)->add_follower(number);
            }
            return moved;
        }
        innermost->inner = nullptr;
        // Cleared before resuming: the wait object lives in the coroutine and goes when it runs
        // on, and the next wait is entered during the resume.
        innermost->wait = nullptr;
        innermost->busy = true;
        innermost->handle().resume();
        innermost->busy = false;
        moved = true;
    }
    return moved;
}

void Wait::await_suspend(std::coroutine_handle<promise_type> routine) {
    since_ = Time::frame();
    routine.promise().wait = this;
}

void RoutineWait::await_suspend(std::coroutine_handle<Routine::promise_type> waiting) {
    // A running routine is continued by the frame, so it is only waited for. Any other becomes the
    // inner one and moves with this routine.
    if (routine_.running()) {
        Wait::await_suspend(waiting);
    } else {
        waiting.promise().inner = routine_;
    }
}

void RoutineWait::add_follower(std::uint64_t number) {
    // Asked again each time the wait isn't over, but entered once. After a stop and a new start
    // the waiting routine has another number and is entered anew.
    if (std::exchange(follower_, number) != number) routine_.state_->followers.push_back(number);
}

void RoutineWait::await_resume() const {
    if (!routine_) return;
    // The first waiter to go on takes the failure; later ones find none and neither does the log.
    if (auto failure = std::exchange(routine_.state_->failure, nullptr)) {
        std::rethrow_exception(failure);
    }
}

SecondsWait::SecondsWait(double seconds) : Wait(kTime), end_(Time::now() + seconds) {}
bool SecondsWait::over() const { return Time::now() >= end_; }

void Routines::start(Component& owner, const Routine& routine, double budget) {
    if (!routine || routine.done() || routine.running()) return;
    State& state = *routine.state_;
    state.owner = &owner;
    state.budget = budget;
    state.running = true;
    static std::uint64_t starts = 0;
    state.number = ++starts;
    // Entered before it first runs, so that it can be stopped from within its own first stretch.
    started().push_back({state.number, routine});
    add_to_owner(owner, state.number);
    go_on(routine, in_frame);
}

// Taken by value: the copy keeps the state alive when the list lets go of it, and outlives a move
// of the list's storage.
void Routines::go_on(Routine routine, bool (*over)(const Wait&)) {
    State& state = *routine.state_;
    const double end = state.budget > 0 ? Time::real() + state.budget : 0;
    try {
        bool moved = state.advance(over);
        // Within the budget only plain waits for the next frame are passed; any other wait ends
        // the loop.
        while (moved && state.budget > 0 && state.running && Time::real() < end) {
            moved = state.advance(within_budget);
        }
    } catch (...) {
        // Not the routine failed but the condition that it waits for: it will never be over.
        forget(state);
        report(state, std::current_exception());
    }
    if (state.running && routine.done()) conclude(state);
}

void Routines::report(const State& state, std::exception_ptr failure) {
    // The owner may be gone by now, hence the check.
    const Object* owner = state.owner.object();
    const std::string where = owner ? owner->class_info().name() : "nothing";
    try {
        std::rethrow_exception(failure);
    } catch (const std::exception& error) {
        report_routine_failure("a routine of " + where + " failed: " + error.what());
    } catch (...) {
        report_routine_failure("a routine of " + where + " failed");
    }
}

void Routines::conclude(State& state) {
    forget(state);
    std::vector<std::uint64_t> followers = std::exchange(state.followers, {});
    // Numbers rise with each start, so the followers go on in the order in which they were
    // started.
    std::ranges::sort(followers);
    for (const std::uint64_t number : followers) {
        if (const Routine* follower = find(number)) go_on(*follower, at_end_of_routine);
    }
    // Still there: nobody waited for it.
    if (auto failure = std::exchange(state.failure, nullptr)) report(state, failure);
}

void Routines::forget(State& state) {
    state.running = false;
    // This may drop the last hold on the state, so callers keep a `Routine` of their own.
    if (Routine* place = find(state.number)) *place = nullptr;
}

void Routines::stop_all(const Component& owner) {
    // Taken out of the map first, so that starts made meanwhile can't disturb the loop.
    const auto numbers = by_owner().extract(owner.id());
    if (!numbers) return;
    for (const std::uint64_t number : numbers.mapped()) {
        // Stops a copy, because stopping empties the very place that was found.
        if (const Routine* routine = find(number)) Routine(*routine).stop();
    }
}

void Routines::run_frame() {
    // By index, since a routine may start others and the list may move. Those are reached in this
    // pass too, but a frame wait they have just begun holds them back.
    for (std::size_t i = 0; i < started().size(); ++i) {
        if (const Routine routine = started()[i].routine) go_on(routine, in_frame);
    }
    std::erase_if(started(), [](const Started& one) { return !one.routine; });
}

void Routines::run_end_of_frame() {
    // Whoever is started meanwhile waits for the next one.
    const std::size_t end = started().size();
    for (std::size_t i = 0; i < end; ++i) {
        // Nothing is removed in this pass, so the end noted above stays valid.
        if (const Routine routine = started()[i].routine) go_on(routine, at_end_of_frame);
    }
}

}  // namespace engine
