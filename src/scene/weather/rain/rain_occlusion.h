// `RainOcclusion`: knows where the rain doesn't fall. In every frame, two cameras of its own draw
// how far away the occluders are (`rain_occluder.h`): one from above the surroundings, the other as
// the player sees them. The rain's shader reads both.
//
//     occlusion_.emplace(transform());           // their home
//     occlusion_->SetCapturing(true);
//     occlusion_->Update(camera, material);      // in every frame; the player sees by that camera
//     occlusion_->Disable(&material);
//
// Occluders that come and go are noticed by their marks. They stand on their own layers: only while
// one of the two cameras draws are they on "ZWrite", the one that it sees. Without a layer of that
// name nothing is captured.
#pragma once

#include <optional>
#include <vector>

#include "engine/graphics/textures/render_texture.h"
#include "render/camera_twin.h"

namespace engine {
class Camera;
class Material;
class SceneObject;
class Shader;
class Transform;
}  // namespace engine

namespace client {

class RainOccluder;

class RainOcclusion {
public:
    using Camera = engine::Camera;

    explicit RainOcclusion(engine::Transform& home);
    ~RainOcclusion();
    RainOcclusion(const RainOcclusion&) = delete;
    RainOcclusion& operator=(const RainOcclusion&) = delete;

    void SetCapturing(bool on);  // in pictures that fit the screen now
    void Update(Camera& seen, engine::Material& rain);
    void Disable(engine::Material* rain);

    // The camera above, which looks along the rain; its target is null while nothing is captured.
    const Camera* rainCollisionCam() const { return rainCollisionCam_.get(); }
    // From the world to what that one sees, from -1 to 1.
    engine::Matrix4x4 GetCameraProjectionMatrix() const;

private:
    struct Occluder {
        engine::Ref<engine::SceneObject> object;
        int layer;  // its own while it is on the other one, else -1
    };

    Camera* make_camera(const char* name, engine::Transform& parent) const;
    void InstallLayerSwitch();
    void RemoveLayerSwitch();
    void collect_occluders();
    void PreSwitchLayer();
    void PostSwitchLayer();
    bool captures(const Camera& camera) const;

    int layer_;  // "ZWrite"
    engine::Ref<engine::Shader> depthCaptureShader;
    engine::Ref<Camera> rainCollisionCam_, depthCam;
    std::optional<CameraTwin> view_;  // keeps the latter where the player's is
    engine::Ref<engine::RenderTexture> collision_map_, depth_map_;

    std::vector<engine::Ref<RainOccluder>> marks_;
    std::vector<Occluder> zwriteObjects;      // below those
    int before_cull_ = 0, after_render_ = 0;  // the listeners; 0 for none
};

}  // namespace client
