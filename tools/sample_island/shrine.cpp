/*
 * Builds a fluted pillar, its brass setting and a crystal as three meshes and returns them by file
 * name. Pillar and setting share their axis and the heights kNeck and kTop, so the rings and claws
 * stay on the stone when those change. The crystal has its own origin in its middle and reaches
 * from -1 to 1, so it has to be placed and sized apart from the other two.
 */
#include <cmath>

#include "engine/rotations.h"
#include "tools/sample_island/land.h"
#include "tools/sample_island/modeler.h"
#include "tools/sample_island/models.h"

namespace tools {
namespace {

using engine::kUp;
using land::Cover;

constexpr float kFullTurn = 6.2831853f;
constexpr float kTop = 1.02f, kShaft = 0.36f, kNeck = 0.74f;  // heights
constexpr int kSides = 24;

constexpr Vector3 kBrass{0.95f, 0.7f, 0.3f};

Vector3 way(float turn) { return {std::sin(turn), 0, std::cos(turn)}; }

// The three shares add up to 1 whatever the moss, which must stay at or below 0.45 or the rock's
// share turns negative.
Coat stone(float light, float moss = 0) {
    return Cover{.grass = moss, .sand = 0.55f, .rock = 0.45f - moss}.coat(Vector3(light));
}

// A hollow runs down each of its sides.
void add_shaft(Modeler& made) {
    // Six steps to a flute: the remainder by 6 says how far across the hollow a step is, so both
    // numbers have to change together.
    constexpr int kFlutes = 12, kSteps = 6 * kFlutes;
    constexpr float kDeep = 0.028f;
    int low = 0, high = 0;
    for (int i = 0; i <= kSteps; ++i) {
        const float turn = kFullTurn * float(i) / kSteps, part = float(i % 6) / 6;
        const float hollow = std::sin(part * kFullTurn / 2);
        const Vector3 out = way(turn), side = way(turn + kFullTurn / 4);
        // Within a hollow the normal leans forward at first and back after the middle, as its
        // walls do. On the ridge between two hollows it points straight out, since the walls on
        // either side lean opposite ways.
        const Vector3 facing = out + side * std::cos(part * kFullTurn / 2) * (i % 6 ? 0.8f : 0.0f);
        const float light = 1 - 0.25f * hollow;
        const int foot =
            made.add(out * (0.34f - kDeep * hollow) + kUp * kShaft, facing, stone(0.85f * light));
        const int neck =
            made.add(out * (0.29f - kDeep * hollow) + kUp * kNeck, facing, stone(light));
        // The first step has no earlier pair to join. The last one repeats the first one's place,
        // which closes the shaft.
        if (i > 0) made.face(low, high, neck, foot);
        low = foot;
        high = neck;
    }
}

std::string pillar() {
    Modeler made;
    // The share counts the points of the profile, not their height: light goes from low to high
    // over them while moss fades to nothing. A profile needs at least two points, or this divides
    // by zero. Two points at one height make a flat ledge.
    const auto turned = [&](std::initializer_list<std::pair<float, float>> profile, float low,
                            float high, float moss) {
        std::vector<Knot> knots;
        for (const auto& [up, out] : profile) {
            const float share = float(knots.size()) / float(profile.size() - 1);
            knots.push_back({kUp * up, out, stone(glm::mix(low, high, share), moss * (1 - share))});
        }
        made.add_tube(knots, kSides, true);
    };
    turned({{0, 0.6f}, {0.1f, 0.6f}, {0.13f, 0.57f}, {0.13f, 0.5f}}, 0.72f, 1, 0.2f);
    turned({{0.13f, 0.5f}, {0.2f, 0.5f}, {0.23f, 0.47f}, {0.23f, 0.42f}}, 0.75f, 1, 0.1f);
    // The last ledge goes in to 0.3, further than the deepest part of the flutes at the foot, 0.34
    // - 0.028 = 0.312, so no opening shows around the shaft.
    turned({{0.23f, 0.39f}, {0.27f, 0.42f}, {0.32f, 0.42f}, {kShaft, 0.37f}, {kShaft, 0.3f}}, 0.7f,
           0.95f, 0);
    add_shaft(made);
    turned({{kNeck, 0.28f},
            {0.8f, 0.33f},
            {0.87f, 0.45f},
            {0.88f, 0.51f},
            {0.98f, 0.51f},
            {kTop, 0.47f},
            {kTop, 0}},
           0.75f, 1, 0);
    return made.glb("pillar");
}

// Around the neck and on the top, where three claws reach for the crystal.
std::string setting() {
    Modeler made;
    // The last knot lies on the first, which closes the ring.
    const auto ring = [&](float up, float out, float thick) {
        std::vector<Knot> knots;
        for (int i = 0; i <= kSides; ++i) {
            knots.push_back(
                {way(kFullTurn * float(i) / kSides) * out + kUp * up, thick, {.tint = kBrass}});
        }
        made.add_tube(knots, 6);
    };
    ring(kNeck, 0.3f, 0.026f);
    ring(kTop, 0.36f, 0.024f);
    for (int claw = 0; claw < 3; ++claw) {
        const Vector3 out = way(kFullTurn * float(claw) / 3);
        // Each claw starts on the upper ring, bows out to 0.4 and tapers to a point at 0.27.
        made.add_tube({{out * 0.36f + kUp * kTop, 0.034f, {.tint = kBrass * 0.8f}},
                       {out * 0.4f + kUp * (kTop + 0.09f), 0.03f, {.tint = kBrass}},
                       {out * 0.36f + kUp * (kTop + 0.19f), 0.022f, {.tint = kBrass}},
                       {out * 0.27f + kUp * (kTop + 0.26f), 0.006f, {.tint = kBrass}}},
                      6);
    }
    return made.glb("setting");
}

// Each ring is turned by half a side against the last, so that no two faces look the same way.
std::string crystal() {
    struct Ring {
        float up, out;
    };
    constexpr Ring kRings[]{{1, 0}, {0.58f, 0.24f}, {0.14f, 0.43f}, {-0.3f, 0.36f}, {-1, 0}};
    constexpr int kFaces = 6;
    const auto corner = [&](int ring, int number) {
        const float turn = kFullTurn * (float(number) + 0.5f * float(ring % 2)) / kFaces;
        return way(turn) * kRings[ring].out + kUp * kRings[ring].up;
    };
    Modeler made;
    const auto add_face = [&](Vector3 a, Vector3 b, Vector3 c) {
        Vector3 facing = glm::cross(b - a, c - a);
        // Where a ring has shrunk to a point, two corners coincide and the triangle has no area;
        // it is dropped, as it has no normal either. Of 48 triangles 36 remain.
        if (facing == Vector3(0)) return;
        // The sum of the corners points from the origin to the triangle, so this turns the normal
        // outwards. It works only while the origin lies inside the crystal.
        if (glm::dot(facing, a + b + c) < 0) facing = -facing;
        made.face(made.add(a, facing), made.add(b, facing), made.add(c, facing));
    };
    for (int ring = 1; ring < 5; ++ring) {
        for (int i = 0; i < kFaces; ++i) {
            // The odd rings lie half a side ahead.
            const Vector3 a = corner(ring - 1, i), b = corner(ring - 1, i + 1);
            const Vector3 c = corner(ring, i), d = corner(ring, i + 1);
            // The two corners of one ring are joined to the corner of the other that lies between
            // them: c on odd rings, d on even ones. The other choice would make long, slanting
            // triangles.
            if (ring % 2) {
                add_face(a, b, c);
                add_face(b, c, d);
            } else {
                add_face(a, b, d);
                add_face(a, c, d);
            }
        }
    }
    return made.glb("crystal");
}

}  // namespace

FolderFiles shrine() {
    return {{"pillar.mesh.glb", pillar()},
            {"setting.mesh.glb", setting()},
            {"crystal.mesh.glb", crystal()}};
}

}  // namespace tools
