// `TimelineAsset`: tracks of clips, for a `PlayableDirector` to play. It comes from a file
// (`timeline_file.h`), and never changes. Its tracks and their clips' assets end with it.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/animation/schedule.h"
#include "engine/timeline/playable.h"

namespace engine {

struct TimelineClip {
    std::string display_name;
    TimeSpan span;
    Ref<ClipAsset> asset;  // none on a track whose clips only mark times

    static void describe(Describe<TimelineClip>& c);
};

// Plays a whole track during one run, where what shows follows from the time alone.
class TrackMixer {
public:
    virtual ~TrackMixer() = default;

    virtual void show(double time) = 0;  // in every frame, also in a pause
    virtual void release() {}            // the run is over
};

class TrackAsset : public Asset {
public:
    std::vector<TimelineClip> clips;  // as written

    // What its clips' assets have to be; null when they have none.
    virtual const ClassInfo* clip_class() const = 0;
    virtual std::unique_ptr<TrackMixer> create(const PlayableDirector&) const { return nullptr; }

    void each_ref(const RefVisitor& visitor) override;
    static void describe(Describe<TrackAsset>& c);

protected:
    void dismantle() override;
};

// Its clips bring their own behaviours.
class PlayableTrack : public TrackAsset {
public:
    const ClassInfo* clip_class() const override;

    static void describe(Describe<PlayableTrack>& c);
};

// One of a timeline's outputs.
struct PlayableBinding {
    Ref<TrackAsset> source;

    static void describe(Describe<PlayableBinding>& c);
};

class TimelineAsset : public PlayableAsset {
public:
    struct EditorSettings {
        float fps = 60;  // it was written for; playing doesn't go by it

        static void describe(Describe<EditorSettings>& c);
    };

    EditorSettings editor_settings;
    std::vector<Ref<TrackAsset>> tracks;

    double duration() const override;  // up to the end of the last clip
    std::vector<PlayableBinding> outputs() const;

    void each_ref(const RefVisitor& visitor) override;
    static void describe(Describe<TimelineAsset>& c);

protected:
    void dismantle() override;
};

}  // namespace engine
