// Small matrices: `Matrix3x3` solves three linear equations, `SSMatrix` multiplies placements.
#pragma once

#include <vector>

#include "engine/math.h"

namespace client {

class Matrix3x3 {
public:
    // All zeros. To be solved it needs three rows and three columns at least.
    Matrix3x3(int Rows, int Cols) : v(Rows, std::vector<float>(Cols)) {}

    // Finds x with A * x = b, A being the first three rows and columns. False, and x as it was,
    // when there isn't exactly one solution.
    bool SolveAxb(engine::Vector3 b, engine::Vector3& x) const;

    static bool EqualAbs(float a, float b, float epsilon);

    std::vector<std::vector<float>> v;  // rows
};

class SSMatrix {
public:
    using Matrix4x4 = engine::Matrix4x4;

    static Matrix4x4 Mul(const Matrix4x4& m1, const Matrix4x4& m2) { return m1 * m2; }

    // The product of two placements: its bottom row is always (0, 0, 0, 1).
    static Matrix4x4 Mul_v4_for_3d_trans(const Matrix4x4& m1, const Matrix4x4& m2) {
        Matrix4x4 result = m1 * m2;
        for (int column = 0; column < 4; ++column) result[column][3] = column == 3 ? 1 : 0;
        return result;
    }
};

}  // namespace client
