// Building bolts of lightning.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "bench/ratio.h"
#include "engine/graphics/meshes/mesh.h"
#include "engine/rotations.h"
#include "scene/weather/lightning/bolt_builder.h"

namespace client {
namespace {

using namespace engine;

constexpr Vector3 kSky{0, 90, 0}, kGround{0.6f, 2, 0.8f};

BoltShape with(int iteration, int forks) {
    BoltShape settings;
    settings.iteration = iteration;
    settings.maxForkGeneration = forks;
    return settings;
}

// Repeats steps until the builder reports that it is done, then makes the mesh and destroys it at
// once, so that meshes don't pile up over the runs.
void build(BoltBuilder& builder, const BoltShape& settings) {
    builder.begin(settings, kSky, kGround, 1);
    while (!builder.step(767)) continue;
    destroy_now(builder.make_mesh());
}

// The same bolt in plain loops, with room for all that it needs.
class PlainBolt {
public:
    explicit PlainBolt(const BoltShape& settings) : settings_(settings) {
        // The dry run tells the number of segments beforehand, so every array gets its full size
        // here and build allocates none of them anew.
        const auto most = std::size_t(
            BoltBuilder::DryRun(settings.iteration, settings.maxForkGeneration).segments);
        segments_.resize(most);
        halves_.resize(most);
        positions_.resize(4 * most);
        normals_.resize(4 * most);
        tangents_.resize(4 * most);
        colors_.resize(4 * most);
        for (std::size_t i = 0; i < most; ++i) {
            // This order matches the corners in place: x runs along the segment, from start to far
            // end, and y across it.
            for (const Vector2 corner : {Vector2(0, 0), {0, 1}, {1, 0}, {1, 1}}) {
                coordinates_.push_back(corner);
            }
            // Two triangles share the edge between corners 1 and 2. Segment 2 gets the indices 9,
            // 10, 11 and 10, 9, 8.
            for (const int corner : {1, 2, 3, 2, 1, 0}) triangles_.push_back(int(4 * i) + corner);
        }
    }

    // Hands whole arrays to the mesh, not just the first count_ segments, so it relies on split
    // making exactly as many as the dry run foretold.
    void build() {
        split();
        for (std::size_t i = 0; i < count_; ++i) place(i);
        auto* const mesh = make<Mesh>();
        mesh->set_positions(positions_);
        mesh->set_triangles(0, std::span<const std::int32_t>(triangles_));
        mesh->set_coordinates(0, std::span<const Vector2>(coordinates_));
        mesh->set_float_colors(colors_);
        mesh->set_tangents(tangents_);
        mesh->set_normals(normals_);
        mesh->recalculate_bounds();
        destroy_now(mesh);
    }

private:
    // Each pass replaces every segment by its two halves and, early on, a fork. For 10 passes and
    // 3 fork generations the count goes 1, 3, 9, 27, 72, 168, and then doubles five times to
    // 5,376.
    void split() {
        Dice dice(1);
        segments_[0] = {kSky, kGround, 0};
        count_ = 1;
        for (int pass = 0; pass < settings_.iteration; ++pass) {
            std::size_t made = 0;
            for (std::size_t i = 0; i < count_; ++i) {
                const auto [start, end, generation] = segments_[i];
                // The shift of the middle is scaled by the segment's length, so bends get smaller
                // as the segments do.
                const float offset = dice.between(0.01f, settings_.randomMidOffsetRadius);
                const Vector3 middle =
                    (start + end) * 0.5f + dice.in_sphere() * (offset * glm::length(end - start));
                halves_[made++] = {start, middle, generation};
                halves_[made++] = {middle, end, generation};
                const int forks = settings_.maxForkGeneration;
                // With 3 fork generations, the main bolt forks in passes 0 to 2, generation 1 up
                // to pass 3, generation 2 up to pass 4, and generation 3 not at all.
                if (generation >= forks || pass >= generation + forks) continue;
                const float polar = glm::radians(dice.between(30.0f, settings_.randomRotation));
                const float azimuth = dice.between(0.0f, 2 * std::numbers::pi_v<float>);
                const Vector3 axis{std::sin(polar) * std::cos(azimuth), std::cos(polar),
                                   std::sin(polar) * std::sin(azimuth)};
                // The turn that takes up to the tilted axis is applied to the first half, so a
                // fork starts at the middle with that half's length times the scalar.
                const Vector3 fork = rotation_between(kUp, axis) * (middle - start);
                halves_[made++] = {middle, middle + fork * settings_.forkLengthScalar,
                                   generation + 1};
            }
            // Swapping keeps both buffers for the next pass. Just the first count_ entries are
            // valid; what lies behind them is left over.
            segments_.swap(halves_);
            count_ = made;
        }
    }

