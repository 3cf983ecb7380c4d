/*
 * Builds a six-sided shelter as four meshes and returns them by file name. In the roof and the
 * frame, positions come from one angle: way() gives the direction of a side, corner() that of the
 * post half a side before it, and on_hip() carries a corner's line up into the roof, so tiles,
 * ridges, posts and beams meet without sharing any data. Roof, frame and lamp are drawn around the
 * same upright axis, so they fit together when placed at the same spot.
 */
#include <algorithm>
#include <cmath>

#include "engine/rotations.h"
#include "tools/sample_island/flagstones.h"
#include "tools/sample_island/modeler.h"
#include "tools/sample_island/models.h"

namespace tools {
namespace {

using engine::direction_of;
using engine::kUp;

// The count and the angle belong together, as six of them make a full turn. The 60 and 30 degrees
// in frame() and its choice of sides for benches also rely on six.
constexpr int kSides = 6;
constexpr float kSide = 1.0471976f;  // its angle
// Posts and eaves are measured from the axis to the corners. The middle of a side is nearer by the
// cosine of 30 degrees: 1.85 becomes about 1.60.
constexpr float kPosts = 1.85f, kEaves = 2.55f, kEavesHeight = 2.1f, kPitch = 1.65f;

constexpr Vector3 kTimber{0.47f, 0.33f, 0.21f}, kBoards{0.36f, 0.26f, 0.18f};
constexpr Vector3 kCeiling{0.78f, 0.6f, 0.42f};  // light, since little light reaches it
constexpr Vector3 kTile{0.68f, 0.34f, 0.24f}, kBrass{0.85f, 0.62f, 0.25f};

// Fractions and sides past the last are fine: 0.5 is a corner, and 6 comes round to 0, so loops
// can ask for side + 1 without wrapping it.
Vector3 way(float side) { return {std::sin(side * kSide), 0, std::cos(side * kSide)}; }

// Posts and hips stand between the sides; the middle of side 0 faces +z.
Vector3 corner(int side) { return way(float(side) - 0.5f); }

// Along a hip: 0 at the eaves, 1 at the top. The roof swings up steeply.
Vector3 on_hip(int side, float up) {
    // The power keeps the roof nearly level at the eaves: halfway up it has risen by 0.38 of the
    // pitch, to about 2.73, where a straight hip would be at 2.93. A negative up has no such power
    // and would give no number.
    return corner(side) * kEaves * (1 - up) + kUp * (kEavesHeight + kPitch * std::pow(up, 1.4f));
}

// The hips of a side are cut into ten steps, and each row is a flat strip between them, so the
// curve is followed in short straight pieces. The last row narrows to a point, where the hips
// meet.
void add_tiles(Modeler& made, Dice& dice) {
    constexpr int kRows = 10;
    constexpr float kThick = 0.045f, kGap = 0.012f;
    // Each quad adds four corners of its own, so that neighbours can differ in normal and tint
    // along a common edge.
    const auto quad = [&](Vector3 a, Vector3 b, Vector3 c, Vector3 d, Vector3 out, Vector3 tint) {
        const Coat coat{.tint = tint};
        made.face(made.add(a, out, coat), made.add(b, out, coat), made.add(c, out, coat),
                  made.add(d, out, coat));
    };
    for (int side = 0; side < kSides; ++side) {
        for (int row = 0; row < kRows; ++row) {
            const float low = float(row) / kRows, high = float(row + 1) / kRows;
            const Vector3 left = on_hip(side, low), right = on_hip(side + 1, low);
            const Vector3 up_left = on_hip(side, high), up_right = on_hip(side + 1, high);
            // The lower edge has some width even in the last row, which starts at 0.9 of the hip,
            // so this product is not zero. The upper edge would be at the top.
            Vector3 out = direction_of(glm::cross(right - left, up_left - left));
            if (out.y < 0) out = -out;
            const float wide = glm::distance(left, right);
            // Rows hold fewer tiles as they narrow: 2.55 at the eaves gives 9, and 0.255 in the
            // last row gives 1.
            const int count = std::max(1, int(std::lround(wide / 0.27f)));
            // Goes one past the count for the shifted rows, which start and end with half a tile:
            // of 9, number 0 covers 0 to 0.06 and number 9 covers 0.94 to 1. In the other rows the
            // extra tile has no width and is skipped.
            for (int tile = 0; tile <= count; ++tile) {
                const float shift = row % 2 ? 0.5f : 0.0f;  // each row covers the seams below
                const float from = std::max((float(tile) - shift) / float(count), 0.0f);
                const float to = std::min((float(tile) - shift + 1) / float(count), 1.0f);
                if (to - from < 0.02f) continue;
                // Turned from a length into a share of the row, and held to a fifth of the tile,
                // so at least three fifths of it remain.
                const float gap = std::min(kGap / wide, (to - from) * 0.2f);
                const Vector3 lift = out * (kThick + dice.between(0.0f, 0.015f));
                const Vector3 a = glm::mix(left, right, from + gap),
                              b = glm::mix(left, right, to - gap);
                const float light = dice.between(0.8f, 1.12f);
                const Vector3 tint = kTile * Vector3(1, dice.between(0.92f, 1.1f), 1) * light;
                // Only the lower edge is lifted. The upper one lies on the roof's plane, beneath
                // the raised edge of the next row.
                quad(a + lift, b + lift, glm::mix(up_left, up_right, to),
                     glm::mix(up_left, up_right, from), out, tint);
                // The front of the tile's raised edge, which reaches slightly under the plane so
                // that no slit stays open.
                quad(a + lift, b + lift, b - out * 0.01f, a - out * 0.01f, way(float(side)),
                     tint * 0.7f);
            }
            const Vector3 below = out * -0.02f, down = kUp * -0.035f;
            quad(left + below, right + below, up_right + below, up_left + below, out,
                 kTile * 0.45f);  // shows between the tiles
            quad(left + down, right + down, up_right + down, up_left + down, -out,
                 kCeiling * (row % 2 ? 0.9f : 1.0f));
        }
    }
}

std::string roof() {
    Modeler made;
    Dice dice(31);
    add_tiles(made, dice);
    for (int side = 0; side < kSides; ++side) {
        std::vector<Knot> ridge;
        for (int i = 0; i <= 8; ++i) {
            const float up = float(i) / 8 * 0.97f;
            ridge.push_back({on_hip(side, up) + kUp * 0.045f, 0.055f, {.tint = kTile * 0.78f}});
        }
        // Together with the next line this turns the whole list round: 0 to 8 becomes 8, 1 to 7, 0
        // and then 8 down to 0.
        std::swap(ridge.front(), ridge.back());
        std::reverse(ridge.begin() + 1, ridge.end() - 1);  // its flat end is at the eaves
        made.add_tube(ridge, 6);
    }
    std::vector<Knot> tip;
    const float top = kEavesHeight + kPitch;
    // Heights are relative to the roof's top. The first lies below it and is 0.17 wide, which
    // hides the ends of the ridges; they stop at 0.97 of the hip, about 0.08 from the axis.
    for (const auto& [up, out] : std::initializer_list<std::pair<float, float>>{{-0.1f, 0.17f},
                                                                                {0.06f, 0.11f},
                                                                                {0.1f, 0.05f},
                                                                                {0.16f, 0.1f},
                                                                                {0.24f, 0.12f},
                                                                                {0.32f, 0.1f},
                                                                                {0.38f, 0.04f},
                                                                                {0.62f, 0.008f}}) {
        tip.push_back({kUp * (top + up), out, {.tint = kBrass}});
    }
    made.add_tube(tip, 10);
    return made.glb("shelter_roof");
}

std::string frame() {
    Modeler made;
    Dice dice(37);
    constexpr float kBeam = 2.24f;  // the beams' height
    const float between = 2 * kPosts * std::sin(kSide / 2);
    for (int side = 0; side < kSides; ++side) {
        const float turn = 60.0f * float(side);
        const Vector3 post = corner(side) * kPosts;
        const Vector3 tint = kTimber * dice.between(0.9f, 1.08f);
        // A post's centre and half height add up to 2.37, just where the hip passes over it at
        // 1.85 from the axis.
        made.add_block(placed(post + kUp * 1.17f, turn - 30), {0.075f, 1.2f, 0.075f}, 0.02f,
                       {.tint = tint});
        made.add_block(placed(post + kUp * 0.1f, turn - 30), {0.13f, 0.14f, 0.13f}, 0.03f,
                       {.tint = {0.6f, 0.59f, 0.57f}});
        const Vector3 middle = way(float(side)) * kPosts * std::cos(kSide / 2);
        made.add_block(placed(middle + kUp * kBeam, turn), {between / 2 + 0.05f, 0.075f, 0.055f},
                       0.015f, {.tint = tint});
        // Both posts of the side get a brace, which leans towards the beam's middle and meets the
        // beam halfway there.
        for (const int end : {side, side + 1}) {
            const Vector3 foot = corner(end) * kPosts, along = direction_of(middle - foot);
            made.add_tube({{foot + kUp * (kBeam - 0.5f), 0.036f, {.tint = tint * 0.9f}},
                           {foot + along * 0.2f + kUp * (kBeam - 0.22f), 0.034f, {.tint = tint}},
                           {foot + along * 0.46f + kUp * (kBeam - 0.04f), 0.036f, {.tint = tint}}},
                          6);
        }
        // Benches at the back. One enters from -z.
        if (side != 0 && side != 1 && side != 5) continue;
        // Reached only for the three sides with benches; what every side needs has to come before
        // the check above.
        const Vector3 seat = way(float(side)) * (kPosts * std::cos(kSide / 2) - 0.2f);
        for (const float plank : {-0.1f, 0.1f}) {
            made.add_block(placed(seat + way(float(side)) * plank + kUp * 0.46f, turn),
                           {between / 2 - 0.14f, 0.025f, 0.092f}, 0.01f,
                           {.tint = kTimber * dice.between(0.95f, 1.15f)});
        }
        for (const float leg : {-0.55f, 0.55f}) {
            // One and a half sides are 90 degrees, so this points along the bench.
            const Vector3 across = way(float(side) + 1.5f) * leg;
            made.add_block(placed(seat + across + kUp * 0.22f, turn), {0.04f, 0.22f, 0.14f}, 0.01f,
                           {.tint = kBoards});
        }
    }
    made.add_tube({{kUp * 2.3f, 0.008f, {.tint = kBoards * 0.6f}},
                   {kUp * 3.6f, 0.008f, {.tint = kBoards * 0.6f}}},
                  4);
    return made.glb("shelter_frame");
}

std::string lamp() {
    Modeler made;
    std::vector<Knot> paper;
    for (int i = 0; i <= 8; ++i) {
        const float turn = 3.1415927f * float(i) / 8;
        paper.push_back({kUp * (2.15f - 0.16f * std::cos(turn)), 0.03f + 0.13f * std::sin(turn)});
    }
    made.add_tube(paper, 12);
    return made.glb("shelter_lamp");
}

}  // namespace

FolderFiles shelter() {
    return {
        {"shelter_roof.mesh.glb", roof()},
        {"shelter_frame.mesh.glb", frame()},
        {"shelter_lamp.mesh.glb", lamp()},
        {"shelter_floor.mesh.glb",
         flagstones("shelter_floor", 19,
                    {{0, 0.5f, 1}, {0.54f, 1.3f, 8}, {1.34f, 2.0f, 13}, {2.04f, 2.3f, 22, true}})}};
}

}  // namespace tools
