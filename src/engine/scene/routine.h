// `Routine`: a piece of work that goes on over many frames, written as if it ran through.
//
//     Routine Door::Open(float time) {
//         for (float passed = 0; passed < time; passed += Time::delta()) {
//             transform().set_local_euler_angles({0, 90 * passed / time, 0});
//             co_await next_frame();
//         }
//         co_await seconds(0.5f);                       // of game time
//         co_await lamp->Light();                       // another routine, to its end
//         co_await operation;                           // an `AsyncOperation`
//         co_await until([this] { return visitor_is_in; });
//         co_await end_of_frame();                      // after this frame was drawn
//     }
//
//     Routine opening = door->start_routine(door->Open(2));
//
// Calling such a function only makes the routine. `start_routine` runs it up to its first wait
// before it returns; from then on every frame continues it after the frame steps. A wait lasts
// until the next frame at least, whatever it waits for. Only the end of the frame can come in the
// same one, and whoever waits for a routine goes on at once when that ends.
//
// The routine belongs to the component it was started on. It goes on while the component is
// disabled, and ends with it or when the object is switched off. It needn't be held on to. With a
// `Routine` in hand one can stop it, start it again where it stood, wait for it, or do without
// frames: `step` takes it past one wait, `finish` to its end.
//
// What a routine throws reaches the routine that waits for it; without one it is logged.
//
// Two things to mind:
// - Take arguments by value and objects that may go as `Ref`: the caller is gone when the routine
//   goes on.
// - A condition that owns something (a text, a `Ref`) has to be named first:
//       const auto ready = [load] { return load->ready; };
//       co_await until(ready);
#pragma once

#include <coroutine>
#include <cstdint>
#include <exception>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/object/ref.h"
#include "engine/scene/async_operation.h"

namespace engine {

class Component;

class Routine {
public:
    struct promise_type;
    class Wait;

    Routine() = default;  // none
    Routine(std::nullptr_t) {}
    Routine(const Routine& other);
    Routine(Routine&& other) noexcept : state_(std::exchange(other.state_, nullptr)) {}
    Routine& operator=(Routine other) noexcept {
        std::swap(state_, other.state_);
        return *this;
    }
    ~Routine();

    explicit operator bool() const { return state_ != nullptr; }
    bool operator==(const Routine&) const = default;

    bool done() const;     // came to its end
    bool running() const;  // was started, and is neither done nor stopped

    // It stays where it stands, and can be started again.
    void stop();

    // Goes on to the next wait at once, without regard to frames and time. What waits for anything
    // else has to be over. False when it didn't go on.
    bool step();

    // The same up to its end. False when it came to a wait that isn't over.
    bool finish();

private:
    friend class Component;
    friend class RoutineWait;
    friend class Routines;

    explicit Routine(promise_type* state);

    promise_type* state_ = nullptr;
};

// What a routine waits for. Others can be made by deriving from it.
class Routine::Wait {
public:
    enum Kind {
        kFrame,       // nothing but the next frame
        kTime,        // skipped when the routine is stepped by hand
        kEndOfFrame,  // likewise
        kRoutine,     // a started routine: over the moment that ends
        kOther,
    };

    explicit Wait(Kind kind) : kind_(kind) {}
    virtual ~Wait() = default;
    virtual bool over() const { return true; }

    Kind kind() const { return kind_; }
    std::uint32_t since() const { return since_; }  // the frame it began in

    bool await_ready() const { return false; }
    void await_suspend(std::coroutine_handle<promise_type> routine);
    void await_resume() const {}

private:
    Kind kind_;
    std::uint32_t since_ = 0;
};

inline Routine::Wait next_frame() { return Routine::Wait(Routine::Wait::kFrame); }
inline Routine::Wait end_of_frame() { return Routine::Wait(Routine::Wait::kEndOfFrame); }

class SecondsWait : public Routine::Wait {
public:
    explicit SecondsWait(double seconds);
    bool over() const override;

private:
    double end_;
};

inline SecondsWait seconds(double seconds) { return SecondsWait(seconds); }

template <typename Condition>
class ConditionWait : public Routine::Wait {
public:
    explicit ConditionWait(Condition condition)
        : Wait(kOther), condition_(static_cast<Condition&&>(condition)) {}
    bool over() const override { return condition_(); }

private:
    Condition condition_;
};

// A named condition stays with the routine. One that is made in place is copied here, and the
// compiler would end it twice if there were anything to end.
template <typename Condition>
ConditionWait<Condition> until(Condition&& condition) {
    static_assert(
        std::is_lvalue_reference_v<Condition> || std::is_trivially_destructible_v<Condition>,
        "name this condition first, then wait for it");
    return ConditionWait<Condition>(std::forward<Condition>(condition));
}

class OperationWait : public Routine::Wait {
public:
    explicit OperationWait(const AsyncOperation& operation) : Wait(kOther), operation_(operation) {}
    bool over() const override { return operation_.done(); }

private:
    const AsyncOperation& operation_;
};

// The operation has to stay until it is done: hold it in the routine.
inline OperationWait operator co_await(const AsyncOperation& operation) {
    return OperationWait(operation);
}
template <std::derived_from<AsyncOperation> T>
OperationWait operator co_await(const std::shared_ptr<T>& operation) {
    return OperationWait(*operation);
}

class RoutineWait : public Routine::Wait {
public:
    explicit RoutineWait(Routine routine) : Wait(kRoutine), routine_(std::move(routine)) {}
    bool over() const override { return routine_.done(); }
    bool await_ready() const { return !routine_ || routine_.done(); }
    void await_suspend(std::coroutine_handle<Routine::promise_type> waiting);
    void await_resume() const;

    // Has the started routine of that number go on when this wait is over.
    void add_follower(std::uint64_t number);

private:
    Routine routine_;
    std::uint64_t follower_ = 0;
};

inline RoutineWait operator co_await(Routine routine) { return RoutineWait(std::move(routine)); }

struct Routine::promise_type {
    Routine get_return_object() { return Routine(this); }
    std::suspend_always initial_suspend() const noexcept { return {}; }
    std::suspend_always final_suspend() const noexcept { return {}; }
    void return_void() const {}
    void unhandled_exception() { failure = std::current_exception(); }

    auto handle() { return std::coroutine_handle<promise_type>::from_promise(*this); }

    // Continues the innermost routine up to its next wait, and those around it as it ends. False
    // when the present wait isn't over.
    bool advance(bool (*over)(const Wait&));

    std::uint32_t uses = 0;
    bool busy = false;  // is being continued
    bool running = false;
    Wait* wait = nullptr;  // what it waits for
    Routine inner;         // the routine that it takes to its end first
    std::exception_ptr failure;

    std::vector<std::uint64_t> followers;  // the numbers of started routines that wait for it

    // Of one that was started.
    std::uint64_t number = 0;  // rises with every start
    AnyRef owner;
    double budget = 0;  // seconds
};

// What the frame does with the started routines.
class Routines {
public:
    static void run_frame();
    static void run_end_of_frame();

private:
    friend class Component;
    friend class Routine;

    using State = Routine::promise_type;

    static void start(Component& owner, const Routine& routine, double budget);
    static void stop_all(const Component& owner);
    static void go_on(Routine routine, bool (*over)(const Routine::Wait&));
    static void conclude(State& state);
    static void forget(State& state);
    static void report(const State& state, std::exception_ptr failure);
};

}  // namespace engine
