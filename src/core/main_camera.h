// `MainCamera`: the game's main camera, for everyone who needs it in every frame.
//
//     if (engine::Camera* camera = MainCamera::GetMainCamera()) ray = camera->screen_ray(touch);
//
// The answer stays the same while that camera is active and enabled. After that it is the engine's
// main camera again, or null. Scripts have these from `ImageEffectManager`. Main thread.
#pragma once

namespace engine {
class Camera;
class SceneObject;
}  // namespace engine

namespace client {

class MainCamera {
public:
    static engine::Camera* GetMainCamera();
    static engine::SceneObject* GetMainCameraSceneObject();
    static bool IsCameraMainValid() { return GetMainCamera() != nullptr; }
};

}  // namespace client
