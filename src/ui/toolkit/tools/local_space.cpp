/*
 * Builds the matrix between two transforms by walking up their parent chains only as far as the
 * point where they meet. One matrix gathers the poses on the way out of the first, another the
 * inverses on the way into the second, and their product is the answer.
 */
#include "ui/toolkit/tools/local_space.h"

#include "engine/scene/transform.h"

namespace client {
namespace {

int depth_of(const Transform* transform) {
    int depth = 0;
    for (; transform; transform = transform->parent()) ++depth;
    return depth;
}

bool only_moved(const Transform& transform) {
    return transform.local_rotation() == engine::kNoRotation &&
           transform.local_scale() == Vector3(1);
}

void step_out(Matrix4x4& m, const Transform*& from) {
    if (only_moved(*from)) {
        // A pure move changes just the last column, as the bottom row of an affine matrix is 0, 0,
        // 0, 1.
        m[3] += Vector4(from->local_position(), 0);
    } else {
        m = engine::pose_matrix(from->local_position(), from->local_rotation(),
                                from->local_scale()) *
            m;
    }
    from = from->parent();
}

// Where a scale is zero there is no way in; all then lands on zero along that axis.
void step_in(Matrix4x4& m, const Transform*& to) {
    Vector3 scale = to->local_scale();
    for (int axis = 0; axis < 3; ++axis) scale[axis] = scale[axis] == 0 ? 0 : 1 / scale[axis];
    Matrix4x4 inverse = glm::mat4_cast(glm::conjugate(to->local_rotation()));
    for (int column = 0; column < 3; ++column) inverse[column] *= Vector4(scale, 0);
    inverse[3] = Vector4(transformed(inverse, -to->local_position()), 1);
    m = m * inverse;
    to = to->parent();
}

}  // namespace

Matrix4x4 space_between(const Transform* from, const Transform* to) {
    Matrix4x4 out{1}, in{1};
    int deeper = depth_of(from) - depth_of(to);
    for (; deeper > 0; --deeper) step_out(out, from);
    // The second transform was an ancestor of the first, or the same one, so there is nothing to
    // invert.
    if (from == to) return out;
    for (; deeper < 0; ++deeper) step_in(in, to);
    while (from != to) {
        step_out(out, from);
        step_in(in, to);
    }
    return in * out;
}

}  // namespace client
