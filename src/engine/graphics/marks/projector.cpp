/*
 * Draws opaque parts once more with a projector's material when they reach into its box. For each
 * active projector, `draw_all` publishes the matrix from `world_to_box` and uses the same matrix
 * to cull, so the shader and the culling agree on where the box lies.
 */
#include "engine/graphics/marks/projector.h"

#include "engine/graphics/cameras/frustum.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace engine {

Matrix4x4 Projector::world_to_box() const {
    const Vector3 corner(-orthographic_size * aspect, -orthographic_size, near_plane);
    const Vector3 size(-2 * corner.x, -2 * corner.y, far_plane - near_plane);
    // The conjugate undoes the rotation. The object's scale is left out on purpose, as the box has
    // its own measures.
    const Quaternion back = glm::conjugate(transform().rotation());
    // Read from right to left: into the projector's space, then into 0 to 1. With size 5 and
    // aspect 1, x = -5 gives -5 / 10 + 0.5 = 0, and x = 5 gives 1.
    return pose_matrix(-corner / size, kNoRotation, 1.0f / size) *
           pose_matrix(back * -transform().position(), back, Vector3(1));
}

void Projector::draw_all(CommandList& list, std::span<const SeenPart> opaque,
                         std::uint32_t layers) {
    static const Property kProjector = "_Projector";
    for (const Projector* projector : all()) {
        if (!projector->material || !(layers >> projector->object().layer() & 1)) continue;
        const Matrix4x4 to_box = projector->world_to_box();
        // `Frustum` gets a box from -1 to 1, so the 0 to 1 range is doubled and moved by -1.
        const Frustum box(pose_matrix(Vector3(-1), kNoRotation, Vector3(2)) * to_box);
        list.set(kProjector, to_box);
        for (const SeenPart& part : opaque) {
            if (projector->ignored_layers >> part.renderer->object().layer() & 1) continue;
            if (!box.sees(part.renderer->bounds())) continue;
            list.draw_over(part.renderer, part.material, part.sub_mesh, projector->material.get());
        }
    }
}

void Projector::describe(Describe<Projector>& c) {
    c.base<Component>()
        .stored<&Projector::material>("material")
        .stored<&Projector::orthographic_size>("orthographicSize")
        .stored<&Projector::aspect>("aspect")
        .stored<&Projector::near_plane>("near")
        .stored<&Projector::far_plane>("far")
        .stored<&Projector::ignored_layers>("ignoredLayers");
}

}  // namespace engine
