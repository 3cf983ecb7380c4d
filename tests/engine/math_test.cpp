/*
 * Pins down the conventions of the engine's rotations and number casts with small cases whose
 * results are known. Rotations are compared by what they do to a vector, mostly through
 * expect_near, because different angles can describe the same turn. The casts are compared
 * exactly, including input that does not fit the target type.
 */
#include "engine/math.h"

#include <gtest/gtest.h>

#include "engine/object/value.h"
#include "engine/rotations.h"

using namespace engine;

namespace {

void expect_near(Vector3 a, Vector3 b, float tolerance = 1e-4f) {
    EXPECT_LT(glm::length(a - b), tolerance)
        << a.x << " " << a.y << " " << a.z << " instead of " << b.x << " " << b.y << " " << b.z;
}

TEST(Math, EulerAnglesTurnAboutZThenXThenY) {
    expect_near(from_euler({0, 90, 0}) * kForward, kRight);
    expect_near(from_euler({90, 0, 0}) * kForward, -kUp);
    expect_near(from_euler({0, 0, 90}) * kRight, kUp);
    // Shows the order: Z takes right to up, and Y then leaves up alone. With Y first, right would
    // end at -forward.
    expect_near(from_euler({0, 90, 90}) * kRight, kUp);
    expect_near(from_euler({90, 0, 90}) * kRight, kForward);
}

TEST(Math, EulerAnglesComeBackFromZeroTo360) {
    for (const Vector3 angles : {Vector3{0, 0, 0}, {30, 40, 50}, {330, 200, 10}, {45, 359, 180}}) {
        expect_near(to_euler(from_euler(angles)), angles, 1e-2f);
    }
    expect_near(to_euler(from_euler({-30, -40, -50})), {330, 320, 310}, 1e-2f);
    // Looking straight down, Y and Z turn about the same line, so many pairs of angles fit. Only
    // the resulting rotation can be compared.
    const Vector3 down{90, 70, 0};
    expect_near(from_euler(to_euler(from_euler(down))) * kUp, from_euler(down) * kUp, 1e-2f);
}

TEST(Math, LookRotationTurnsForward) {
    for (const Vector3 forward : {Vector3{1, 0, 0}, {0, 1, 0}, {0, -2, 0}, {3, 4, 5}}) {
        expect_near(look_rotation(forward) * kForward, glm::normalize(forward));
    }
}

TEST(Math, RotationsBetweenDirectionsGoTheShortestWay) {
    // The third vector lies on the axis of the turn. Opposite directions leave that axis open;
    // expected is the part of up that is square to the start, as (-4, 3, 0) is to (3, 4, 0), or
    // right if the start is up itself.
    const struct {
        Vector3 from, to, stays;
    } cases[]{
        {{2, 0, 0}, {0, 0, 3}, kUp},          {{0, 0, 1}, {0, 0, -5}, kUp},
        {{3, 0, 4}, {-3, 0, -4}, kUp},        {{0, 1, 0}, {0, -1, 0}, kRight},
        {{3, 4, 0}, {-3, -4, 0}, {-4, 3, 0}}, {{0, 1, 0}, {0, 2, 0}, kForward},
    };
    for (const auto& [from, to, stays] : cases) {
        expect_near(rotation_between(from, to) * glm::normalize(from), glm::normalize(to));
        expect_near(rotation_between(from, to) * stays, stays);
    }
}

TEST(Math, AlmostNothingHasNoDirection) {
    // The second vector is 5e-8 long and counts as zero, while 2e-5 below still has a direction.
    for (const Vector3 nothing : {Vector3(0), Vector3(3e-8f, 0, -4e-8f)}) {
        EXPECT_EQ(direction_of(nothing), Vector3(0));
        EXPECT_EQ(rotation_between(kForward, nothing), kNoRotation);
    }
    expect_near(direction_of({0, 0, 2e-5f}), kForward);
}

TEST(Numbers, BecomeWholeTowardZeroAndNeverUndefined) {
    EXPECT_EQ(number_cast<int>(-2.9), -2);
    // Negative numbers wrap: -1 becomes 2^32 - 1.
    EXPECT_EQ(number_cast<std::uint32_t>(-1), 0xffffffffu);
    EXPECT_EQ(number_cast<std::uint64_t>(0x1p63), std::uint64_t{1} << 63);
    for (const double wild : {1e300, -1e300, double(INFINITY), double(NAN)}) {
        EXPECT_EQ(number_cast<int>(wild), 0);
        EXPECT_EQ(Value(wild).get<int>(), 0);
    }
}

}  // namespace
