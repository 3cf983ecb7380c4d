/*
 * Looks for the main camera whenever its reference is empty, and starts turning in the update
 * after one is found.
 */
#include "effects/props/camera_facing_billboard.h"

#include "core/main_camera.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/scene/transform.h"

namespace client {

void CameraFacingBillboard::start() { cameraToLookAt = MainCamera::GetMainCamera(); }

void CameraFacingBillboard::update() {
    if (!cameraToLookAt) return start();
    const engine::Vector3 eye = cameraToLookAt->transform().position();
    // The target takes the object's own height, which keeps it from tilting up or down.
    transform().look_at({eye.x, transform().position().y, eye.z});
}

void CameraFacingBillboard::describe(engine::Describe<CameraFacingBillboard>& c) {
    c.base<Component>().property<&CameraFacingBillboard::cameraToLookAt>("cameraToLookAt");
}

}  // namespace client
