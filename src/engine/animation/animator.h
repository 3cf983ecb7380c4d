// `Animator`: poses the objects on and below its own by the states of an `AnimatorController`.
//
//     animator->set_controller(controller);       // the first state of each layer plays
//     animator->cross_fade("walk", 0.3f);
//     if (animator->state().normalized_time >= 1) ...
//
// A higher layer overrides what its clip drives. What only other clips of the controller drive is
// put to rest, as it was when the animator first posed. The pose is written in every frame, also at
// speed 0, so late steps can bend it and find it straight again the next time.
//
// It can be told what to play while it is inactive, and goes on where it was when it is switched on
// again. A copy of it starts afresh.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/animator_controller.h"
#include "engine/animation/clip_player.h"
#include "engine/animation/rig.h"

namespace engine {

class Renderer;

// What a layer plays at one moment. All is empty where there is no such layer or state.
struct AnimatorState {
    std::string name;
    float length = 0;           // of its clip, in seconds
    float normalized_time = 0;  // in lengths: runs on past 1, and below 0. Without a length, 1
    bool loop = false;

    static void describe(Describe<AnimatorState>& c);
};

class Animator : public ClipPlayer {
public:
    enum class Culling : int {
        kAlwaysAnimate,
        // While no camera sees a renderer on or below its object, only its clock runs. It is posed
        // before one of them is drawn again.
        kCullTransforms,
    };
    static constexpr int kAnyLayer = -1;  // the first that has the state

    Culling culling = Culling::kAlwaysAnimate;

    AnimatorController* controller() const { return controller_.get(); }
    void set_controller(AnimatorController* controller);  // another one starts afresh

    // Switches to a state, also to the one that plays. An empty name means the state that the layer
    // plays or fades to, and with `kAnyLayer` that of every layer. False, and nothing changes, when
    // there is no such state.
    bool play(std::string_view state, int layer = kAnyLayer, float normalized_time = 0);

    // The same gradually, from whatever the layer shows now, which may be the middle of a fade. The
    // state starts `offset` seconds into its clip. The speed holds for the fade too.
    bool cross_fade(std::string_view state, float seconds, int layer = kAnyLayer, float offset = 0);

    // During a fade, `state` is the one that is left and `next_state` the one that comes.
    AnimatorState state(int layer = 0) const;
    AnimatorState next_state(int layer = 0) const;
    bool fading(int layer = 0) const;

    // That of the state which the layer plays or fades to, without a copy of its name.
    float normalized_time(int layer = 0) const;

    // Looks the objects up anew, after some were added or moved. What plays goes on.
    void rebind();

    // As it began: the first states from their start, at speed 1. For an object that is used again.
    void restart();

    void enable() override;

    // Poses the culled animators above a renderer that has come into sight.
    static void wake_above(Renderer& renderer);

    static void describe(Describe<Animator>& c);

private:
    struct Playback {
        std::size_t state = 0;
        double time = 0;  // normalised, so that it keeps its place when its clip is replaced
    };
    // What a layer wants of each slot, and how much: 0 leaves it to the layers below.
    struct Influence {
        std::vector<Vector4> values;
        std::vector<float> weights;  // none where it drives all
    };
    struct Layer {
        Playback playing, leaving;
        double fade_length = 0, faded = 0;  // seconds; no length, no fade
        bool from_still = false;            // it leaves `still`, the moment of a broken-off fade
        Influence still;
    };

    void advance(double seconds) override;
    void pose() override;
    bool culled() override;

    bool ready();
    template <typename Start>
    bool begin_state(std::string_view state, int layer, Start start);
    Playback playback(int layer, Playback Layer::*which) const;
    const AnimatorController::State* state_of(int layer, const Playback& playback) const;
    AnimatorState report(int layer, const Playback& playback) const;
    std::span<const std::uint32_t> sample(int layer, const Playback& playback,
                                          std::span<Vector4> values);
    void influence_of(int layer, const Playback& playback, Influence& influence);
    // Calls `take(slot, weight, value)` for all that a fading layer drives.
    template <typename Take>
    void mix(int layer, Take take);

    Ref<AnimatorController> controller_;
    std::vector<Layer> layers_;  // with the rig, made on first use: copies only get the controller
    std::optional<Rig> rig_;
    Ref<Renderer> in_sight_;  // the last one below that a camera was found to see
    bool out_of_sight_ = false;
};

}  // namespace engine
