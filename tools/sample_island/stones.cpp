/*
 * Builds the island's stone and wooden pieces as meshes, from rocks, paving and a wall with its
 * gate to a lever and a lighthouse, and paints a picture of the ground. stones() gathers the
 * meshes by file name, while ground_picture() stands alone and returns the bytes of a PNG. Pieces
 * that belong together but are separate meshes agree only through their numbers: the gate leaf
 * fits between the wall's posts, the lever's arm between its cheeks, and the lantern inside the
 * lighthouse's bars.
 */
#include <algorithm>
#include <cmath>

#include "engine/color.h"
#include "engine/graphics/textures/image_file.h"
#include "engine/rotations.h"
#include "tools/sample_island/flagstones.h"
#include "tools/sample_island/land.h"
#include "tools/sample_island/models.h"

namespace tools {
namespace {

using engine::direction_of;
using engine::kUp;
using land::Cover;

constexpr float kFullTurn = 6.2831853f;

constexpr Vector3 kWood{0.5f, 0.35f, 0.22f}, kDarkWood{0.36f, 0.25f, 0.17f};
constexpr Vector3 kIron{0.27f, 0.28f, 0.33f}, kBrass{0.85f, 0.62f, 0.25f};
constexpr Vector3 kChalk{0.93f, 0.91f, 0.86f}, kRed{0.74f, 0.2f, 0.16f};

std::string rock(int number) {
    Modeler made;
    // The number changes only the value given for the shape, 20, 29 or 38, so the rocks have the
    // same size and colouring rules. Moss keeps to what faces up, and takes from the rock's share
    // so that both add up to 1.
    made.add_rock(placed({0, 0.1f, 0}, 0, {1.05f, 0.72f, 0.9f}), 20 + unsigned(number) * 9, 2,
                  [](Vector3 at, Vector3 normal) {
                      const float moss = 0.6f * fade(0.72f, 0.95f, normal.y);
                      const float light = 0.6f + 0.4f * fade(-0.15f, 0.5f, at.y);
                      return Cover{.grass = moss, .rock = 1 - moss}.coat(Vector3(light));
                  });
    return made.glb("rock" + std::to_string(number));
}

std::string paving() {
    return flagstones("paving", 17,
                      {{0, 0.78f, 1},
                       {0.82f, 1.72f, 8},
                       {1.76f, 2.06f, 18, true},
                       {2.1f, 3.02f, 15},
                       {3.06f, 4.0f, 19},
                       {4.04f, 4.94f, 23},
                       {4.98f, 5.34f, 44, true}});
}

// Two arms of dry stones along z, and a post at each side of the gate between them.
std::string wall() {
    Modeler made;
    Dice dice(23);
    // Moss grows only on stones above 0.75. With the most moss and the most warm colour, 0.4 and
    // 0.35, rock still keeps a quarter. The rounding is limited by the height, so the flat stones
    // on top get 0.028 instead of 0.05.
    const auto stone = [&](Vector3 at, Vector3 half, float turn) {
        const float moss = at.y > 0.75f ? dice.between(0.05f, 0.4f) : 0;
        const float light = 0.62f + 0.3f * fade(0, 0.8f, at.y) + dice.between(-0.08f, 0.08f);
        const float warm = dice.between(0, 0.35f);
        made.add_block(
            placed(at, turn), half, std::min(0.05f, half.y * 0.4f),
            Cover{.grass = moss, .sand = warm, .rock = 1 - moss - warm}.coat(Vector3(light)),
            0.022f, &dice);
    };
    constexpr float kLength = 5.6f, kPost = 1.42f;
    for (const float side : {-1.0f, 1.0f}) {
        for (int row = 0; row < 4; ++row) {
            // Lower, the farther from the gate, until it has fallen down.
            const float end =
                kPost + 0.25f + kLength * (row == 0 ? 1.0f : 1.05f - 0.17f * float(row));
            float along = kPost + 0.22f;
            while (along < end) {
                const float length = dice.between(0.34f, 0.7f) * (row == 3 ? 1.25f : 1.0f);
                // The fourth row is the coping: flatter, wider and longer stones. The three rows
                // below are 0.24 high each and end at 0.72, which is 0.79 - 0.07, the coping's
                // underside.
                const float high = row == 3 ? 0.07f : 0.12f, wide = row == 3 ? 0.25f : 0.2f;
                const float bow = 0.012f * along * along;  // it bends towards the shore
                const float up = row == 3 ? 0.79f : 0.12f + 0.24f * float(row);
                const float middle = (along + length / 2) * side;
                // The wall's origin is taken to stand at x = -10 on the land, and each stone is
                // raised by the ground's height there. If the wall is placed elsewhere, this
                // number has to follow, or stones float or sink.
                stone({-bow, up + land::height({-10 - bow, middle}), middle},
                      {wide + dice.between(-0.02f, 0.02f), high, length / 2 - 0.008f},
                      dice.between(-3, 3));
                // The step is the full length, while the stone is 0.016 shorter, which leaves the
                // joint.
                along += length;
            }
        }
        for (int i = 0; i < 4; ++i) {
            // The posts do not follow the land. Their inner faces are at 1.42 - 0.27 = 1.15, which
            // is the room for one leaf of the gate.
            stone({0, 0.18f + 0.37f * float(i), kPost * side}, {0.27f, 0.185f, 0.27f},
                  dice.between(-4, 4));
        }
        stone({0, 1.57f, kPost * side}, {0.34f, 0.07f, 0.34f}, 0);
        made.add_rock(placed({0, 1.8f, kPost * side}, 0, Vector3(0.2f)), 5, 2,
                      [](Vector3, Vector3) {
                          return Cover{.sand = 0.3f, .rock = 0.7f}.coat(Vector3(0.95f));
                      });
    }
    return made.glb("wall");
}

// Half of the gate. It hangs on its origin and reaches towards +z.
std::string gate_leaf() {
    Modeler made;
    Dice dice(29);
    // With the 0.02 that the planks are moved from the hinge, the leaf ends at 1.14, just short of
    // the middle between the posts.
    constexpr float kWide = 1.12f, kPlank = kWide / 6;
    for (int i = 0; i < 6; ++i) {
        const float middle = kPlank * (float(i) + 0.5f),
                    rise = 0.07f * std::sin(middle / kWide * 2.6f);
        // Half of the rise goes into the centre and half into the half height, so only the top
        // moves and every plank starts at 0.62 - 0.54 = 0.08. The curve stops short of half a
        // wave, so the top is highest past the middle and ends higher at the free edge than at the
        // hinge.
        made.add_block(placed({0, 0.62f + rise / 2, middle + 0.02f}),
                       {0.028f, 0.54f + rise / 2, kPlank / 2 - 0.006f}, 0.012f,
                       {.tint = kWood * dice.between(0.82f, 1.12f)}, 0.004f, &dice);
    }
    for (const float up : {0.3f, 0.95f}) {
        made.add_block(placed({0.045f, up, kWide / 2 + 0.02f}), {0.022f, 0.055f, kWide / 2 - 0.02f},
                       0.01f, {.tint = kDarkWood});
        made.add_block(placed({0, up, 0.12f}), {0.075f, 0.03f, 0.14f}, 0.008f, {.tint = kIron});
    }
    made.add_tube({{{-0.06f, 0.66f, kWide - 0.1f}, 0.035f, {.tint = kBrass}},
                   {{-0.06f, 0.6f, kWide - 0.1f}, 0.045f, {.tint = kBrass}},
                   {{-0.06f, 0.54f, kWide - 0.1f}, 0.02f, {.tint = kBrass}}},
                  8);
    return made.glb("gate_leaf");
}

std::string lever() {
    Modeler made;
    Dice dice(37);
    made.add_block(placed({0, 0.09f, 0}), {0.26f, 0.1f, 0.2f}, 0.03f,
                   {.tint = {0.6f, 0.58f, 0.54f}}, 0.01f, &dice);
    // The cheeks leave 0.1 between them, and the arm is 0.06 thick at its foot.
    for (const float side : {-1.0f, 1.0f}) {
        made.add_block(placed({0, 0.27f, 0.075f * side}), {0.13f, 0.1f, 0.025f}, 0.012f,
                       {.tint = kIron});
    }
    return made.glb("lever");
}

std::string lever_arm() {
    Modeler made;
    // The arm reaches a little below its origin, so it can turn about that point. Its rod ends at
    // 0.62, inside the grip, which begins at 0.59.
    made.add_tube({{{0, -0.05f, 0}, 0.03f, {.tint = kIron}},
                   {{0, 0.2f, 0}, 0.024f, {.tint = kIron}},
                   {{0, 0.62f, 0}, 0.022f, {.tint = kIron * 1.2f}}},
                  8);
    std::vector<Knot> grip;
    for (int i = 0; i <= 6; ++i) {
        const float turn = kFullTurn / 2 * float(i) / 6;
        grip.push_back({{0, 0.66f - 0.07f * std::cos(turn), 0},
                        0.008f + 0.06f * std::sin(turn),
                        {.tint = kRed * 1.15f}});
    }
    made.add_tube(grip, 10);
    return made.glb("lever_arm");
}

// On a rock in the sea, which it brings along.
std::string lighthouse() {
    Modeler made;
    constexpr int kSides = 20;
    std::vector<Knot> tower;
    constexpr float kHigh = 6.6f;
    // Narrows faster near the foot than higher up. It holds for heights from 0 to kHigh, as a
    // negative one has no such power.
    const auto radius = [](float up) { return glm::mix(1.05f, 0.66f, std::pow(up / kHigh, 0.8f)); };
    // Each band is a tube of its own, so the colour changes sharply where two meet, while both
    // take their radius from the same function and leave no step. Five bands put the light colour
    // at both ends.
    for (int band = 0; band < 5; ++band) {
        const Vector3 tint = band % 2 ? kRed : kChalk;
        const float from = kHigh * float(band) / 5, to = kHigh * float(band + 1) / 5;
        made.add_tube({{{0, from, 0}, radius(from), {.tint = tint * 0.96f}},
                       {{0, to, 0}, radius(to), {.tint = tint}}},
                      kSides, true);
    }
    const auto turned = [&](std::initializer_list<std::pair<float, float>> profile, Vector3 tint) {
        std::vector<Knot> knots;
        for (const auto& [up, out] : profile) knots.push_back({{0, up, 0}, out, {.tint = tint}});
        made.add_tube(knots, kSides, true);
    };
    turned({{-0.6f, 1.5f}, {-0.05f, 1.4f}, {0.08f, 1.3f}, {0.08f, 1.0f}}, {0.62f, 0.6f, 0.57f});
    turned({{6.45f, 0.66f}, {6.6f, 1.0f}, {6.74f, 1.0f}, {6.74f, 0.5f}}, kIron * 1.5f);
    turned({{6.74f, 0.62f}, {6.95f, 0.62f}, {6.95f, 0.5f}}, kRed);
    // The roof starts at 7.75 and the red base ends at 6.95; between them only the thin bars
    // stand, so the lantern can be seen.
    turned({{7.75f, 0.5f}, {7.75f, 0.78f}, {8.05f, 0.5f}, {8.45f, 0.08f}, {8.7f, 0.06f}}, kRed);
    turned({{8.68f, 0.1f}, {8.78f, 0.13f}, {8.88f, 0.1f}, {8.95f, 0.02f}}, kBrass);
    for (int i = 0; i < 12; ++i) {
        const float turn = kFullTurn * float(i) / 12;
        const Vector3 out(std::sin(turn), 0, std::cos(turn));
        made.add_tube({{out * 0.94f + kUp * 6.74f, 0.018f, {.tint = kIron}},
                       {out * 0.94f + kUp * 7.14f, 0.018f, {.tint = kIron}}},
                      4);
        // Every second post of the railing has a bar of the lamp room behind it, six in all.
        if (i % 2 == 0) {
            made.add_tube({{out * 0.47f + kUp * 6.95f, 0.022f, {.tint = kIron}},
                           {out * 0.47f + kUp * 7.76f, 0.022f, {.tint = kIron}}},
                          4);
        }
    }
    std::vector<Knot> rail;
    // The count is a multiple of the twelve posts, so each post meets a knot of the rail. The last
    // knot closes the ring.
    for (int i = 0; i <= 24; ++i) {
        const float turn = kFullTurn * float(i) / 24;
        rail.push_back(
            {{std::sin(turn) * 0.94f, 7.14f, std::cos(turn) * 0.94f}, 0.024f, {.tint = kIron}});
    }
    made.add_tube(rail, 4);
    // Its door and windows look at the island.
    const Vector3 glass{0.2f, 0.24f, 0.34f};
    // The half height of 0.42 also marks the door, choosing its width and colour below; change it
    // in all three places together. The door's frame reaches down to 0.55 - 0.47 = 0.08, the top
    // of the foot.
    for (const auto& [up, half] : {std::pair(0.55f, 0.42f), {2.6f, 0.22f}, {4.7f, 0.2f}}) {
        const float out = radius(up) - 0.03f, wide = half == 0.42f ? 0.24f : 0.13f;
        made.add_block(placed({0, up, out}), {wide + 0.05f, half + 0.05f, 0.06f}, 0.02f,
                       {.tint = kChalk * 0.8f});
        made.add_block(placed({0, up, out + 0.03f}), {wide, half, 0.05f}, 0.015f,
                       {.tint = half == 0.42f ? kDarkWood : glass});
    }
    return made.glb("lighthouse");
}

std::string lantern() {
    Modeler made;
    // Built around the lighthouse's origin, so both meshes go to the same place. It fills the
    // height between base and roof and stays within the bars, at 0.4 against 0.47.
    made.add_tube(
        {{{0, 6.95f, 0}, 0.3f}, {{0, 7.1f, 0}, 0.4f}, {{0, 7.6f, 0}, 0.4f}, {{0, 7.75f, 0}, 0.3f}},
        12);
    return made.glb("lantern");
}

}  // namespace

FolderFiles stones() {
    FolderFiles files{{"paving.mesh.glb", paving()},       {"wall.mesh.glb", wall()},
                      {"gate_leaf.mesh.glb", gate_leaf()}, {"lever.mesh.glb", lever()},
                      {"lever_arm.mesh.glb", lever_arm()}, {"lighthouse.mesh.glb", lighthouse()},
                      {"lantern.mesh.glb", lantern()}};
    // The names are made like those that rock() gives its meshes, so number and name agree.
    for (int i = 0; i < 3; ++i) files["rock" + std::to_string(i) + ".mesh.glb"] = rock(i);
    return files;
}

// Each channel is about a half in the middle, and repeats at the edges.
std::string ground_picture() {
    constexpr int kSide = 256;
    std::vector<Vector4> grains(kSide * kSide, Vector4(0.5f));
    const auto at = [&](int x, int y) -> Vector4& {
        // The mask wraps coordinates beyond an edge, also negative ones: -1 becomes 255. It needs
        // a side that is a power of two.
        return grains[std::size_t((y & (kSide - 1)) * kSide + (x & (kSide - 1)))];
    };
    // Pebbles and cracks: cells around points that lie on a loose grid.
    const auto cells = [&](Vector2 place, int count, float& second) {
        const Vector2 scaled = place * float(count);
        float first = 9;
        second = 9;
        for (int y = -1; y <= 1; ++y) {
            for (int x = -1; x <= 1; ++x) {
                // Column and row wrap round and choose the dice, so a cell at one edge has the
                // same point as seen from the opposite edge. With 16 cells, the one after 15 is 0.
                // The point itself is placed without wrapping, or its distance would be wrong.
                const int column = (int(scaled.x) + x + count) % count;
                const int row = (int(scaled.y) + y + count) % count;
                Dice dice(unsigned(row * 97 + column * 13 + count));
                const Vector2 point = glm::floor(scaled) + Vector2(float(x), float(y)) +
                                      Vector2(dice.between(0.1f, 0.9f), dice.between(0.1f, 0.9f));
                const float away = glm::distance(scaled, point);
                if (away < first) {
                    second = first;
                    first = away;
                } else {
                    second = std::min(second, away);
                }
            }
        }
        return first;
    };
    for (int y = 0; y < kSide; ++y) {
        for (int x = 0; x < kSide; ++x) {
            const Vector2 place = Vector2(float(x), float(y)) / float(kSide);
            // Each noise gets its scale a second time as its last argument; change both together,
            // or the picture may no longer repeat.
            const float clouds = cloudy_noise(place * 8.0f, 8), fine = noise(place * 64.0f, 64);
            float second = 0;
            at(x, y).x = 0.2f + 0.5f * clouds;
            // Nine whole waves fit from top to bottom, so the ripples meet at the edges. The noise
            // only bends them.
            const float bent = place.y * 9 + 0.8f * noise(place * 4.0f, 4);
            at(x, y).y = 0.42f + 0.1f * std::sin(kFullTurn * bent) * clouds + 0.2f * (fine - 0.5f) +
                         0.12f * clouds;
            // Only some of the cells hold a pebble.
            const float pebble = cells(place, 16, second);
            // Full up to 0.24 from the point and gone at 0.36; the noise decides which places have
            // pebbles. They are brightest in the middle.
            const float lies =
                fade(0.36f, 0.24f, pebble) * fade(0.5f, 0.62f, noise(place * 16.0f, 16));
            at(x, y).z = 0.24f + 0.42f * clouds + 0.1f * (fine - 0.5f) + 0.3f * lies * (1 - pebble);
            // The place is shifted by noise that repeats too, so the borders are uneven yet still
            // meet at the edges. This call overwrites second, which the next line needs.
            const float stone = cells(place + 0.05f * Vector2(clouds, fine), 4, second);
            const float crack = fade(0.05f, 0.0f, second - stone) * fade(0.35f, 0.6f, clouds);
            at(x, y).w = 0.2f + 0.56f * clouds + 0.1f * (fine - 0.5f) - 0.2f * crack;
        }
    }
    // Grass is painted in strokes.
    Dice dice(41);
    // Runs after the loop above, as the strokes are mixed into the grass that it has laid down.
    // Steps of 0.7 are shorter than a pixel, so a stroke has no holes, and its strength falls from
    // 0.65 to 0.15 along the way. Strokes that leave the picture come in again on the other side.
    for (int stroke = 0; stroke < 5200; ++stroke) {
        const Vector2 from(dice.between(0, kSide), dice.between(0, kSide));
        const float turn = dice.between(-0.7f, 0.7f), length = dice.between(5, 13);
        const float light = dice.between(0.22f, 0.85f);
        for (float along = 0; along < length; along += 0.7f) {
            const Vector2 here = from + Vector2(std::sin(turn), std::cos(turn)) * along;
            float& grass = at(int(here.x), int(here.y)).x;
            grass = glm::mix(grass, light, 0.5f * (1 - along / length) + 0.15f);
        }
    }
    engine::Image image{kSide, kSide, {}};
    for (const Vector4& grain : grains) {
        image.pixels.push_back(engine::to_color32({grain.x, grain.y, grain.z, grain.w}));
    }
    // The file's bytes are copied one by one into the string, which may therefore hold zeros and
    // is no text.
    const std::vector<std::uint8_t> file = engine::encode_png(image);
    return {file.begin(), file.end()};
}

}  // namespace tools
