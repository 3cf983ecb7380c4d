/*
 * Shapes the island by formula and turns it into meshes and a map. `coast` gives the waterline for
 * a direction, `inland` measures from it, and `height` builds on that, so the ground, the sea and
 * the walk map agree about the shore. `planted` strews things by the same functions, and
 * `light_at` shades the ground beneath them. The list is made on the first call of `things`, so
 * nothing that `planted` calls may ask for `things` itself.
 */
#include "tools/sample_island/land.h"

#include <algorithm>
#include <cmath>

#include "engine/finite.h"
#include "engine/graphics/textures/image_file.h"

namespace tools::land {
namespace {

constexpr float kFullTurn = 6.2831853f;

float turn_of(Vector2 at) { return std::atan2(at.x, at.y); }
Vector2 way(float turn) { return {std::sin(turn), std::cos(turn)}; }

// From the plaza through the gate to the beach, and up the hill.
const std::vector<std::vector<Vector2>> kPaths{
    {{-5.2f, 0}, {-10, 0}, {-14, 0.8f}, {-18, 0}, {-24, -1.5f}},
    {{0, 5.2f}, {-0.8f, 9}, {1.5f, 13}, {4.5f, 16.5f}},
};

float distance_to(Vector2 at, Vector2 from, Vector2 to) {
    const Vector2 along = to - from;
    // Clamped, so a point beyond either end is measured to that end. `from` and `to` must differ,
    // or this divides by 0.
    const float share = engine::clamp01(glm::dot(at - from, along) / glm::dot(along, along));
    return glm::distance(at, from + along * share);
}

float distance_to_path(Vector2 at) {
    float least = 100;
    for (const auto& path : kPaths) {
        for (std::size_t i = 1; i < path.size(); ++i) {
            least = std::min(least, distance_to(at, path[i - 1], path[i]));
        }
    }
    return least;
}

std::vector<Thing> planted() {
    Dice dice(7);
    std::vector<Thing> all;
    const auto is_free = [&](Vector2 at, float room) {
        return std::ranges::none_of(
            all, [&](const Thing& other) { return glm::distance(at, other.at) < room; });
    };
    const auto strew = [&](Thing::Kind kind, int count, float room, const auto& fits,
                           float smallest, float largest) {
        // Only a planted thing lowers `count`; after 4000 throws the rest is given up, so a tight
        // rule yields fewer things and no endless loop.
        for (int tries = 0; count > 0 && tries < 4000; ++tries) {
            // In two lines, or each compiler would throw them in an order of its own.
            const Vector2 out = way(dice.between(0, kFullTurn));
            const Vector2 at = out * dice.between(10, 34);
            if (!fits(at) || !is_free(at, room)) continue;
            // `count` runs down, so 13 pines get the variants 1, 0, 2, 1 and so on. Braces
            // evaluate from left to right, which fixes the order of both throws.
            all.push_back(
                {kind, count % 3, at, dice.between(0, 360), dice.between(smallest, largest)});
            --count;
        }
    };
    // The west stays open for the sunset, and the south-east for the first look.
    const auto in_woods = [](Vector2 at) {
        // West is a quarter turn below 0, so this is the angle away from due west, and 0.55 keeps
        // about 31 degrees free on each side.
        const float west = std::abs(turn_of({at.x, at.y}) + kFullTurn / 4);
        return inland(at) > 5 && distance_to_path(at) > 2.2f && west > 0.55f &&
               glm::length(at) > 12.5f;
    };
    const auto on_hill = [&](Vector2 at) { return in_woods(at) && height(at) > 1.2f; };
    const auto below = [&](Vector2 at) { return in_woods(at) && height(at) < 1.6f; };
    strew(Thing::kPine, 13, 2.6f, on_hill, 0.85f, 1.25f);
    strew(Thing::kOak, 17, 4.0f, below, 0.85f, 1.2f);
    // A bush needs a neighbour nearer than 3.4 but none nearer than 1.6, so this has to follow the
    // trees: with an empty list no place would fit.
    strew(
        Thing::kBush, 20, 1.6f, [&](Vector2 at) { return in_woods(at) && !is_free(at, 3.4f); },
        0.7f, 1.15f);
    strew(
        Thing::kRock, 22, 1.7f,
        [](Vector2 at) {
            return std::abs(inland(at) - 0.2f) < 1.6f && distance_to_path(at) > 2.5f;
        },
        0.45f, 1.5f);
    strew(
        Thing::kRock, 12, 1.8f,
        [&](Vector2 at) {
            return inland(at) > 4 && distance_to_path(at) > 1.6f && glm::length(at) > 12;
        },
        0.3f, 0.8f);
    return all;
}

// What trees and stones take of the sky's light, down to 0.
float light_at(Vector2 at) {
    float light = 1;
    for (const Thing& thing : things()) {
        // In the order of `Thing::Kind`, which picks the entry.
        const float reach[]{2.6f, 1.7f, 1.1f, 1.25f};
        const float radius = reach[thing.kind] * thing.size;
        const float away = glm::distance(at, thing.at);
        // Shades multiply: two things at their darkest leave 0.58 * 0.58, about 0.34.
        if (away < radius) light *= 1 - 0.42f * fade(radius, radius * 0.25f, away);
    }
    return light;
}

Cover cover_at(Vector2 at, Vector3 normal) {
    const float shore = inland(at) + (noise(at * 0.5f) - 0.5f) * 2.4f;
    Cover cover;
    cover.sand = fade(5.2f, 3.6f, shore);
    // `normal` needs length 1, as its upward part stands for the slope here. Sand goes before
    // rock, and rock before dirt.
    cover.rock = fade(0.8f, 0.66f, normal.y) * (1 - cover.sand);
    cover.dirt = path(at) * (1 - cover.sand) * (1 - cover.rock);
    cover.dirt = std::max(cover.dirt, 0.6f * fade(kPaved + 0.7f, kPaved - 0.1f, glm::length(at)));
    cover.grass = std::max(1 - cover.sand - cover.rock - cover.dirt, 0.0f);
    return cover;
}

}  // namespace

// Each wave fits a whole number of times into a turn, so the line closes on itself. The waves add
// up to 3.95 at most, which keeps it between 21.55 and 29.45 from the middle.
float coast(float turn) {
    return 25.5f + 1.6f * std::sin(2 * turn + 0.6f) + 1.3f * std::sin(3 * turn + 2.1f) +
           0.7f * std::sin(5 * turn + 4) + 0.35f * std::sin(9 * turn + 1);
}

// Measured along the line from the middle, not to the nearest point of the shore.
float inland(Vector2 at) { return coast(turn_of(at)) - glm::length(at); }

float path(Vector2 at) {
    return fade(1.25f, 0.55f, distance_to_path(at) + (noise(at * 1.3f) - 0.5f) * 0.8f);
}

float height(Vector2 at) {
    const float shore = inland(at), from_middle = glm::length(at);
    // 10 metres out this gives -1.3 - 2 - 0.4 = -3.7, and the bed is level from about 18 metres
    // on. At the waterline both this and the land below come to `kSea`, so they meet without a
    // step.
    if (shore < 0) return std::max(kSea + shore * 0.2f - shore * shore * 0.004f, kSea - 5);
    const float left = 1 - std::min(shore / 12, 1.0f);
    const float bank = kSea * std::pow(left, 1.7f);
    const float wild = fade(9, 15, from_middle);
    const auto hill = [&](Vector2 top, float high, float wide) {
        const Vector2 away = (at - top) / wide;
        return high * std::exp(-glm::dot(away, away));
    };
    const float hills = hill({5, 17}, 4.6f, 6) + hill({-7, 17}, 2.2f, 4.5f) +
                        hill({18, 3}, 1.7f, 5) + hill({6, -17}, 1.0f, 4.5f);
    const float waves = (cloudy_noise(at * 0.16f + 40.0f) - 0.5f) * 1.1f;
    const float dry = fade(0.5f, 6, shore);
    const float paved = fade(kPaved + 0.25f, kPaved - 0.1f, from_middle);
    const float open = bank + wild * dry * (hills + waves) - 0.05f * paved;
    const float levelled = fade(4.2f, 2.3f, glm::distance(at, kShelter));
    return glm::mix(open, kShelterHeight - 0.05f, levelled);
}

Vector3 on_ground(Vector2 at) { return {at.x, height(at), at.y}; }

const std::vector<Thing>& things() {
    static const std::vector<Thing> all = planted();
    return all;
}

std::string ground_mesh() {
    constexpr int kTurns = 144, kRings = 52;
    constexpr float kUnderWater = 9;
    Modeler ground;
    std::vector<int> last;
    for (int ring = 0; ring <= kRings; ++ring) {
        std::vector<int> made;
        for (int i = 0; i <= kTurns; ++i) {
            const float turn = kFullTurn * float(i) / kTurns;
            // Even within the meadow, and towards the shore along its line.
            const float share = float(ring) / kRings, flat = 9;
            // Rings 0 to 15 are even circles; beyond them each ring bends more towards the coast,
            // and the last lies 9 metres out in the sea.
            const float far =
                share < 0.3f ? flat * share / 0.3f
                             : glm::mix(flat, coast(turn) + kUnderWater, (share - 0.3f) / 0.7f);
            const Vector2 at = way(turn) * far;
            constexpr float kStep = 0.4f;
            // The slope across 0.8 metres: ground that rises 0.8 towards +x gives (-0.8, 0.8, 0),
            // a normal tilted by 45 degrees.
            const Vector3 normal(height(at - Vector2(kStep, 0)) - height(at + Vector2(kStep, 0)),
                                 2 * kStep,
                                 height(at - Vector2(0, kStep)) - height(at + Vector2(0, kStep)));
            const float wet = fade(0.45f, -0.3f, inland(at));
            const float tone =
                (0.9f + 0.2f * cloudy_noise(at * 0.35f)) * light_at(at) * (1 - 0.35f * wet);
            const Vector3 place = on_ground(at);
            made.push_back(ground.add(
                place, normal, cover_at(at, glm::normalize(normal)).coat(Vector3(tone * 0.9f))));
        }
        // Ring 0 is a single point, so one triangle of each first quad has no area, and `face`
        // drops it.
        for (int i = 0; ring > 0 && i < kTurns; ++i) {
            ground.face(last[i], last[i + 1], made[i + 1], made[i]);
        }
        last = made;
    }
    return ground.glb("ground");
}

std::string sea_mesh() {
    constexpr int kTurns = 144;
    constexpr float kAway[]{-2.5f, -1.2f, -0.4f, 0.3f, 1,   1.8f, 2.8f, 4.5f,
                            7,     12,    25,    60,   150, 400,  900};
    Modeler sea;
    std::vector<int> last;
    for (const float away : kAway) {
        std::vector<int> made;
        for (int i = 0; i <= kTurns; ++i) {
            const float turn = kFullTurn * float(i) / kTurns;
            const Vector2 at = way(turn) * (coast(turn) + away);
            // At 4.5 metres out the water is 0.981 deep, which makes a cover of 0.75. The surface
            // itself is at height 0 and has to be placed at `kSea`.
            const float depth = (kSea - height(at)) / 1.3f;
            made.push_back(sea.add({at.x, 0, at.y}, engine::kUp, {.cover = depth}));
        }
        for (int i = 0; !last.empty() && i < kTurns; ++i) {
            sea.face(last[i], last[i + 1], made[i + 1], made[i]);
        }
        last = made;
    }
    return sea.glb("sea");
}

std::string walk_map() {
    constexpr std::uint8_t kBlocked = 1, kRoad = 2, kWater = 128;
    const int side = int(kMapSide);
    engine::Image image{side, side, {}};
    for (int z = 0; z < side; ++z) {
        for (int x = 0; x < side; ++x) {
            const Vector2 at(float(x) + 0.5f - kMapSide / 2, float(z) + 0.5f - kMapSide / 2);
            // Water wins over road, and takes in the first 0.4 metres of beach. Trees and rocks
            // leave no mark here.
            std::uint8_t cell = inland(at) < 0.4f ? kBlocked | kWater : 0;
            if (!cell && path(at) > 0.5f) cell = kRoad;
            image.pixels.push_back({cell, cell, cell, 255});
        }
    }
    const std::vector<std::uint8_t> file = engine::encode_png(image);
    return {file.begin(), file.end()};
}

}  // namespace tools::land
