/*
 * Registers the timeline's classes and its asset kind in one call. Timeline files name the classes
 * of their tracks and clips, and those names are looked up among the registered ones.
 */
#include "engine/timeline/classes.h"

#include <nlohmann/json.hpp>

#include "engine/content/asset_kind.h"
#include "engine/object/class_info.h"
#include "engine/timeline/camera_track.h"
#include "engine/timeline/object_tracks.h"
#include "engine/timeline/playable_director.h"
#include "engine/timeline/timeline_file.h"

namespace engine {

void add_timeline_classes() {
    Classes::add<ActivationTrack, AnimationPlayableAsset, AnimationTrack, CameraBrain, CameraShot,
                 CameraTrack, PlayableAsset, PlayableBinding, PlayableDirector, PlayableTrack,
                 TimelineAsset, TimelineClip, VirtualCamera>();
    AssetKinds::add<TimelineKind>();
}

}  // namespace engine
