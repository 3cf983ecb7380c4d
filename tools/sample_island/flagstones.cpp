/*
 * Builds paving as one mesh, ring by ring and stone by stone, with shapes and tints drawn from
 * dice that start at `seed`. Random seams divide a ring into stones; each stone becomes a flat top
 * with sloping sides and no underside. A ring of one stone takes a simpler path, as a disc without
 * seams, gaps or inner edge.
 */
#include "tools/sample_island/flagstones.h"

#include <algorithm>
#include <cmath>

#include "engine/rotations.h"
#include "tools/sample_island/land.h"

namespace tools {

using engine::kUp;
using land::Cover;

std::string flagstones(const std::string& name, unsigned seed,
                       const std::vector<StoneRing>& rings) {
    constexpr float kFullTurn = 6.2831853f;
    constexpr float kGap = 0.02f, kEdge = 0.035f, kDeep = 0.05f;
    Modeler made;
    Dice dice(seed);
    for (const StoneRing& ring : rings) {
        const float offset = dice.share();
        std::vector<float> seams;
        for (int i = 0; i < ring.stones; ++i) {
            // Counted in stones. A seam moves by at most 0.13, so neighbours stay at least 0.74
            // apart and can't swap.
            seams.push_back(float(i) + offset +
                            (ring.stones > 1 ? dice.between(-0.13f, 0.13f) : 0));
        }
        // The first seam again, one turn later, which closes the ring. It needs at least one
        // stone.
        seams.push_back(seams.front() + float(ring.stones));
        for (int stone = 0; stone < ring.stones; ++stone) {
            const bool whole = ring.stones == 1;
            const float from = kFullTurn * seams[stone] / float(ring.stones);
            const float to = kFullTurn * seams[stone + 1] / float(ring.stones);
            // About one step for each 0.3 m of the outer edge: an eighth of a ring of radius 2 is
            // 1.57 m long and gets 5.
            const int steps = whole ? 24 : std::max(2, int((to - from) * ring.to / 0.3f));
            const float tone = dice.between(0.82f, 1.0f), sunk = dice.between(0.0f, 0.006f);
            const float warm = ring.border ? 0.15f : dice.between(0.3f, 0.6f);
            const Cover top{.sand = warm, .rock = 1 - warm};
            const Cover rim{.grass = 0.3f, .sand = warm * 0.5f, .rock = 0.7f};
            const Vector3 tint =
                Vector3(tone, tone * 0.985f, tone * 0.97f) * (ring.border ? 0.82f : 1.0f);

            const auto place = [&](float turn, float far, float up) {
                return Vector3(std::sin(turn) * far, up - sunk, std::cos(turn) * far);
            };
            const auto inner = [&](float edge) { return whole ? 0 : ring.from + edge; };
            const float gap = whole ? 0 : kGap, end = whole ? 0 : kEdge;
            std::vector<int> near, far, low_near, low_far;
            for (int i = 0; i <= steps; ++i) {
                const float share = float(i) / float(steps);
                const auto turned = [&](float edge, float radius) {
                    // Turns metres into an angle, so that gaps are as wide inside as outside:
                    // 0.055 m at radius 2 is 0.0275. The floor of 0.3 keeps stones near the middle
                    // from losing too much.
                    const float inset = std::max(edge, 0.0f) / std::max(radius, 0.3f);
                    return glm::mix(from + inset, to - inset, share);
                };
                // Passing `sunk` as the height cancels it in `place`, which leaves a level
                // direction of length 1.
                const Vector3 out = place(turned(0, 1), 1, sunk);
                const Coat flat = top.coat(tint), edge = rim.coat(tint * 0.62f);
                near.push_back(
                    made.add(place(turned(gap + end, ring.from), inner(kEdge), 0), kUp, flat));
                far.push_back(
                    made.add(place(turned(gap + end, ring.to), ring.to - kEdge, 0), kUp, flat));
                // Slopes share the top's vertices, so the shading bends gradually from flat to
                // tilted.
                low_near.push_back(
                    made.add(place(turned(gap, ring.from), inner(0), -kDeep), kUp - out, edge));
                low_far.push_back(
                    made.add(place(turned(gap, ring.to), ring.to, -kDeep), kUp + out, edge));
            }
            for (int i = 0; i < steps; ++i) {
                made.face(near[i], near[i + 1], far[i + 1], far[i]);
                made.face(far[i], far[i + 1], low_far[i + 1], low_far[i]);
                if (!whole) made.face(near[i], near[i + 1], low_near[i + 1], low_near[i]);
            }
            if (whole) continue;
            made.face(near.front(), far.front(), low_far.front(), low_near.front());
            made.face(near.back(), far.back(), low_far.back(), low_near.back());
        }
    }
    return made.glb(name);
}

}  // namespace tools
