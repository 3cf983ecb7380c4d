/*
 * Keeps a clock for what each layer plays and turns all layers into one pose. `play` and
 * `cross_fade` only change the layers' playbacks; `advance` moves the clocks and ends fades;
 * `pose` starts from the rig's rest values, lets the layers change them from the lowest up, and
 * writes the result to the objects. A fading layer goes through `mix`, which blends two influences
 * slot by slot. Layers and rig are made together by `ready`, so code that plays, advances or poses
 * calls it first. Scratch buffers are static and shared by all animators, so no two may pose at
 * the same time.
 */
#include "engine/animation/animator.h"

#include <algorithm>
#include <cmath>

#include "engine/animation/pose_math.h"
#include "engine/finite.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace engine {
namespace {

using State = AnimatorController::State;

float length_of(const State* state) { return state && state->clip ? state->clip->length() : 0; }

// At either end the other value isn't read into the result. `mix` relies on that, because a slot
// with weight 0 may hold a leftover of an earlier use.
inline Vector4 mixed_value(const Vector4& from, const Vector4& to, float share,
                           ClipTarget::Property property) {
    if (share <= 0) return from;
    if (share >= 1) return to;
    if (property == ClipTarget::Property::kRotation) return blend_rotations(from, to, share);
    return narrow(wide(from) + (wide(to) - wide(from)) * share);
}

// A renderer on or below it that a camera sees, else any, else null.
Renderer* best_seen(const Transform& tree) {
    Renderer* best = nullptr;
    // Notes any renderer but says true only for a visible one, which ends the search. If none is
    // visible, `best` is the last one found, so the caller can tell "all hidden" from "no
    // renderer".
    const auto take = [&](Renderer* renderer) {
        if (renderer) best = renderer;
        return renderer && renderer->visible();
    };
    for (Component* component : tree.object().all_components()) {
        if (take(as<Renderer>(component))) return best;
    }
    for (const Transform* child : tree.children()) {
        if (take(best_seen(*child))) return best;
    }
    return best;
}

}  // namespace

// Null goes on even if no controller is set, so that a rig which is still there is put to rest and
// dropped.
void Animator::set_controller(AnimatorController* controller) {
    if (controller && controller == controller_.get()) return;
    if (rig_) {
        rig_->bind(transform());    // its clips may have got more to drive since the last pose
        rig_->write(rig_->rest());  // or the next rig would take this pose for the rest
    }
    controller_ = controller;
    layers_.clear();
    // Must go together with the layers: `ready` sizes them only when there is no rig.
    rig_.reset();
    pose_before_drawing();
}

// New layers start with state 0 at time 0, which is how the first state plays by itself.
bool Animator::ready() {
    if (!controller_) return false;
    if (!rig_) {
        rig_.emplace(controller_->layout());
        layers_.resize(controller_->layers().size());
    }
    return true;
}

// Calls `start(layer, state index)` where the state is found. A name ends the search at its first
// layer; an empty name goes on through all layers that `layer` admits. With layers {stat, wave}
// and {null, nod}, "nod" gives index 2 in the first, which is its size, so it is skipped, and
// starts index 1 in the second. The same test skips a layer without states.
template <typename Start>
bool Animator::begin_state(std::string_view state, int layer, Start start) {
    if (!ready()) return false;
    bool started = false;
    for (int i = 0; i < int(layers_.size()); ++i) {
        if (layer != kAnyLayer && layer != i) continue;
        const std::vector<State>& states = controller_->layers()[i].states;
        const std::size_t found =
            state.empty()
                ? layers_[i].playing.state
                : std::size_t(std::ranges::find(states, state, &State::name) - states.begin());
        if (found >= states.size()) continue;
        start(i, found);
        started = true;
        if (!state.empty()) break;
    }
    return started;
}

