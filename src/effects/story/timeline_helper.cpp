/*
 * Ties the clips of a story's timeline to objects by setting the director's named references.
 * `InitVirtualCameraTrack` takes the director from the story's root, gives camera shots the
 * virtual cameras that a script's table names, and gives event clips the root itself. The clips'
 * `create` functions look these names up later, so this has to run before the timeline is played.
 * The two getters hand scripts the outputs and clips to choose from.
 */
#include "effects/story/timeline_helper.h"

#include <map>

#include "effects/story/timeline_events.h"
#include "engine/object/describe.h"
#include "engine/timeline/camera_track.h"
#include "engine/timeline/playable_director.h"

namespace client {
namespace {

using engine::as;
using engine::PlayableBinding;
using engine::PlayableDirector;
using engine::TimelineClip;

// Null both for a missing binding and for a track of another kind, so callers can leave out either
// without telling them apart.
template <typename Track>
const Track* track_of(const PlayableBinding* binding) {
    return binding ? as<Track>(binding->source.get()) : nullptr;
}

std::map<std::string, std::string> paths_by_clip(const std::vector<engine::LuaValue>& configs) {
    std::map<std::string, std::string> paths;
    for (const engine::LuaValue& config : configs) {
        const auto entry = config.as<engine::LuaTable>();
        // An entry that is no table, or has no `clipName`, is passed over; one without a
        // `transformPath` is kept with an empty path.
        const auto clip = entry ? entry->get<std::string>("clipName") : std::nullopt;
        if (!clip) continue;
        // `emplace` doesn't overwrite: its second result is false for a name that is already
        // there, which would otherwise lose one of the two paths silently.
        if (!paths.emplace(*clip, entry->get<std::string>("transformPath").value_or("")).second) {
            throw std::invalid_argument("the clipName \"" + *clip + "\" comes twice");
        }
    }
    return paths;
}

void bind_cameras(PlayableDirector& director, const engine::CameraTrack& track,
                  const std::map<std::string, std::string>& paths) {
    for (const TimelineClip& clip : track.clips) {
        const auto* const shot = as<engine::CameraShot>(clip.asset.get());
        // Shots are matched by the name they show in the timeline. Two clips with the same name
        // are fine and get the same camera; just the script's table must not repeat one.
        const auto path = paths.find(clip.display_name);
        if (!shot || path == paths.end()) continue;
        const engine::Transform* const place = director.transform().find(path->second);
        // The path starts at the director's object. Without a virtual camera at its end, the shot
        // keeps the reference it had.
        if (place && place->object().component<engine::VirtualCamera>()) {
            director.set_reference(shot->virtual_camera.name, &place->object());
        }
    }
}

// Both kinds get the director's object, which is the story's root. `TLLuaEvent` needs the proxy on
// it, and the picture clips search it for an enabled camera.
void bind_events(PlayableDirector& director, const engine::PlayableTrack& track) {
    for (const TimelineClip& clip : track.clips) {
        if (const auto* const event = as<TLLuaEventAsset>(clip.asset.get())) {
            director.set_reference(event->eventProxy.name, &director.object());
        } else if (const auto* const effect = as<TLPictureEventAsset>(clip.asset.get())) {
            director.set_reference(effect->rootObject.name, &director.object());
        }
    }
}

}  // namespace

std::vector<PlayableBinding> TimelineHelper::GetAssetOutputs(const engine::TimelineAsset& asset) {
    return asset.outputs();
}

std::vector<TimelineClip> TimelineHelper::GetTrackAllClips(const engine::TrackAsset& track) {
    return track.clips;
}

void TimelineHelper::InitVirtualCameraTrack(const std::vector<engine::LuaValue>& vCamConfigs,
                                            engine::SceneObject* storyRoot,
                                            PlayableBinding* cinemaTrackBinding,
                                            PlayableBinding* eventTrackBinding) {
    auto* const director = storyRoot ? storyRoot->component<PlayableDirector>() : nullptr;
    if (!director) return;
    if (const auto* const cameras = track_of<engine::CameraTrack>(cinemaTrackBinding)) {
        // The table is complete before the first reference is set, so a repeated name throws with
        // the director unchanged. Without a camera track the configs aren't read, and a repeat
        // goes unnoticed.
        bind_cameras(*director, *cameras, paths_by_clip(vCamConfigs));
    }
    const auto* const events = track_of<engine::PlayableTrack>(eventTrackBinding);
    // The proxy decides about the whole event track: without it the picture clips aren't bound
    // either.
    if (events && storyRoot->component<TLEventProxy>()) bind_events(*director, *events);
}

void TimelineHelper::describe(engine::Describe<TimelineHelper>& c) {
    c.function<&GetAssetOutputs>("GetAssetOutputs", "asset")
        .function<&GetTrackAllClips>("GetTrackAllClips", "track")
        .function<&InitVirtualCameraTrack>(
            "InitVirtualCameraTrack",
            "vCamConfigs, storyRoot, cinemaTrackBinding, eventTrackBinding");
}

}  // namespace client
