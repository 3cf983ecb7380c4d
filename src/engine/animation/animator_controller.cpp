/*
 * Holds the states that animators play and one layout with a slot for all that their clips drive.
 * The layout is made on first request and then grows when `set_clip` brings a new clip. An
 * override controller copies another's layers, notes which clip each state had, and swaps clips by
 * those noted names.
 */
#include "engine/animation/animator_controller.h"

#include <algorithm>

#include "engine/animation/rig.h"
#include "engine/object/describe.h"

namespace engine {

std::vector<AnimationClip*> AnimatorController::clips() const {
    std::vector<AnimationClip*> all;
    for (const Layer& layer : layers_) {
        for (const State& state : layer.states) {
            AnimationClip* const clip = state.clip.get();
            // A plain search keeps the order of the states, which a set would lose.
            if (clip && std::ranges::find(all, clip) == all.end()) all.push_back(clip);
        }
    }
    return all;
}

const std::shared_ptr<PoseLayout>& AnimatorController::layout() {
    if (!layout_) {
        layout_ = std::make_shared<PoseLayout>();
        for (const AnimationClip* clip : clips()) layout_->slots_of(*clip);
    }
    return layout_;
}

// Without a layout there is nothing to add, as `layout` will gather the clips of that moment. The
// slots of the replaced clip stay. The indices are not checked.
void AnimatorController::set_clip(std::size_t layer, std::size_t state, AnimationClip* clip) {
    layers_[layer].states[state].clip = clip;
    if (layout_ && clip) layout_->slots_of(*clip);
}

void AnimatorController::State::describe(Describe<State>& c) {
    c.stored<&State::name>("name").stored<&State::clip>("clip").stored<&State::loop>("loop");
}

void AnimatorController::Layer::describe(Describe<Layer>& c) { c.stored<&Layer::states>("states"); }

void AnimatorController::describe(Describe<AnimatorController>& c) {
    c.base<Asset>()
        .stored<&AnimatorController::layers_>("layers")
        .property<&AnimatorController::clips>("clips");
}

// Copies the layers but not the layout, so its overrides don't touch the original. If that is an
// override controller itself, the clips it plays now count as the originals here.
OverrideController::OverrideController(const AnimatorController& original)
    : AnimatorController(original.layers()) {
    for (std::size_t layer = 0; layer < layers().size(); ++layer) {
        const std::vector<State>& states = layers()[layer].states;
        for (std::size_t state = 0; state < states.size(); ++state) {
            const Ref<AnimationClip>& clip = states[state].clip;
            if (clip) originals_.push_back({clip->name(), clip, layer, state});
        }
    }
}

// Compares with the noted name, not that of the current clip, so a state can be overridden again
// and again. It goes on after a match, since several states may share a clip.
void OverrideController::set_override(std::string_view name, AnimationClip* clip) {
    for (const Original& original : originals_) {
        if (original.name != name) continue;
        set_clip(original.layer, original.state, clip ? clip : original.clip.get());
    }
}

AnimationClip* OverrideController::override_of(std::string_view name) const {
    const auto found = std::ranges::find(originals_, name, &Original::name);
    if (found == originals_.end()) return nullptr;
    // The first match answers for all, as an override reaches every state of that name.
    return layers()[found->layer].states[found->state].clip.get();
}

void OverrideController::each_ref(const RefVisitor& visitor) {
    AnimatorController::each_ref(visitor);
    // An overridden clip is no longer in the layers, so its reference here has to be visited as
    // well.
    for (Original& original : originals_) visitor(original.clip, class_of<AnimationClip>());
}

void OverrideController::describe(Describe<OverrideController>& c) {
    c.base<AnimatorController>()
        .function<[](AnimatorController* original) {
            return original ? make<OverrideController>(*original) : nullptr;
        }>("New", "original")
        .function<&OverrideController::set_override>("SetOverride", "name, clip")
        .function<&OverrideController::override_of>("OverrideOf", "name");
}

}  // namespace engine
