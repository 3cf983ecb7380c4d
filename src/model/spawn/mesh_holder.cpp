/*
 * Finds the bones that a part names in a given skeleton, and declares which fields are stored.
 */
#include "model/spawn/mesh_holder.h"

#include <unordered_map>

#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {

MeshHolder::Bones MeshHolder::bones_in(const engine::SceneObject& skeleton) const {
    std::unordered_map<std::string_view, engine::Transform*> by_name;
    for (auto* bone : skeleton.components_in_children<engine::Transform>(true)) {
        // `try_emplace` leaves an earlier bone of the same name in place.
        by_name.try_emplace(bone->name(), bone);
    }
    Bones bones;
    bones.reserve(BoneContent.size());
    // An unknown name gets a null entry from `[]`, so with bone 3 missing, bone 5 is still at
    // index 5.
    for (const std::string& name : BoneContent) bones.emplace_back(by_name[name]);
    return bones;
}

void MeshHolder::describe(engine::Describe<MeshHolder>& c) {
    c.base<Asset>()
        .stored<&MeshHolder::BoneContent>("BoneContent")
        .stored<&MeshHolder::MeshContent>("MeshContent");
}

}  // namespace client
