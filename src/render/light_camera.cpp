/*
 * Sets up a camera that looks along a light, gives it a picture to draw into, and works out the
 * matrices from the world into that picture. `replace_target` builds on `release_target`, and
 * `world_to_picture` on `world_to_light_clip`.
 */
#include "render/light_camera.h"

#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/graphics.h"

namespace client {

using engine::Camera;
using engine::Matrix4x4;
using engine::RenderTexture;

void set_up_light_camera(Camera& camera, float depth, float half_size, engine::Color background) {
    camera.set_clear_mode(engine::ClearMode::kColor);
    camera.set_background(background);
    camera.set_orthographic(true);
    camera.set_orthographic_size(half_size);
    camera.set_depth(depth);
    camera.allow_hdr = camera.allow_msaa = false;
}

void release_target(engine::Ref<RenderTexture>& target, Camera* camera) {
    // The camera lets go first, so that it isn't left drawing into a destroyed texture.
    if (target && camera) camera->set_target(nullptr);
    engine::destroy(target.get());
    target = nullptr;
}

void replace_target(engine::Ref<RenderTexture>& target, Camera* camera, std::string_view name,
                    engine::RenderTextureFormat format, engine::FilterMode filter) {
    release_target(target, camera);
    target = engine::make<RenderTexture>(format);
    target->set_name(name);
    target->set_filter(filter);
    if (camera) camera->set_target(target.get());
}

Matrix4x4 world_to_light_clip(const Camera& camera) {
    return engine::Graphics::device_projection(camera.projection(), false) * camera.view();
}

Matrix4x4 world_to_picture(const Camera& camera) {
    // Halves x and y, then adds a half: -1 lands on 0, 0 on 0.5 and 1 on 1. z passes through
    // unchanged.
    const Matrix4x4 m_matrixPosToUV =
        engine::pose_matrix({0.5f, 0.5f, 0}, engine::kNoRotation, {0.5f, 0.5f, 1});
    return m_matrixPosToUV * world_to_light_clip(camera);
}

}  // namespace client
