// `Reset`: puts static state back as it was when the process began, so that one process can run
// one client after another, as tests do. State joins with a line beside it, in a source file:
//
//     int pending = 0;
//     std::vector<Ref<Light>> lights;
//     const engine::Reset reset{pending, lights};
//
//     static const engine::Reset reset_;                    // in a class with static members,
//     const engine::Reset Fog::reset_{density, color};      // and in its source file
//
//     const engine::Reset reset{[] { pool().clear(); }};    // whatever a value can't say
//
// A variable gets a copy of the value that it has at this line; one that can't be copied is
// emptied. A function is called. The lines are carried out in no order, when scene objects and
// services have ended (`app/whole_client.h`). Main thread.
//
// A `Singleton` needs no line, nor do static variables that their class describes as properties
// (`object/describe.h`).
#pragma once

#include <type_traits>

namespace engine {

class Reset {
public:
    template <typename... State>
    explicit Reset(State&&... state) {
        (join(static_cast<State&&>(state)), ...);
    }

    static void all();

private:
    struct Step {
        virtual void run() const = 0;
    };
    template <typename Work>
    struct StepOf final : Step {
        explicit StepOf(const Work& work) : work(work) {}
        void run() const override { work(); }
        Work work;
    };
    struct Steps;
    static void keep(const Step* step);  // for good

    template <typename T>
    static constexpr bool copies() {
        if constexpr (requires { typename T::value_type; }) {  // containers all claim that they do
            if (!std::is_copy_constructible_v<typename T::value_type>) return false;
        }
        return std::is_copy_constructible_v<T>;
    }

    template <typename T>
    static void join(T&& state) {
        using Value = std::remove_reference_t<T>;
        if constexpr (!std::is_reference_v<T>) {
            keep(new StepOf<T>(state));
        } else if constexpr (requires { state.store(state.load()); }) {
            join([&state, first = state.load()] { state.store(first); });
        } else if constexpr (copies<Value>()) {
            join([&state, first = state] { state = first; });
        } else {
            join([&state] { state = Value(); });
        }
    }
};

}  // namespace engine