bool Animator::play(std::string_view state, int layer, float normalized_time) {
    return begin_state(state, layer, [&](int i, std::size_t found) {
        layers_[i].playing = {found, finite_or_zero(normalized_time)};
        // Breaks off a running fade: with no length, `leaving` and `still` are no longer looked
        // at.
        layers_[i].fade_length = 0;
    });
}

// Only for a layer that is fading, since it divides by the fade's length, and after the rig is
// bound. Slots that neither side drives are not passed to `take`.
template <typename Take>
void Animator::mix(int index, Take take) {
    static Influence moving, coming;
    Layer& layer = layers_[index];
    const std::size_t slots = rig_->rest().size();
    Influence& from = layer.from_still ? layer.still : moving;
    if (layer.from_still) {
        from.values.resize(slots);  // a clip may have come since
        // New slots get weight 0, so the still doesn't claim what it never showed.
        from.weights.resize(slots);
    } else {
        influence_of(index, layer.leaving, from);
    }
    influence_of(index, layer.playing, coming);

    // Stays below 1, because `advance` ends the fade once `faded` reaches the length. 0.1 s into a
    // fade of 0.4 s gives 0.25.
    const auto share = float(layer.faded / layer.fade_length);
    const PoseLayout::Place* const places = rig_->layout().places().data();
    const Vector4 *const left = from.values.data(), *const came = coming.values.data();
    const auto mixed = [&](std::size_t slot, float of_coming) {
        return mixed_value(left[slot], came[slot], of_coming, places[slot].property);
    };
    // No weights means that a side drives every slot, so here all weights are 1.
    if (from.weights.empty() && coming.weights.empty()) {
        for (std::size_t slot = 0; slot < slots; ++slot) take(slot, 1, mixed(slot, share));
        return;
    }
    const auto weight_in = [](const Influence& influence, std::size_t slot) {
        return influence.weights.empty() ? 1 : influence.weights[slot];
    };
    for (std::size_t slot = 0; slot < slots; ++slot) {
        const float of_left = weight_in(from, slot), of_came = weight_in(coming, slot);
        // The weight fades from one side's to the other's, and the value leans to each side by its
        // part of that weight. With weights 0.5 and 1 at share 0.5, the weight is 0.75 and the
        // coming value counts 0.5 / 0.75, or two thirds. If only the coming side drives the slot,
        // its value counts fully and just the weight grows.
        const float weight = of_left + (of_came - of_left) * share;
        if (weight > 0) take(slot, weight, mixed(slot, of_came * share / weight));
    }
}

bool Animator::cross_fade(std::string_view state, float seconds, int layer, float offset) {
    return begin_state(state, layer, [&](int i, std::size_t found) {
        Layer& fader = layers_[i];
        if (fading(i)) {
            rig_->bind(transform());
            static Influence still;  // what the layer has may be what it fades from
            still.values.resize(rig_->rest().size());
            // `mix` skips slots that nothing drives, so they must be 0 beforehand.
            still.weights.assign(rig_->rest().size(), 0);
            mix(i, [](std::size_t slot, float weight, const Vector4& value) {
                still.values[slot] = value;
                still.weights[slot] = weight;
            });
            fader.still = still;
        }
        // Has to be asked before the new length is set below, while `fading` still tells of the
        // old fade.
        fader.from_still = fading(i);
        fader.leaving = std::exchange(fader.playing, {found, 0});
        const float length = length_of(state_of(i, fader.playing));
        // From seconds to lengths: an offset of 0.5 in a clip of 2 s starts at 0.25. Without a
        // length the time stays 0.
        if (length > 0) fader.playing.time = double(finite_or_zero(offset)) / length;
        // Zero or less makes no fade: the new state shows at once.
        fader.fade_length = finite_or_zero(seconds);
        fader.faded = 0;
    });
}

// A negative layer becomes a huge index and so is out of range too. Before the layers are made,
// the default stands for state 0 at time 0, so `state` can already report the first state.
Animator::Playback Animator::playback(int layer, Playback Layer::*which) const {
    return std::size_t(layer) < layers_.size() ? layers_[layer].*which : Playback{};
}

