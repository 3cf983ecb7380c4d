/*
 * Applies a matrix to a mesh in place, treating positions, normals, tangents and winding each by
 * its own rule.
 */
#include "engine/graphics/meshes/placed_mesh.h"

#include <glm/gtc/matrix_inverse.hpp>

#include "engine/affine.h"
#include "engine/rotations.h"

namespace engine {

void place_mesh(MeshData& mesh, const Matrix4x4& place) {
    // Under uneven scaling `turn` would tilt normals off the surface; its inverse transpose keeps
    // them perpendicular.
    const glm::mat3 turn(place), turn_normals = glm::inverseTranspose(turn);
    for (Vector3& position : mesh.positions) position = place * Vector4(position, 1);
    for (Vector3& normal : mesh.normals) normal = direction_of(turn_normals * normal);
    const bool mirrored = mirrors(place);
    for (Vector4& t : mesh.tangents) t = {direction_of(turn * Vector3(t)), mirrored ? -t.w : t.w};
    if (!mirrored) return;
    for (std::vector<std::int32_t>& corners : mesh.triangles) {
        // Mirroring reverses the winding; making 0, 1, 2 into 0, 2, 1 restores it.
        for (std::size_t i = 2; i < corners.size(); i += 3) std::swap(corners[i - 1], corners[i]);
    }
}

}  // namespace engine
