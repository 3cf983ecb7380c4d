#include "render/effects/image_effect_manager.h"

#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "render/effects/image_effect_base.h"

namespace client {

void ImageEffectManager::clearEffect() {
    engine::SceneObject* const camera = GetMainCameraSceneObject();
    if (!camera) return;
    for (ImageEffectBase* effect : camera->components<ImageEffectBase>()) engine::destroy(effect);
}

void ImageEffectManager::describe(engine::Describe<ImageEffectManager>& c) {
    c.function<&GetMainCamera>("GetMainCamera")
        .function<&GetMainCameraSceneObject>("GetMainCameraSceneObject")
        .function<&IsCameraMainValid>("IsCameraMainValid")
        .function<&clearEffect>("clearEffect");
}

}  // namespace client
