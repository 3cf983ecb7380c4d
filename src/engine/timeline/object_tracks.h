// Tracks that work on one object: the one that the director knows by the track's name.
#pragma once

#include "engine/timeline/timeline_asset.h"

namespace engine {

class AnimationClip;

// Keeps its object active during its clips, and inactive between them and after the run.
class ActivationTrack : public TrackAsset {
public:
    const ClassInfo* clip_class() const override { return nullptr; }
    std::unique_ptr<TrackMixer> create(const PlayableDirector& director) const override;

    static void describe(Describe<ActivationTrack>& c);
};

class AnimationPlayableAsset : public ClipAsset {
public:
    Ref<AnimationClip> clip;
    bool loop = false;  // else its last pose holds

    double duration() const override;

    static void describe(Describe<AnimationPlayableAsset>& c);
};

// Poses its object in place of the animator there, which is switched off during its clips. Of clips
// that overlap, the one written last shows.
class AnimationTrack : public TrackAsset {
public:
    const ClassInfo* clip_class() const override;
    std::unique_ptr<TrackMixer> create(const PlayableDirector& director) const override;

    static void describe(Describe<AnimationTrack>& c);
};

}  // namespace engine
