// Combined meshes belong to what they were combined for, and their names tell what that was.
#pragma once

#include <string_view>

#include "engine/graphics/meshes/skinned_mesh_renderer.h"

namespace client {

inline constexpr std::string_view kTemplateMeshEnding = "_newMesh";
inline constexpr std::string_view kChangedMeshEnding = "_changeElement";

// The renderer's mesh if its name ends so, else null.
inline engine::Mesh* own_mesh(const engine::SkinnedMeshRenderer* skin, std::string_view ending) {
    engine::Mesh* const mesh = skin ? skin->mesh() : nullptr;
    return mesh && mesh->name().ends_with(ending) ? mesh : nullptr;
}

}  // namespace client
