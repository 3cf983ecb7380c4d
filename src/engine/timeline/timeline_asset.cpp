/*
 * Walks a timeline's tracks and their clips to visit references, destroy what is owned, and find
 * the length, and describes them by name for use from outside. Ownership goes in two levels: the
 * timeline destroys its tracks, and a track the assets of its clips.
 */
#include "engine/timeline/timeline_asset.h"

#include "engine/object/describe.h"

namespace engine {

void TrackAsset::each_ref(const RefVisitor& visitor) {
    Asset::each_ref(visitor);
    // The class given is the common base, whatever narrower one clip_class() asks for.
    for (TimelineClip& clip : clips) visitor(clip.asset, class_of<ClipAsset>());
}

void TrackAsset::dismantle() {
    for (const TimelineClip& clip : clips) destroy_now(clip.asset.get());
}

const ClassInfo* PlayableTrack::clip_class() const { return &class_of<ClipAsset>(); }

double TimelineAsset::duration() const {
    // Clips may stand in any order and overlap, so the greatest end counts: clips from 0 to 9 and
    // from 3 to 5 give 9. Null tracks are passed over, and a timeline without clips lasts 0.
    double end = 0;
    for (const Ref<TrackAsset>& track : tracks) {
        if (!track) continue;
        for (const TimelineClip& clip : track->clips) end = std::max(end, clip.span.end);
    }
    return end;
}

std::vector<PlayableBinding> TimelineAsset::outputs() const {
    std::vector<PlayableBinding> bindings;
    // Null tracks stay in, so that a binding has the same index as its track.
    for (const Ref<TrackAsset>& track : tracks) bindings.push_back({track});
    return bindings;
}

void TimelineAsset::each_ref(const RefVisitor& visitor) {
    Asset::each_ref(visitor);
    for (Ref<TrackAsset>& track : tracks) visitor(track, class_of<TrackAsset>());
}

void TimelineAsset::dismantle() {
    for (const Ref<TrackAsset>& track : tracks) destroy_now(track.get());
}

void TimelineClip::describe(Describe<TimelineClip>& c) {
    using T = TimelineClip;
    // These have getters and no setters. The duration is worked out from the span: one from 3 to 9
    // gives 6.
    c.property<[](const T& clip) { return clip.display_name; }>("displayName")
        .property<[](const T& clip) { return clip.span.start; }>("start")
        .property<[](const T& clip) { return clip.span.length(); }>("duration")
        .property<[](const T& clip) { return clip.asset; }>("asset");
}

void TrackAsset::describe(Describe<TrackAsset>& c) { c.base<Asset>(); }
void PlayableTrack::describe(Describe<PlayableTrack>& c) { c.base<TrackAsset>(); }

void PlayableBinding::describe(Describe<PlayableBinding>& c) {
    using T = PlayableBinding;
    // outputs() can give a binding without a track, and its stream name is then empty.
    c.property<[](const T& binding) { return binding.source; }>("sourceObject")
        .property<[](const T& binding) { return binding.source ? binding.source->name() : ""; }>(
            "streamName");
}

void TimelineAsset::EditorSettings::describe(Describe<EditorSettings>& c) {
    c.property<[](const EditorSettings& settings) { return settings.fps; }>("fps");
}

void TimelineAsset::describe(Describe<TimelineAsset>& c) {
    c.base<PlayableAsset>().nested<EditorSettings>().property<[](const TimelineAsset& timeline) {
        return timeline.editor_settings;
    }>("editorSettings");
}

}  // namespace engine
