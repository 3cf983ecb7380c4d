// `BehaviourHelper`: tells scripts what happens to a scene object.
//
//     local helper = object:AddComponent(BehaviourHelper)
//     helper:RigisterTriggerEnter(function(other) print(other.name) end)
//
// Each function that is registered is called at its event, in the order of registration, as often
// as it was registered, until the component ends; it can't be taken back. Visibility is told only
// when it changes, and an object begins as invisible.
#pragma once

#include <functional>
#include <vector>

#include "engine/lua/values.h"
#include "engine/scene/scene_object.h"

namespace client {

class BehaviourHelper : public engine::Component {
public:
    using sceneObjectDelegate = std::function<void(engine::SceneObject*)>;

    // Called with this component's own object, after the registered functions.
    sceneObjectDelegate OnBecameVisibleDelete;
    sceneObjectDelegate OnBecameInvisibleDelete;

    void RigisterStartCall(const engine::LuaFunction& function) { add(start_, function); }
    void RigisterUpdateCall(const engine::LuaFunction& function) { add(update_, function); }
    void RigisterOnDestroy(const engine::LuaFunction& function) { add(end_, function); }
    void RigisterBecameVisibleCall(const engine::LuaFunction& function) { add(visible_, function); }
    void RigisterBecameInVisibleCall(const engine::LuaFunction& function) {
        add(invisible_, function);
    }
    // These get the scene object of the other collider.
    void RigisterTriggerEnter(const engine::LuaFunction& function) { add(enter_, function); }
    void RigisterTriggerStay(const engine::LuaFunction& function) { add(stay_, function); }
    void RigisterTriggerExit(const engine::LuaFunction& function) { add(exit_, function); }

    void start() override { call(start_); }
    void update() override { call(update_); }
    void end() override;
    void became_visible() override;
    void became_invisible() override;
    void OnTriggerEnter(engine::Component* other) {
        call(enter_, other ? &other->object() : nullptr);
    }
    void OnTriggerStay(engine::Component* other) {
        call(stay_, other ? &other->object() : nullptr);
    }
    void OnTriggerExit(engine::Component* other) {
        call(exit_, other ? &other->object() : nullptr);
    }

    static void describe(engine::Describe<BehaviourHelper>& c);

private:
    using Chain = std::vector<engine::LuaFunction>;

    static void add(Chain& chain, const engine::LuaFunction& function) {
        if (function) chain.push_back(function);
    }
    template <typename... Args>
    static void call(const Chain& chain, Args... args) {
        // What is registered meanwhile waits for the next event.
        for (std::size_t i = 0, end = chain.size(); i < end && i < chain.size(); ++i) {
            const engine::LuaFunction function = chain[i];
            function.call(args...);
        }
    }

    Chain start_, update_, end_, visible_, invisible_, enter_, stay_, exit_;
    bool is_visible_ = false;
};

}  // namespace client
