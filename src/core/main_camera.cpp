/*
 * Keeps one shared reference to the engine's main camera and looks it up again only when the
 * reference is empty or the camera inactive, so callers must handle null.
 */
#include "core/main_camera.h"

#include "engine/graphics/cameras/camera.h"
#include "engine/reset.h"

namespace client {
namespace {

engine::Ref<engine::Camera> m_mainCamera;

const engine::Reset reset{m_mainCamera};

}  // namespace

engine::Camera* MainCamera::GetMainCamera() {
    if (!m_mainCamera || !m_mainCamera->active()) m_mainCamera = engine::Camera::main();
    return m_mainCamera.get();
}

engine::SceneObject* MainCamera::GetMainCameraSceneObject() {
    engine::Camera* camera = GetMainCamera();
    return camera ? &camera->object() : nullptr;
}

}  // namespace client
