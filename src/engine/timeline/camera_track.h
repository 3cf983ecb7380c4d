// A timeline's cameras. A `VirtualCamera` is a pose and a field of view, and draws nothing. A
// `CameraTrack` says which one holds when, and the `CameraBrain` on a real camera, on or below the
// director's object, takes it over.
//
// Where two shots overlap, it blends from the earlier to the later, gently at both ends. After a
// shot that none follows, it stays with that one. When the run ends, the camera stays where it is.
#pragma once

#include "engine/scene/component.h"
#include "engine/timeline/timeline_asset.h"

namespace engine {

class VirtualCamera : public Component {
public:
    float field_of_view = 60;

    static void describe(Describe<VirtualCamera>& c);
};

class CameraBrain : public Component {
public:
    // At once, and again in each late step, when animation has moved them. Null lets go.
    void follow(VirtualCamera* from, VirtualCamera* to, float share);

    void late_update() override;

    static void describe(Describe<CameraBrain>& c);

private:
    Ref<VirtualCamera> from_, to_;
    float share_ = 1;
};

class CameraShot : public ClipAsset {
public:
    ExposedReference virtual_camera;  // a shot without one is left out

    static void describe(Describe<CameraShot>& c);
};

class CameraTrack : public TrackAsset {
public:
    const ClassInfo* clip_class() const override;
    std::unique_ptr<TrackMixer> create(const PlayableDirector& director) const override;

    static void describe(Describe<CameraTrack>& c);
};

}  // namespace engine
