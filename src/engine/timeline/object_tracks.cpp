/*
 * Works on one object through two mixers, each with its own copy of the track's clips. The
 * activation mixer asks anew at each time whether a clip covers it. The animation mixer also
 * remembers the last time shown, so that clips which ended since then still leave their end pose,
 * and whether it switched the animator off, so that release() gives back only what it took.
 */
#include "engine/timeline/object_tracks.h"

#include <cmath>

#include "engine/animation/animator.h"
#include "engine/object/describe.h"
#include "engine/timeline/playable_director.h"

namespace engine {
namespace {

class ActivationMixer : public TrackMixer {
public:
    ActivationMixer(SceneObject* object, std::vector<TimelineClip> clips)
        : object_(object), clips_(std::move(clips)) {}

    void show(double time) override {
        set(std::ranges::any_of(clips_, [=](const auto& clip) { return clip.span.covers(time); }));
    }
    void release() override { set(false); }

private:
    void set(bool active) {
        if (object_) object_->set_active(active);
    }

    Ref<SceneObject> object_;
    std::vector<TimelineClip> clips_;
};

class AnimationMixer : public TrackMixer {
public:
    AnimationMixer(Animator* animator, std::vector<TimelineClip> clips)
        : animator_(animator), clips_(std::move(clips)) {}

    void show(double time) override {
        if (!animator_) return;
        // The first call counts from 0, so a run that begins at 5 also poses a clip that ended at
        // 2.
        const double before = std::exchange(shown_, time);
        const TimelineClip* current = nullptr;
        for (const TimelineClip& clip : clips_) {
            // What nothing else moves stays as the clip ends, not as some frame has left it.
            if (before < clip.span.end && clip.span.end <= time) pose(clip, clip.span.end);
            if (clip.span.covers(time)) current = &clip;
        }
        // Between clips the animator gets its object back, though the run goes on.
        if (!current) return release();
        // From the second frame on the animator is already off, so this has to add to the flag,
        // not replace it. An animator that was off before the clip leaves the flag false and stays
        // off afterwards.
        took_over_ |= animator_->enabled();
        animator_->set_enabled(false);
        pose(*current, time);
    }

    void release() override {
        if (std::exchange(took_over_, false) && animator_) animator_->set_enabled(true);
    }

private:
    void pose(const TimelineClip& clip, double time) {
        const auto* const asset = as<AnimationPlayableAsset>(clip.asset.get());
        if (!asset || !asset->clip) return;
        double seconds = time - clip.span.start;
        // Five seconds into a clip that loops an animation of 2 seconds, this shows second 1. A
        // length of 0 is kept out, as fmod would give NaN.
        if (asset->loop && asset->duration() > 0) seconds = std::fmod(seconds, asset->duration());
        rig_.show(animator_->transform(), *asset->clip, float(seconds));
    }

    Ref<Animator> animator_;
    std::vector<TimelineClip> clips_;
    Rig rig_;
    double shown_ = 0;
    bool took_over_ = false;
};

}  // namespace

std::unique_ptr<TrackMixer> ActivationTrack::create(const PlayableDirector& director) const {
    return std::make_unique<ActivationMixer>(director.reference(name()), clips);
}

double AnimationPlayableAsset::duration() const { return clip ? clip->length() : 0; }

const ClassInfo* AnimationTrack::clip_class() const { return &class_of<AnimationPlayableAsset>(); }

std::unique_ptr<TrackMixer> AnimationTrack::create(const PlayableDirector& director) const {
    return std::make_unique<AnimationMixer>(director.resolve<Animator>(name()), clips);
}

void ActivationTrack::describe(Describe<ActivationTrack>& c) { c.base<TrackAsset>(); }

void AnimationPlayableAsset::describe(Describe<AnimationPlayableAsset>& c) {
    using T = AnimationPlayableAsset;
    c.base<ClipAsset>().stored<&T::clip>("clip").stored<&T::loop>("loop").property<&T::clip>(
        "clip");
}

void AnimationTrack::describe(Describe<AnimationTrack>& c) { c.base<TrackAsset>(); }

}  // namespace engine
