/*
 * Sorts the sub-meshes of all parts by material and merges them in two steps: a group with several
 * entries becomes one sub-mesh, then the groups are joined into one mesh. Materials and bones are
 * appended in the order of the groups, so material 2 belongs to sub-mesh 2. The limits are checked
 * before the first mesh is made, so a throw leaves nothing to destroy.
 */
#include "model/spawn/combine_parts.h"

#include <algorithm>
#include <stdexcept>

#include "engine/graphics/meshes/combine.h"
#include "model/spawn/skin_object_spawn.h"

namespace client {
namespace {

using engine::Combined;
using engine::CombineEntry;

constexpr std::size_t kMaxPartCount = 10, kMaxEntries = 2 * kMaxPartCount;

// All that is drawn with one material.
struct Group {
    engine::Ref<engine::Material> material;
    std::vector<CombineEntry> entries = {};
    MeshHolder::Bones bones = {};
};

std::vector<Group> group_by_material(std::span<const PartElement* const> parts,
                                     const engine::SceneObject& skeleton) {
    std::vector<Group> groups;
    for (const PartElement* part : parts) {
        const engine::Mesh& mesh = part->mesh();
        // The first material of a group stands for all that compare equal to it.
        auto group = std::ranges::find_if(groups, [&](const Group& other) {
            return ObjectSpawn::IsMaterialEqual(other.material.get(), part->material.get());
        });
        if (group == groups.end()) group = groups.insert(group, {part->material});
        // Each entry brings all bind poses of its mesh, and needs a bone for each.
        MeshHolder::Bones bones = part->meshHolder->bones_in(skeleton);
        // With 30 names and 32 bind poses two empty bones are added; surplus names are cut off.
        // Otherwise the bones of all later entries would shift.
        bones.resize(mesh.bind_poses().size());
        // The bones are repeated for each sub-mesh: 2 sub-meshes with 30 bind poses add 60 bones.
        for (std::size_t i = 0; i < mesh.sub_meshes().size(); ++i) {
            group->entries.push_back({&mesh, static_cast<int>(i)});
            group->bones.insert(group->bones.end(), bones.begin(), bones.end());
        }
    }
    return groups;
}

void check_limits(const std::vector<Group>& groups) {
    std::size_t entries = 0;
    // A group of several entries counts one more, for the mesh it is merged into: groups of 3 and
    // 1 entries make 3 + 1 + 1 = 5.
    for (const Group& group : groups) entries += group.entries.size() + (group.entries.size() > 1);
    if (groups.empty()) throw std::runtime_error("The model has no part to combine");
    if (groups.size() > kMaxPartCount) throw std::runtime_error("The model has too many materials");
    if (entries > kMaxEntries) throw std::runtime_error("The model has too many sub-meshes");
}

}  // namespace

CombinedParts combine_parts(std::span<const PartElement* const> parts,
                            const engine::SceneObject& skeleton) {
    const std::vector<Group> groups = group_by_material(parts, skeleton);
    check_limits(groups);

    CombinedParts result{nullptr, true, {}, MeshHolder::Bones()};
    std::vector<CombineEntry> sub_meshes;
    std::vector<engine::Mesh*> merged;
    for (const Group& group : groups) {
        if (group.entries.size() == 1) {
            sub_meshes.push_back(group.entries[0]);
        } else {
            merged.push_back(engine::combine(group.entries, Combined::kOneSubMesh));
            sub_meshes.push_back({merged.back(), 0});
        }
        result.materials.push_back(group.material);
        result.bones->insert(result.bones->end(), group.bones.begin(), group.bones.end());
    }

    if (groups.size() > 1) {
        result.mesh = engine::combine(sub_meshes, Combined::kSubMeshForEach);
        // The merged steps were only input for the joined mesh. With a single group the step is
        // the result itself and must stay.
        for (engine::Mesh* step : merged) engine::destroy_now(step);
    } else {
        // One group with one entry needs no merging: the caller then gets the part's own mesh,
        // with `is_new` false, and must not destroy it as its own.
        result.is_new = !merged.empty();
        result.mesh = result.is_new ? merged[0] : const_cast<engine::Mesh*>(sub_meshes[0].mesh);
    }
    if (std::ranges::any_of(parts, [](const PartElement* part) {
            return part->partName == SkinObjectSpawn::MainPartName &&
                   part->meshHolder->BoneContent.empty();
        })) {
        result.bones.reset();
    }
    return result;
}

}  // namespace client