const State* Animator::state_of(int layer, const Playback& playback) const {
    if (!controller_ || std::size_t(layer) >= controller_->layers().size()) return nullptr;
    const std::vector<State>& states = controller_->layers()[layer].states;
    return playback.state < states.size() ? &states[playback.state] : nullptr;
}

AnimatorState Animator::report(int layer, const Playback& playback) const {
    const State* const state = state_of(layer, playback);
    if (!state) return {};
    const float length = length_of(state);
    return {state->name, length, length > 0 ? float(playback.time) : 1, state->loop};
}

// A positive length is the only mark of a fade; whatever ends one sets it to 0.
bool Animator::fading(int layer) const {
    return controller_ && std::size_t(layer) < layers_.size() && layers_[layer].fade_length > 0;
}

// When a fade from A to B is broken off by one to C, this reports B, though the layer fades from a
// still of A and B.
AnimatorState Animator::state(int layer) const {
    return report(layer, playback(layer, fading(layer) ? &Layer::leaving : &Layer::playing));
}

AnimatorState Animator::next_state(int layer) const {
    return fading(layer) ? report(layer, layers_[layer].playing) : AnimatorState{};
}

float Animator::normalized_time(int layer) const {
    const Playback playing = playback(layer, &Layer::playing);
    const State* const state = state_of(layer, playing);
    return !state ? 0 : length_of(state) > 0 ? float(playing.time) : 1;
}

void Animator::rebind() {
    if (rig_) rig_->rebind(transform());
    // Makes `culled` search again, as the renderers below may be others now.
    out_of_sight_ = false;
}

void Animator::restart() {
    for (Layer& layer : layers_) {
        layer.playing = {};
        layer.fade_length = 0;
    }
    set_speed(1);
}

void Animator::enable() {
    ClipPlayer::enable();
    out_of_sight_ = false;
}

// Clocks count in lengths: 0.5 s of a 2 s clip adds 0.25. They are not wrapped here, `sample` does
// that.
void Animator::advance(double seconds) {
    if (!ready()) return;
    for (int i = 0; i < int(layers_.size()); ++i) {
        const auto run = [&](Playback& playback) {
            const float length = length_of(state_of(i, playback));
            if (length > 0) playback.time += seconds / length;
        };
        Layer& layer = layers_[i];
        run(layer.playing);
        if (!fading(i)) continue;
        run(layer.leaving);
        // Counted without sign, so that a fade also ends when time runs backwards.
        layer.faded += std::abs(seconds);
        if (layer.faded >= layer.fade_length) layer.fade_length = 0;
    }
}

// Writes only the slots that the clip drives and returns them; the other values stay as they were.
// Empty when there is no clip.
std::span<const std::uint32_t> Animator::sample(int layer, const Playback& playback,
                                                std::span<Vector4> values) {
    const State* const state = state_of(layer, playback);
    if (!state || !state->clip) return {};
    const AnimationClip& clip = *state->clip;
    // A loop wraps in both directions: 2.25 becomes 0.25, and -0.25 becomes 0.75. Otherwise the
    // clip holds at its ends.
    const double share = state->loop ? playback.time - std::floor(playback.time)
                                     : std::clamp(playback.time, 0.0, 1.0);
    const std::span<const std::uint32_t> slots = rig_->layout().slots_of(clip);
    clip.evaluate(float(share * clip.length()), slots, values);
    return slots;
}

void Animator::influence_of(int layer, const Playback& playback, Influence& influence) {
    const std::size_t slots = rig_->rest().size();
    influence.values.resize(slots);
    influence.weights.clear();
    const std::span<const std::uint32_t> driven = sample(layer, playback, influence.values);
    const State* const state = state_of(layer, playback);
    // The first test also makes sure that there is a clip to ask about.
    if (!driven.empty() && rig_->layout().drives_all(*state->clip)) return;
    // They were cleared above, so all of them start at 0 here.
    influence.weights.resize(slots);
    for (const std::uint32_t slot : driven) influence.weights[slot] = 1;
}

