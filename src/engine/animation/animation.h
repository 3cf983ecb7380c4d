// `Animation`: plays clips on its object, one at a time and without a controller: for a door, a
// window that slides in, an effect.
//
//     {"class": "Animation", "clip": {"asset": "open"}, "clips": [{"asset": "shake"}]}
//
// It writes only what the playing clip drives. A clip that doesn't loop stops at its end, or at its
// start when played backwards, and leaves the objects as they are there.
#pragma once

#include <string_view>
#include <vector>

#include "engine/animation/clip_player.h"
#include "engine/animation/rig.h"

namespace engine {

class Animation : public ClipPlayer {
public:
    bool play_automatically = true;  // `clip`, from its start, whenever the component is enabled

    // The one that plays when no name is given.
    AnimationClip* clip() const { return clip_.get(); }
    void set_clip(AnimationClip* clip) { clip_ = clip; }

    void add_clip(AnimationClip* clip);
    AnimationClip* find_clip(std::string_view name) const;  // for an empty name: `clip`

    // From its start, or at a negative speed from its end; one that is playing just goes on. False
    // when there is no such clip.
    bool play(std::string_view name = "");
    void stop() { playing_ = false; }
    bool playing() const { return playing_ && current_; }

    // The clip that was played last, and the seconds into it.
    AnimationClip* current() const { return current_.get(); }
    float time() const { return float(time_); }
    void set_time(float seconds);

    void enable() override;

    static void describe(Describe<Animation>& c);

private:
    void advance(double seconds) override;
    void pose() override;

    Ref<AnimationClip> clip_;
    std::vector<Ref<AnimationClip>> clips_;
    Ref<AnimationClip> current_;
    Rig rig_;
    double time_ = 0;
    bool playing_ = false;
    bool moved_ = false;  // the objects don't show `time_` yet
};

}  // namespace engine
