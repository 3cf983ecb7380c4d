#include "core/math/math_utils.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

namespace client {
namespace {

using Vector3 = engine::Vector3;

constexpr Vector3 kA{0, 0, 0}, kB{4, 0, 0}, kC{0, 4, 0};

TEST(MathUtils, TellsWhereOnATriangleThePointNearestToAnotherLies) {
    struct Case {
        Vector3 p, nearest;
        int code;
    };
    const Case cases[] = {
        {{-1, -1, 2}, kA, 0},      {{6, -1, 0}, kB, 1},
        {{-1, 7, 0}, kC, 2},       {{1, -3, 1}, {1, 0, 0}, 3},
        {{4, 4, 1}, {2, 2, 0}, 4}, {{-2, 3, 0}, {0, 3, 0}, 5},
        {{1, 2, 5}, {1, 2, 0}, 6}, {kB, kB, 1},
    };
    for (const auto& [p, nearest, code] : cases) {
        const auto found = MathUtils::GetClosestPoint2Triangle(p, kA, kB, kC);
        EXPECT_EQ(found.code, code);
        EXPECT_LT(glm::distance(found.point, nearest), 1e-5f) << code;
        EXPECT_LT(glm::distance(kA + found.s * (kB - kA) + found.t * (kC - kA), nearest), 1e-5f);
    }
    // Triangles that are only a line.
    for (const auto& [b, c] : {std::pair(kA, kB), {kB, kA}, {kB, kB}}) {
        const Vector3 nearest = MathUtils::ClosestPoint(kA, b, c, {1, 2, 0});
        EXPECT_LT(glm::distance(nearest, Vector3(1, 0, 0)), 1e-5f);
    }
}

TEST(MathUtils, MeasuresSegmentsThatMeetAtTheirEndsOrLieSideBySide) {
    struct Case {
        Vector3 origin0, extent0, origin1, extent1;
        float squared, u, v;
    };
    const Case cases[] = {
        {{0, 0, 0}, {0, 0, 0}, {1, 1, 0}, {2, 0, 0}, 2, 0, 0},
        {{0, 0, 0}, {2, 0, 0}, {1, 1, 0}, {2, 0, 0}, 1, 0.75f, 0.25f},
        {{0, 0, 0}, {2, 0, 0}, {3, 1, 0}, {-2, 0, 0}, 1, 0.75f, 0.75f},
        {{0, 0, 0}, {2, 0, 0}, {1, -1, 3}, {0, 4, 0}, 9, 0.5f, 0.25f},
        {{0, 0, 0}, {2, 0, 0}, {5, 1, 0}, {0, 2, 0}, 10, 1, 0},
    };
    for (const auto& [origin0, extent0, origin1, extent1, squared, u, v] : cases) {
        const auto found =
            MathUtils::GetDistanceOfSegment2SegmentSquared(origin0, extent0, origin1, extent1);
        EXPECT_NEAR(found.squared, squared, 1e-5f);
        EXPECT_NEAR(found.u, u, 1e-5f);
        EXPECT_NEAR(found.v, v, 1e-5f);
    }
}

// Segments and triangles at random, some of them flat or parallel, against a search over a grid.
TEST(MathUtils, FindsNothingNearerBySearchingASegmentAndATriangle) {
    std::mt19937 random(1);
    std::uniform_int_distribution<int> coordinate(-3, 3);
    const auto vector = [&] {
        return Vector3(coordinate(random), coordinate(random), coordinate(random));
    };
    constexpr int kSteps = 12;
    for (int round = 0; round < 2000; ++round) {
        const Vector3 o = vector(), d = vector(), p = vector(), e0 = vector(), e1 = vector();
        const auto found = MathUtils::GetSegment2TriangleSquared(o, d, p, e0, e1);
        const auto gap = [&](float r, float s, float t) {
            return glm::length(o + r * d - (p + s * e0 + t * e1));
        };
        const float distance = std::sqrt(found.squared);
        EXPECT_NEAR(gap(found.t, found.u, found.v), distance, 3e-3f);

        const auto pair = MathUtils::GetClosestPoint(o, o + d, p, p + e0, p + e1);
        if (glm::length(glm::cross(e0, e1)) > 0) {
            EXPECT_NEAR(glm::distance(pair.on_triangle, pair.closestPoint), distance, 3e-3f);
        }
        float searched = INFINITY;
        for (int i = 0; i <= kSteps; ++i) {
            for (int j = 0; j <= kSteps; ++j) {
                for (int k = 0; j + k <= kSteps; ++k) {
                    searched = std::min(
                        searched, gap(i / float{kSteps}, j / float{kSteps}, k / float{kSteps}));
                }
            }
        }
        ASSERT_LE(distance, searched + 3e-3f) << "round " << round;
    }
}

TEST(MathUtils, HitsTrianglesWithLines) {
    const auto hit = MathUtils::IntersectLineTri({1, 2, 6}, {0, 0, -2}, kA, kB, kC);
    EXPECT_FLOAT_EQ(hit.distance, 3);
    EXPECT_FLOAT_EQ(hit.u, 0.25f);
    EXPECT_FLOAT_EQ(hit.v, 0.5f);
    EXPECT_FALSE(
        std::isinf(MathUtils::IntersectLineTri({-1e-6f, 1, 1}, {0, 0, 1}, kA, kB, kC).distance));
    for (const Vector3 direction : {Vector3(1, 0, 0), Vector3(3, 0, -1)}) {
        EXPECT_TRUE(
            std::isinf(MathUtils::IntersectLineTri({2, 1, 1}, direction, kA, kB, kC).distance));
    }
}

TEST(MathUtils, WeighsPointsOnEveryPlane) {
    for (const auto& [b, c] : {std::pair(Vector3(4, 0, 0), Vector3(0, 4, 0)),
                               {Vector3(4, 0, 0), Vector3(0, 0, 4)},
                               {Vector3(0, 4, 0), Vector3(0, 0, 4)}}) {
        const Vector3 weights = MathUtils::BarycentricUVW(kA, b, c, 0.25f * b + 0.5f * c);
        EXPECT_LT(glm::distance(weights, Vector3(0.25f, 0.25f, 0.5f)), 1e-6f);
    }
    EXPECT_TRUE(MathUtils::IsInTriangle({2, 2, 9}, kA, kB, kC));
    EXPECT_FALSE(MathUtils::IsInTriangle({2.1f, 2, 0}, kA, kB, kC));
}

TEST(MathUtils, KnowsLinesWithoutDirection) {
    const auto lines = MathUtils::ClosestPointLineLine(kA, {-5, -3, -1}, kB, {0, 1, 0});
    EXPECT_TRUE(std::isfinite(lines.d) && std::isfinite(lines.d2));
    EXPECT_TRUE(std::isinf(MathUtils::ClosestPointLineLine(kA, {1e-7f, 0, -1e-7f}, kB, kC).d));
    EXPECT_FLOAT_EQ(MathUtils::Distance(kA, kA, kB, kC), std::sqrt(8.0f));
}

TEST(MathUtils, TakesFastRoots) {
    EXPECT_FLOAT_EQ(MathUtils::InverseSqrtFast(4), 0.49915406f);
    EXPECT_FLOAT_EQ(MathUtils::InverseSqrtFast(1), 0.99830812f);
    EXPECT_EQ(MathUtils::MagnitudeFast({0, 0, 0}), 0);
}

}  // namespace
}  // namespace client
