// Makes one mesh of a model's parts, with a sub-mesh for each material, and finds its bones.
#pragma once

#include <optional>
#include <span>

#include "model/spawn/part_element.h"

namespace client {

struct CombinedParts {
    engine::Mesh* mesh;
    bool is_new;  // else there was nothing to combine, and it is the one part's own
    std::vector<engine::Ref<engine::Material>> materials;
    std::optional<MeshHolder::Bones> bones;  // none when the main part names none
};

// Throws, and leaves nothing behind, when there is no part or one has no mesh; and for more than 10
// materials or 20 pieces: sub-meshes, and materials that several of these share.
CombinedParts combine_parts(std::span<const PartElement* const> parts,
                            const engine::SceneObject& skeleton);

}  // namespace client