void Animator::pose() {
    if (!ready()) return;
    static std::vector<Vector4> values;
    rig_->bind(transform());
    // Starting from rest each time puts back whatever no layer drives now.
    values = rig_->rest();
    for (int i = 0; i < int(layers_.size()); ++i) {
        if (!fading(i)) {
            sample(i, layers_[i].playing, values);
            continue;
        }
        mix(i, [pose = values.data(), places = rig_->layout().places().data()](
                   std::size_t slot, float weight, const Vector4& value) {
            // Blends over what the lower layers left. In a fade from a state without a clip,
            // weight 0.25 moves the slot a quarter of the way to the new value.
            pose[slot] = mixed_value(pose[slot], value, weight, places[slot].property);
        });
    }
    rig_->write(values);
}

// Once out of sight, it stays so without a search in each frame, until `wake_above`, `enable` or
// `rebind` clears the flag. The renderer last seen is tried first, to spare the walk through the
// tree. With no renderer at all it is not culled.
bool Animator::culled() {
    if (culling != Culling::kCullTransforms) return out_of_sight_ = false;
    if (out_of_sight_) return true;
    if (in_sight_ && in_sight_->visible()) return false;
    in_sight_ = best_seen(transform());
    return out_of_sight_ = in_sight_ && !in_sight_->visible();
}

void Animator::wake_above(Renderer& renderer) {
    for (const Transform* above = &renderer.transform(); above; above = above->parent()) {
        Animator* const animator = above->object().component<Animator>();
        // The flag is cleared for an inactive animator too, but only an active one is posed.
        if (animator && std::exchange(animator->out_of_sight_, false) && animator->active()) {
            animator->pose();
        }
    }
}

void AnimatorState::describe(Describe<AnimatorState>& c) {
    c.property<[](const AnimatorState& state) { return state.name; }>("name")
        .property<[](const AnimatorState& state) { return state.length; }>("length")
        .property<[](const AnimatorState& state) { return state.normalized_time; }>(
            "normalizedTime")
        .property<[](const AnimatorState& state) { return state.loop; }>("loop");
}

// Without a layer, `Play` and `CrossFade` take any that has the state, while the queries ask layer
// 0.
void Animator::describe(Describe<Animator>& c) {
    using Index = std::optional<int>;
    using Number = std::optional<float>;
    c.base<ClipPlayer>()
        .stored<&Animator::controller_>("controller")
        .stored<&Animator::culling>("culling")
        .property<&Animator::controller, &Animator::set_controller>("controller")
        .property<&Animator::culling>("culling")
        .enumeration<Culling>("Culling", {{"AlwaysAnimate", Culling::kAlwaysAnimate},
                                          {"CullTransforms", Culling::kCullTransforms}})
        .function<[](Animator& self, std::string_view state, Index layer, Number time) {
            return self.play(state, layer.value_or(kAnyLayer), time.value_or(0));
        }>("Play", "state, layer, time")
        .function<[](Animator& self, std::string_view state, float seconds, Index layer,
                     Number offset) {
            return self.cross_fade(state, seconds, layer.value_or(kAnyLayer), offset.value_or(0));
        }>("CrossFade", "state, seconds, layer, offset")
        .function<[](Animator& self, Index layer) { return self.state(layer.value_or(0)); }>(
            "State", "layer")
        .function<[](Animator& self, Index layer) { return self.next_state(layer.value_or(0)); }>(
            "NextState", "layer")
        .function<[](Animator& self, Index layer) { return self.fading(layer.value_or(0)); }>(
            "IsFading", "layer")
        .function<&Animator::rebind>("Rebind")
        .function<&Animator::restart>("Restart");
}

}  // namespace engine
