/*
 * Works out where the bones have carried a mesh: one matrix for each bind pose, from the mesh at
 * rest to the renderer's space. `pose` keeps its result and compares a small record of ids and
 * change counts before it makes the matrices again; `present_bones` keeps plain pointers until
 * another object ends. `extent` can build the culling box from those matrices, so asking for
 * bounds may bring the pose up to date.
 */
#include "engine/graphics/meshes/skinned_mesh_renderer.h"

#include "engine/affine.h"
#include "engine/box.h"
#include "engine/object/all_objects.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace engine {
namespace {

void prefetch(const Transform& bone) {
    constexpr std::size_t kCacheLine = 64;
    // Starts one line in: for a bone of 200 bytes it asks for offsets 64, 128 and 192.
    for (std::size_t at = kCacheLine; at < sizeof bone; at += kCacheLine) {
        __builtin_prefetch(reinterpret_cast<const char*>(&bone) + at);
    }
}

}  // namespace

void SkinnedMeshRenderer::set_bones(std::vector<Ref<Transform>> bones) {
    bones_ = std::move(bones);
    // Other bones may have the same count and sum of changes, and would then pass for the old
    // pose.
    posed_for_ = {};
    looked_up_at_ = 0;
}

// Going by way of a hundred figures' references would take longer than the bones themselves.
const std::vector<const Transform*>& SkinnedMeshRenderer::present_bones() const {
    if (looked_up_at_ == ended_objects()) return present_bones_;
    looked_up_at_ = ended_objects();
    present_bones_.clear();
    // An ended bone stays in the list as null, since a bone's index has to match its bind pose's.
    for (const Ref<Transform>& bone : bones_) present_bones_.push_back(bone.get());
    return present_bones_;
}

SkinPose* SkinnedMeshRenderer::pose() const {
    const Mesh* const shown = mesh();
    if (!shown || shown->bind_poses().empty()) return nullptr;
    // Set ahead of the early return, so that a new count also reaches a pose whose matrices are
    // kept.
    pose_.bones_per_vertex =
        bones_per_vertex_ == 1 || bones_per_vertex_ == 2 ? bones_per_vertex_ : 4;

    // In a crowd the bones have left the processor's cache: fetched here, they come side by side.
    const std::vector<const Transform*>& bones = present_bones();
    for (const Transform* bone : bones) {
        if (bone) prefetch(*bone);
    }
    Inputs now{shown->id(), shown->changes(), 0, transform().changes()};
    for (const Transform* bone : bones) {
        if (!bone) continue;
        // Counted besides the sum: when a bone ends its changes leave the sum, and moves of the
        // others could make up for them.
        ++now.bones;
        now.moves += bone->changes();
    }
    if (now == posed_for_) return &pose_;
    posed_for_ = now;

    const std::vector<Matrix4x4>& bind_poses = shown->bind_poses();
    const Matrix4x4 to_own = transform().world_to_local();
    pose_.bones.resize(bind_poses.size());
    for (std::size_t i = 0; i < bind_poses.size(); ++i) {
        const Transform* const bone = i < bones.size() ? bones[i] : nullptr;
        // Read from the right: the bind pose leads into the bone's space, the bone to the world,
        // `to_own` into the renderer's.
        pose_.bones[i] = affine_rows(
            bone ? affine_product(affine_product(to_own, bone->local_to_world()), bind_poses[i])
                 : Matrix4x4(1));
    }
    ++pose_.changes;
    return &pose_;
}

std::optional<Bounds> SkinnedMeshRenderer::extent() const {
    if (!mesh_) return std::nullopt;
    const SkinPose* const posed = update_when_off_screen_ ? pose() : nullptr;
    if (!posed) return own_bounds_.value_or(mesh_->bounds());
    Extent all;
    for (const auto& [bone, box] : mesh_->bone_bounds()) {
        const bool rests = bone >= posed->bones.size();
        // The three rows lie in glm's columns: widening adds (0, 0, 0, 1), and the transpose makes
        // them rows again.
        all.add(rests ? box : transformed(box, glm::transpose(Matrix4x4(posed->bones[bone]))));
    }
    return all.empty() ? mesh_->bounds() : all.bounds();
}

void SkinnedMeshRenderer::describe(Describe<SkinnedMeshRenderer>& c) {
    using Skin = SkinnedMeshRenderer;
    c.base<Renderer>()
        .stored<&Skin::mesh_>("mesh")
        .stored<&Skin::bones_>("bones")
        .stored<&Skin::bones_per_vertex_>("bonesPerVertex")
        .stored<&Skin::own_bounds_>("localBounds")
        .stored<&Skin::update_when_off_screen_>("updateWhenOffScreen")
        .property<&Skin::mesh, &Skin::set_mesh>("mesh")
        .property<&Skin::bones, &Skin::set_bones>("bones")
        .property<&Skin::bones_per_vertex, &Skin::set_bones_per_vertex>("bonesPerVertex")
        .property<&Skin::local_bounds, &Skin::set_local_bounds>("localBounds")
        .property<&Skin::update_when_off_screen, &Skin::set_update_when_off_screen>(
            "updateWhenOffScreen");
}

}  // namespace engine
