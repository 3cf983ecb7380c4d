// `Once<void(Args...)>`: a callback that is called at most once. Who keeps one takes it out,
// finishes its own state, and calls it last: the callback may then start the next piece of work, or
// destroy its keeper.
//
//     Once<void(bool)> done_;
//     ...
//     auto done = std::exchange(done_, {});
//     busy_ = false;
//     done(true);                                 // nothing happens when there was none
//
// It can hold what can't be copied, such as a reference into the scripts, and lets go of it with
// the call.
#pragma once

#include <memory>
#include <type_traits>
#include <utility>

namespace client {

template <typename Signature>
class Once;

template <typename... Args>
class Once<void(Args...)> {
public:
    Once() = default;
    Once(std::nullptr_t) {}
    template <typename F>
    requires(!std::is_same_v<std::decay_t<F>, Once> && std::is_invocable_v<F&, Args...>) Once(F&& f)
        : call_(std::make_unique<Held<std::decay_t<F>>>(std::forward<F>(f))) {}

    explicit operator bool() const { return call_ != nullptr; }

    void operator()(Args... args) {
        if (const auto call = std::exchange(call_, nullptr)) call->run(std::forward<Args>(args)...);
    }

private:
    struct Call {
        virtual ~Call() = default;
        virtual void run(Args... args) = 0;
    };
    template <typename F>
    struct Held : Call {
        template <typename G>
        explicit Held(G&& g) : f(std::forward<G>(g)) {}
        void run(Args... args) override { f(std::forward<Args>(args)...); }
        F f;
    };

    std::unique_ptr<Call> call_;
};

}  // namespace client
