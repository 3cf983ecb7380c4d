// `AnimatorController`: what an `Animator` can play: layers of named states, each with a clip or
// none. The first state of each layer plays by itself; nothing leads from one state to another but
// a call. In a bundle it is a `.controller.json`:
//
//     {"layers": [{"states": [{"name": "stat", "clip": {"asset": "stat"}, "loop": true},
//                             {"name": "wave", "clip": {"asset": "wave"}}]},
//                 {"states": [{"name": "null"}, {"name": "nod", "clip": {"asset": "nod"}}]}]}
//
// `OverrideController`: the states of another controller, whose clips can be replaced by name. All
// animators that share it show the new clip from their next pose on.
//
//     OverrideController* set = make<OverrideController>(*controller);
//     set->set_override("walk_tmp", walk);
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/animation_clip.h"

namespace engine {

class PoseLayout;

class AnimatorController : public Asset {
public:
    struct State {
        std::string name;
        Ref<AnimationClip> clip = {};
        bool loop = false;

        static void describe(Describe<State>& c);
    };
    struct Layer {
        std::vector<State> states;

        static void describe(Describe<Layer>& c);
    };

    explicit AnimatorController(std::vector<Layer> layers = {}) : layers_(std::move(layers)) {}

    // Their number and that of their states never changes once the controller is loaded.
    const std::vector<Layer>& layers() const { return layers_; }

    // The clips that its states play now, in their order, each once.
    std::vector<AnimationClip*> clips() const;

    // Has a slot for everything that any of its clips drives.
    const std::shared_ptr<PoseLayout>& layout();

    static void describe(Describe<AnimatorController>& c);

protected:
    void set_clip(std::size_t layer, std::size_t state, AnimationClip* clip);

private:
    std::vector<Layer> layers_;
    std::shared_ptr<PoseLayout> layout_;
};

class OverrideController : public AnimatorController {
public:
    explicit OverrideController(const AnimatorController& original);

    // The states that have a clip of that name in the original play this one instead; null gives
    // them their own back. A name that no clip has changes nothing.
    void set_override(std::string_view name, AnimationClip* clip);

    // What those states play now; null for a name that no clip has.
    AnimationClip* override_of(std::string_view name) const;

    void each_ref(const RefVisitor& visitor) override;
    static void describe(Describe<OverrideController>& c);

private:
    struct Original {
        std::string name;  // kept apart: the clip may be unloaded
        Ref<AnimationClip> clip;
        std::size_t layer, state;
    };

    std::vector<Original> originals_;
};

}  // namespace engine
