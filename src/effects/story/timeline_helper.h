// `TimelineHelper`: how scripts tie a story's timeline to its objects, before they play it.
//
//     local outputs = TimelineHelper.GetAssetOutputs(director.playableAsset)
//     TimelineHelper.InitVirtualCameraTrack({{clipName = "wide", transformPath = "Cameras/far"}},
//                                           root, outputs[1], outputs[2])
#pragma once

#include <vector>

#include "engine/lua/values.h"
#include "engine/timeline/timeline_asset.h"

namespace engine {
class SceneObject;
}

namespace client {

class TimelineHelper {
public:
    static std::vector<engine::PlayableBinding> GetAssetOutputs(const engine::TimelineAsset& asset);
    static std::vector<engine::TimelineClip> GetTrackAllClips(const engine::TrackAsset& track);

    // Gives the named shots their virtual cameras and, if the root has a `TLEventProxy`, the clips
    // of the event track their story. What is missing or of another kind is left out. Throws when a
    // clip's name comes twice.
    static void InitVirtualCameraTrack(const std::vector<engine::LuaValue>& vCamConfigs,
                                       engine::SceneObject* storyRoot,
                                       engine::PlayableBinding* cinemaTrackBinding,
                                       engine::PlayableBinding* eventTrackBinding);

    static void describe(engine::Describe<TimelineHelper>& c);
};

}  // namespace client
