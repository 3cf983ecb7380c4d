// `MeshHolder`: what the bundle of a model's part holds under the name "meshHolder". All who build
// from it share it, and only read it.
#pragma once

#include <string>
#include <vector>

#include "engine/content/asset.h"

namespace engine {
class SceneObject;
class Transform;
}  // namespace engine

namespace client {

class MeshHolder : public engine::Asset {
public:
    using Bones = std::vector<engine::Ref<engine::Transform>>;

    std::vector<std::string> BoneContent;          // by the mesh's bone indices
    engine::Ref<engine::SceneObject> MeshContent;  // carries the mesh and its renderer

    // For each name the first of that name, on or below the skeleton. One that is missing keeps its
    // place, so that the others keep their indices.
    Bones bones_in(const engine::SceneObject& skeleton) const;

    static void describe(engine::Describe<MeshHolder>& c);
};

}  // namespace client
