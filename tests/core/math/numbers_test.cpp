/*
 * Checks three kinds of arithmetic: fixed-point numbers, a solver for three linear equations, and
 * sampled Bezier curves. Numbers and matrices are tested as plain values. The curve is a
 * component, so its test creates a scene object to carry it, and destroys that object and ends the
 * frame when it is done.
 */
#include <gmock/gmock.h>

#include <cmath>

#include "core/math/bezier.h"
#include "core/math/fixed.h"
#include "core/math/small_matrix.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {
namespace {

using engine::Vector3;

TEST(Fixed, CutsTowardsZeroAndStopsAtItsLimits) {
    const Fixed a(1.5f), zero(0), least(-40000);
    // Values are held in steps of 1/65536 and cut, not rounded: -0.3 * 65536 is -19660.8, which
    // becomes -19660.
    EXPECT_EQ(Fixed(-0.3f).GetN(), -19660 / 65536.0f);
    EXPECT_EQ(a.Mul(Fixed(2)).GetN(), 3);
    EXPECT_EQ(a.Add(Fixed(2)).Sub(Fixed(3)).GetN(), 0.5f);
    EXPECT_EQ(a.Div(Fixed(-2)).GetN(), -0.75f);
    // Division by zero gives the limit on the dividend's side. The upper one lies just below
    // 32768, and float rounds it up to that.
    EXPECT_EQ(a.Div(zero).GetN(), 32768);
    EXPECT_EQ(least.Div(zero), least);
    EXPECT_EQ(zero.Div(zero), zero);
    // Subtraction wraps round instead of stopping: -32768 - 1 comes out as 32767.
    EXPECT_EQ(least.Sub(Fixed(1)).GetN(), 32767);
}

TEST(Matrix3x3, SolvesWhicheverRowIsLargest) {
    const Vector3 wanted{1, -2, 3};
    const float rows[][3] = {{2, 1, 1}, {4, -1, 0.5f}, {-8, 2, 5}};
    // The orders put -8, the largest entry of the first column, in the last, middle and first row.
    // The first element names std::array so that the list's type can be deduced.
    for (const auto& [i, j, k] : {std::array{0, 1, 2}, {1, 2, 0}, {2, 0, 1}, {2, 1, 0}}) {
        Matrix3x3 matrix(3, 3);
        Vector3 b{}, x{};
        const int order[] = {i, j, k};
        for (int row = 0; row < 3; ++row) {
            const float* const from = rows[order[row]];
            matrix.v[row].assign(from, from + 3);
            b[row] = from[0] * wanted.x + from[1] * wanted.y + from[2] * wanted.z;
        }
        ASSERT_TRUE(matrix.SolveAxb(b, x));
        EXPECT_LT(glm::distance(x, wanted), 1e-5f);

        // Two equal rows leave no single solution; the call must report that and keep the former
        // x.
        matrix.v[1] = matrix.v[0];
        EXPECT_FALSE(matrix.SolveAxb(b, x));
        EXPECT_LT(glm::distance(x, wanted), 1e-5f);
    }
}

TEST(Bezier, FollowsItsControlPointsAndDropsRepeatedOnes) {
    engine::SceneObject* object = engine::SceneObject::create();
    object->transform().set_position({0, 1, 0});
    Bezier& path = *object->add_component<Bezier>();
    path.CalculatePath();
    ASSERT_EQ(path.pathPoints.size(), 51u);
    EXPECT_EQ(path.pathPoints.front(), Vector3(-5, 1, 0));
    EXPECT_LT(glm::distance(path.pathPoints[25], Vector3(0, 1, 0)), 1e-5f);
    EXPECT_EQ(path.pathPoints.back(), Vector3(5, 1, 0));

    path.startTangent = {0, 3, 0};
    // A closed curve ends where it began, and yields 50 points instead of 51.
    path.endPoint = path.startPoint;
    path.CalculatePath();
    EXPECT_EQ(path.pathPoints.size(), 50u);
    EXPECT_EQ(Bezier::GetPoints({}, {}, {}, {}, 0.15f).size(), 2u);
    EXPECT_EQ(Bezier::GetPoints({}, {}, {}, {}, -1).size(), 0u);
    engine::destroy_now(object);
    engine::Objects::end_frame();
}

}  // namespace
}  // namespace client
