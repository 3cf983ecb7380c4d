// What shadow maps and the rain's captures share: a camera that looks along the light, or the rain,
// the picture that it draws, and the way from the world into that picture.
//
//     set_up_light_camera(*camera, -8, 0.9f);
//     replace_target(map, camera, "UIShadowMap", {1024, 1024, 16}, FilterMode::kBilinear);
//     material->set("_UIModelLightTrans", world_to_picture(*camera));
#pragma once

#include <string_view>

#include "engine/graphics/textures/render_texture.h"

namespace engine {
class Camera;
}

namespace client {

// Orthographic, without HDR or multisampling, and clearing to that colour.
void set_up_light_camera(engine::Camera& camera, float depth, float half_size,
                         engine::Color background = {0, 0, 0, 1});

// Takes the target from the camera, if there is one, and destroys it.
void release_target(engine::Ref<engine::RenderTexture>& target, engine::Camera* camera);

// Then makes a new one for the camera. Its sides are kept within what the device can do.
void replace_target(engine::Ref<engine::RenderTexture>& target, engine::Camera* camera,
                    std::string_view name, engine::RenderTextureFormat format,
                    engine::FilterMode filter);

// From the world to what the camera sees, from -1 to 1 on each axis.
engine::Matrix4x4 world_to_light_clip(const engine::Camera& camera);

// The same, but with x and y from 0 to 1: the place in its picture.
engine::Matrix4x4 world_to_picture(const engine::Camera& camera);

}  // namespace client
