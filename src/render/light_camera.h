// What all shadow maps share: a camera that looks along the light, the map that it draws, and the
// way from the world into that map.
//
//     set_up_light_camera(*camera, -8, 0.9f);
//     replace_shadow_map(map, camera, "UIShadowMap", {1024, 1024, 16}, FilterMode::kBilinear);
//     material->set("_UIModelLightTrans", world_to_shadow_map(*camera));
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

// Takes the map from the camera, if there is one, and destroys it.
void release_shadow_map(engine::Ref<engine::RenderTexture>& map, engine::Camera* camera);

// Then makes a new one, as the camera's target. Its sides are kept within what the device can do.
void replace_shadow_map(engine::Ref<engine::RenderTexture>& map, engine::Camera* camera,
                        std::string_view name, engine::RenderTextureFormat format,
                        engine::FilterMode filter);

// From the world to what the camera sees, from -1 to 1 on each axis.
engine::Matrix4x4 world_to_light_clip(const engine::Camera& camera);

// The same, but with x and y from 0 to 1: the place in its map.
engine::Matrix4x4 world_to_shadow_map(const engine::Camera& camera);

}  // namespace client
