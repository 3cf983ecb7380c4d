/*
 * Solves three linear equations in single precision by elimination and back substitution, taking
 * the row with the largest entry in the first two columns to keep rounding errors small. It works
 * on copies of the rows, so the matrix stays unchanged, and `x` is written only after the last
 * pivot has passed its check.
 */
#include "core/math/small_matrix.h"

#include <array>
#include <cmath>
#include <utility>

namespace client {

bool Matrix3x3::EqualAbs(float a, float b, float epsilon) { return std::abs(a - b) < epsilon; }

// Elimination, each time with the row whose entry is the largest.
bool Matrix3x3::SolveAxb(engine::Vector3 b, engine::Vector3& x) const {
    constexpr float kEpsilon = 1e-6f;
    using Row = std::array<float, 4>;  // the entries and that of b
    Row rows[3];
    for (int i = 0; i < 3; ++i) rows[i] = {v[i][0], v[i][1], v[i][2], b[i]};

    const float a0 = std::abs(rows[0][0]), a1 = std::abs(rows[1][0]), a2 = std::abs(rows[2][0]);
    const int pivot = a1 >= a0 && a1 >= a2 ? 1 : a0 <= a2 ? 2 : 0;
    Row& p = rows[pivot];
    Row& r = rows[pivot == 1 ? 0 : 1];
    Row& s = rows[pivot == 2 ? 0 : 2];
    if (EqualAbs(p[0], 0, kEpsilon)) return false;

    const float k = 1 / p[0];
    // Of the pivot row only the right side is scaled. `p[1]` and `p[2]` stay as they were, so `k`
    // must go with them here and in the last step.
    p[3] *= k;
    for (Row* row : {&r, &s}) {
        (*row)[1] -= (*row)[0] * (k * p[1]);
        (*row)[2] -= (*row)[0] * (k * p[2]);
        (*row)[3] -= (*row)[0] * p[3];
    }

    const bool r_is_larger = std::abs(r[1]) >= std::abs(s[1]);
    const Row &q = r_is_larger ? r : s, &o = r_is_larger ? s : r;
    if (EqualAbs(q[1], 0, kEpsilon)) return false;
    const float w = q[2] / q[1], last = o[2] - o[1] * w;
    if (EqualAbs(last, 0, kEpsilon)) return false;

    const float z = (o[3] - o[1] * (q[3] / q[1])) / last;
    const float y = q[3] / q[1] - w * z;
    x = {p[3] - k * p[2] * z - k * p[1] * y, y, z};
    return true;
}

}  // namespace client
