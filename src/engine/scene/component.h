// `Component`: one ability of a scene object, and the base of everything that content, scripts and
// the client put onto objects.
//
// A component overrides the steps that it wants, publicly; the others cost nothing. In order:
//
//     awake      once, inside the call that made it or that first activated its object
//     enable     each time it begins to be enabled on an active object, and on creation after awake
//     start      once, before its first frame, late or fixed step or camera
//     fixed_update, update, late_update
//     disable    the opposite of enable; also before its end
//     end        once, before references to it test as absent; only if it ever awoke
//
// Those around drawing hold for the cameras and renderers of the component's own object:
//
//     before_cull, before_render, after_render, apply_effect      its camera draws
//     will_render                                                 `Camera::current()` sees it
//     became_visible, became_invisible                            to any camera, to none
//
// Enabling and activating act inside the setter, and only when "enabled on an active object"
// really changes. Any step may add, remove or destroy any component or object, its own too. What a
// step throws is logged, and the others go on.
#pragma once

#include <cstdint>
#include <type_traits>

#include "engine/object/object.h"

namespace engine {

class RenderTexture;
class Routine;
class SceneObject;
class Transform;

class Component : public Object {
public:
    // Bits of `ClassInfo::steps`.
    enum Step : unsigned {
        kAwake = 1,
        kEnable = 2,
        kStart = 4,
        kFixedUpdate = 8,
        kUpdate = 16,
        kLateUpdate = 32,
        kDisable = 64,
        kEnd = 128,
        kBeforeCull = 256,
        kBeforeRender = 512,
        kAfterRender = 1024,
        kApplyEffect = 2048,
        kWillRender = 4096,
        kBecameVisible = 8192,
        kBecameInvisible = 16384,
    };

    SceneObject& object() const { return *object_; }
    Transform& transform() const;

    // A component is called what its object is called.
    const std::string& name() const override;
    void set_name(std::string_view name) override;

    bool enabled() const { return enabled_; }
    void set_enabled(bool enabled);
    bool active() const { return running_; }  // enabled, and its object active in the hierarchy

    // Runs the routine up to its first wait, and on with every frame; see `routine.h`. With a
    // budget, what waits for nothing but the next frame goes on in this one until so many
    // milliseconds have passed. On an inactive object it doesn't start, which is logged.
    Routine start_routine(Routine routine, double budget = 0);
    void stop_routines();

    virtual void awake() {}
    virtual void enable() {}
    virtual void start() {}
    virtual void fixed_update() {}
    virtual void update() {}
    virtual void late_update() {}
    virtual void disable() {}
    virtual void end() {}

    virtual void before_cull() {}
    virtual void before_render() {}
    virtual void after_render() {}
    // Draws the finished picture, changed, into the destination.
    virtual void apply_effect(RenderTexture* /*source*/, RenderTexture* /*destination*/) {}
    virtual void will_render() {}
    virtual void became_visible() {}
    virtual void became_invisible() {}

    static void describe(Describe<Component>& c);

    template <typename T>
    static constexpr unsigned steps_of();

protected:
    Component() = default;
    void dismantle() override;

private:
    friend class SceneObject;
    friend class StepList;
    friend class TreeCopy;

    // Brings it in line with its switch and its object: wakes it, enables it or disables it.
    void settle();
    void take_leave();  // its last steps
    void call(void (Component::*step)(), const char* name);

    SceneObject* object_ = nullptr;
    bool enabled_ = true;
    bool running_ = false;
    bool awoken_ = false;
    bool started_ = false;
    bool left_ = false;
    bool has_routines_ = false;
    std::uint32_t places_[4]{};  // in each step's list, from 1
};

template <typename T>
constexpr unsigned Component::steps_of() {
    // A step that nobody overrides still has Component as its class.
    const auto own = []<typename C, typename... A>(void (C::*)(A...), Step step) -> unsigned {
        return std::is_same_v<C, Component> ? 0u : step;
    };
    return own(&T::awake, kAwake) | own(&T::enable, kEnable) | own(&T::start, kStart) |
           own(&T::fixed_update, kFixedUpdate) | own(&T::update, kUpdate) |
           own(&T::late_update, kLateUpdate) | own(&T::disable, kDisable) | own(&T::end, kEnd) |
           own(&T::before_cull, kBeforeCull) | own(&T::before_render, kBeforeRender) |
           own(&T::after_render, kAfterRender) | own(&T::apply_effect, kApplyEffect) |
           own(&T::will_render, kWillRender) | own(&T::became_visible, kBecameVisible) |
           own(&T::became_invisible, kBecameInvisible);
}

}  // namespace engine
