// `SkinnedMeshRenderer`: shows a mesh that bones bend.
//
//     skin->set_mesh(figure);        // with bone weights and bind poses
//     skin->set_bones(bones);        // one for each bind pose, anywhere in the scene
//
// The bending happens in the vertex stage, before the shader's own code sees `position`, `normal`
// and `tangent`. So every shader bends, also a replacement and one in a recorded draw, and still
// works in the renderer's space. What hangs on a missing bone rests where the mesh has it.
#pragma once

#include "engine/graphics/meshes/renderer.h"

namespace engine {

// Where the bones have taken a mesh, as a back end gets it.
struct SkinPose {
    // From the mesh at rest to the renderer's space: three rows, the fourth is (0, 0, 0, 1).
    using BoneMatrix = glm::mat3x4;

    std::vector<BoneMatrix> bones;  // one for each bind pose
    std::uint32_t changes = 0;      // rises whenever they are made anew
    int bones_per_vertex = 4;
    GpuSlot gpu;
};

class SkinnedMeshRenderer : public Renderer {
public:
    Mesh* mesh() const override { return mesh_.get(); }
    void set_mesh(Mesh* mesh) { mesh_ = mesh; }

    const std::vector<Ref<Transform>>& bones() const { return bones_; }
    void set_bones(std::vector<Ref<Transform>> bones);

    // 1, 2 or 4; any other number, such as 0, means 4. The heaviest bones share the whole weight.
    int bones_per_vertex() const { return bones_per_vertex_; }
    void set_bones_per_vertex(int count) { bones_per_vertex_ = count; }

    // The box that it is culled by, in its own space: the mesh's until it is set. While it updates
    // when off screen the box follows the bones, which costs their matrices also when unseen.
    Bounds local_bounds() const { return extent().value_or(own_bounds_.value_or(Bounds())); }
    void set_local_bounds(const Bounds& bounds) { own_bounds_ = bounds; }
    bool update_when_off_screen() const { return update_when_off_screen_; }
    void set_update_when_off_screen(bool on) { update_when_off_screen_ = on; }

    // Made when asked for, and again only after something has moved.
    SkinPose* pose() const override;

    static void describe(Describe<SkinnedMeshRenderer>& c);

protected:
    std::optional<Bounds> extent() const override;

private:
    // All that a pose depends on. The changes of transforms only rise, so their sum tells.
    struct Inputs {
        std::uint32_t mesh = 0, mesh_changes = 0, bones = 0;
        std::uint64_t moves = 0;
        bool operator==(const Inputs&) const = default;
    };

    const std::vector<const Transform*>& present_bones() const;

    Ref<Mesh> mesh_;
    std::vector<Ref<Transform>> bones_;
    mutable std::vector<const Transform*> present_bones_;  // null for one that has ended
    mutable std::uint32_t looked_up_at_ = 0;               // how many objects had ended
    int bones_per_vertex_ = 0;
    std::optional<Bounds> own_bounds_;
    bool update_when_off_screen_ = false;

    mutable SkinPose pose_;
    mutable Inputs posed_for_;
};

}  // namespace engine