    void place(std::size_t i) {
        const auto& [start, end, generation] = segments_[i];
        // The lower bound keeps the width above zero, as the tangent below divides by it.
        const float half =
            std::max(0.001f, settings_.segmentWidth / 2 *
                                 std::pow(settings_.widthAttenuation, float(generation)));
        const Vector3 along = direction_of(end - start);
        // Picks a helper that isn't parallel to the segment, since the cross product would vanish
        // otherwise: sideways for nearly vertical segments, down for the others. The double
        // product then keeps the part of it at right angles to the segment.
        const Vector3 aside = along.y >= 0.99f ? kRight : along.y <= -0.99f ? -kRight : -kUp;
        const Vector3 across = direction_of(glm::cross(glm::cross(along, aside), along)) * half;
        // Only the far end is drawn out, by half the width, so that the quad reaches over the
        // joint with the next one.
        const Vector3 far_end = end + along * half;
        Vector3* const corners = &positions_[4 * i];
        corners[0] = start - across;
        corners[1] = start + across;
        corners[2] = far_end - across;
        corners[3] = far_end + across;

        // Corners 0 and 3 lie on a diagonal, so their mean is the centre of the quad, which every
        // vertex carries as its colour.
        const Vector3 middle = (corners[0] + corners[3]) * 0.5f;
        const Vector3 way = corners[2] - corners[0], width = corners[1] - corners[0];
        const Vector3 direction = direction_of(way);
        // The tangent's length tells how many times longer than wide the quad is: 10 long and 2
        // wide gives 5.
        const Vector4 tangent(direction * (glm::length(way) / glm::length(width)), -1);
        // The normal's length carries the generation plus one, so the main bolt has length 1.
        const Vector3 normal = direction_of(glm::cross(direction, width)) * float(generation + 1);
        for (std::size_t v = 4 * i; v < 4 * i + 4; ++v) {
            colors_[v] = {middle.x, middle.y, middle.z, 1};
            tangents_[v] = tangent;
            normals_[v] = normal;
        }
    }

    BoltShape settings_;
    std::size_t count_ = 0;
    std::vector<BoltBuilder::Segment> segments_, halves_;
    std::vector<Vector3> positions_, normals_;
    std::vector<Vector4> tangents_;
    std::vector<Color> colors_;
    std::vector<Vector2> coordinates_;
    std::vector<std::int32_t> triangles_;
};

const bench::Group bolts([] {
    const BoltShape usual = with(10, 3), largest = with(12, 5);
    // Counted by the rules in split, the largest bolt has 81,664 segments. Over 5,376 that is
    // 15.19, which whole division cuts to 15 usual bolts.
    const int as_many = BoltBuilder::DryRun(12, 5).segments / BoltBuilder::DryRun(10, 3).segments;
    BoltBuilder builder, large_builder;
    PlainBolt plain(usual);
    bench::ratio(
        "a bolt of 5,376 segments, built in steps, against plain loops", 1.3,
        [&] { build(builder, usual); }, [&] { plain.build(); });
    bench::ratio(
        "the largest bolt, against as many segments in smaller ones", 2,
        [&] { build(large_builder, largest); },
        [&] {
            for (int i = 0; i < as_many; ++i) build(builder, usual);
        });
});

}  // namespace
}  // namespace client
