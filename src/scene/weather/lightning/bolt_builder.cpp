/*
 * Builds the mesh of a lightning bolt by halving a line again and again, moving each middle and
 * letting forks grow from it. begin resets the state, step is called until it returns true, and
 * only then does make_mesh have all it needs. The passes are `iteration` rounds of split, one of
 * place_quad and one of dress_quad; pass_ and next_ remember where step stopped, so the work can
 * be spread over many calls.
 */
#include "scene/weather/lightning/bolt_builder.h"

#include <algorithm>
#include <cassert>
#include <cmath>
#include <functional>
#include <numbers>

#include "engine/graphics/meshes/mesh.h"
#include "engine/rotations.h"

namespace client {
namespace {

using engine::kRight;
using engine::kUp;
using engine::Vector2;
using engine::Vector3;
using engine::Vector4;

constexpr float RANDOM_OFFSET_MIN = 0.01f;
constexpr float RANDOM_ROTATION_MIN = 30;  // degrees
constexpr float kThinnestHalf = 0.001f;
constexpr float kSteep = 0.99f;

// With `most` at 2, generation 0 forks in passes 0 and 1, generation 1 up to pass 2, and
// generation 2 not at all. DryRun and split both ask here, which keeps the forecast equal to the
// outcome.
bool forks(int pass, int generation, int most) {
    return generation < most && pass < generation + most;
}

// Something that the direction is far from.
Vector3 away_from(Vector3 direction) {
    // A cross product with a nearly parallel vector has almost no length, so within about 8
    // degrees of the vertical a sideways vector is used.
    if (direction.y >= kSteep) return kRight;
    return direction.y <= -kSteep ? -kRight : -kUp;
}

}  // namespace

std::size_t BoltBuilder::Segment::Hash::operator()(const Segment& segment) const {
    const auto hash = [](const Vector3& point) {
        const std::hash<float> part;
        return part(point.x) ^ part(point.y) << 2 ^ part(point.z) >> 2;
    };
    // A segment and its reverse get the same hash, and the generation does not count.
    return hash(segment.start) ^ hash(segment.end);
}

// Counts what split will make without making it. With two passes and one fork generation, the
// first segment becomes 3, two halves and a fork, and those become 6.
BoltBuilder::Counts BoltBuilder::DryRun(int iteration, int maxForkGeneration) {
    std::array<int, BoltShape::kMostForkGenerations + 1> of_generation{1};
    Counts counts;
    for (int pass = 0; pass < iteration; ++pass) {
        counts.splits += counts.segments;
        // From the last generation down, so that a fork added to the next generation in this pass
        // is not doubled in the same pass.
        for (int generation = maxForkGeneration; generation >= 0; --generation) {
            int& own = of_generation[std::size_t(generation)];
            if (forks(pass, generation, maxForkGeneration)) {
                of_generation[std::size_t(generation) + 1] += own;
                counts.segments += own;
            }
            counts.segments += own;
            own *= 2;
        }
    }
    return counts;
}

void BoltBuilder::begin(const BoltShape& settings, Vector3 start, Vector3 end, std::uint64_t seed) {
    assert(settings.iteration >= 0 && settings.iteration <= BoltShape::kMostIterations);
    assert(settings.maxForkGeneration >= 0 &&
           settings.maxForkGeneration <= BoltShape::kMostForkGenerations);
    settings_ = settings;
    dice_ = engine::Dice(seed);
    for (std::size_t i = 0; i < half_widths_.size(); ++i) {
        // By generation: a width of 1 and an attenuation of 0.5 give halves of 0.5, 0.25 and so
        // on, down to the thinnest.
        const float thinner = std::pow(settings.widthAttenuation, float(i));
        half_widths_[i] = std::max(kThinnestHalf, settings.segmentWidth / 2 * thinner);
    }
    pass_ = 0;
    next_ = 0;

    const auto empty = [](auto& list, std::size_t capacity) {
        list.clear();
        list.reserve(capacity);
    };
    // The final count, so that these lists need not grow during the steps. coordinates_ and
    // triangles_ are not emptied: their contents are the same for every bolt, and place_quad only
    // lengthens them.
    const auto count = std::size_t(DryRun(settings.iteration, settings.maxForkGeneration).segments);
    empty(segments_, count);
    empty(halves_, count);
    empty(positions_, 4 * count);
    empty(normals_, 4 * count);
    empty(tangents_, 4 * count);
    empty(colors_, 4 * count);
    extent_ = {};
    segments_.push_back({start, end, 0});
}

bool BoltBuilder::step(int most) {
    assert(most > 0);
    int left = most;
    for (; pass_ < settings_.iteration + 2; ++pass_, next_ = 0) {
        const bool splits = pass_ < settings_.iteration;
        const auto work = splits                         ? &BoltBuilder::split
                          : pass_ == settings_.iteration ? &BoltBuilder::place_quad
                                                         : &BoltBuilder::dress_quad;
        // Placing and dressing each start with a full allowance, so one call may split, place and
        // dress up to `most` segments each.
        if (!splits) left = most;
        for (; next_ < segments_.size(); ++next_) {
            // next_ still points to the segment that was not reached, and the next call goes on
            // from it.
            if (left-- == 0) return false;
            (this->*work)(segments_[next_]);
        }
        if (!splits) continue;
        segments_.swap(halves_);
        halves_.clear();
    }
    return true;
}

void BoltBuilder::split(const Segment& segment) {
    const auto& [start, end, generation] = segment;
    // A share of the segment's length, so the shifts shrink along with the segments. The max keeps
    // the range in order when the setting is below the minimum.
    const float offset = dice_.between(
        RANDOM_OFFSET_MIN, std::max(RANDOM_OFFSET_MIN, settings_.randomMidOffsetRadius));
    const Vector3 middle =
        (start + end) * 0.5f + dice_.in_sphere() * (offset * glm::length(end - start));
    halves_.push_back({start, middle, generation});
    halves_.push_back({middle, end, generation});
    if (!forks(pass_, generation, settings_.maxForkGeneration)) return;

    const float polar = glm::radians(dice_.between(
        RANDOM_ROTATION_MIN, std::max(RANDOM_ROTATION_MIN, settings_.randomRotation)));
    const float azimuth = dice_.between(0.0f, 2 * std::numbers::pi_v<float>);
    const Vector3 axis{std::sin(polar) * std::cos(azimuth), std::cos(polar),
                       std::sin(polar) * std::sin(azimuth)};
    // The first half, tilted by the polar angle towards a random side, gives the fork its
    // direction and, before scaling, its length.
    const Vector3 fork = engine::rotation_between(kUp, axis) * (middle - start);
    halves_.push_back({middle, middle + fork * settings_.forkLengthScalar, generation + 1});
}

void BoltBuilder::place_quad(const Segment& segment) {
    const float half = half_widths_[std::size_t(segment.generation)];
    const Vector3 along = engine::direction_of(segment.end - segment.start);
    const Vector3 side = glm::cross(along, away_from(along));
    const Vector3 across = engine::direction_of(glm::cross(side, along)) * half;
    // Half a width longer than the segment, which covers the gap where the next one bends away.
    const Vector3 end = segment.end + along * half;
    const auto first = std::int32_t(positions_.size());
    for (const Vector3 corner :
         {segment.start - across, segment.start + across, end - across, end + across}) {
        positions_.push_back(corner);
        extent_.add(corner);
    }
    // An earlier, larger bolt has already left coordinates and triangles for this quad.
    if (coordinates_.size() >= positions_.size()) return;
    coordinates_.insert(coordinates_.end(), {{0, 0}, {0, 1}, {1, 0}, {1, 1}});
    for (const int corner : {1, 2, 3, 2, 1, 0}) triangles_.push_back(first + corner);
}

void BoltBuilder::dress_quad(const Segment& segment) {
    // Four colours are added for each quad, so their number is the index of this quad's first
    // corner. The quads must be dressed in the order they were placed.
    const Vector3* const corners = &positions_[colors_.size()];
    const Vector3 along = corners[2] - corners[0], across = corners[1] - corners[0];
    const float width = glm::length(across), aspect = width > 0 ? glm::length(along) / width : 0;
    const Vector3 direction = engine::direction_of(along);
    const Vector3 facing = engine::direction_of(glm::cross(direction, across));
    const Vector3 middle = (corners[0] + corners[3]) * 0.5f;
    // These channels carry shape, not looks: the colour holds the quad's centre, the tangent its
    // direction with the aspect as length, and the normal its facing with generation + 1 as
    // length. The 1 keeps the main bolt's normal from vanishing.
    colors_.insert(colors_.end(), 4, {middle.x, middle.y, middle.z, 1});
    tangents_.insert(tangents_.end(), 4, Vector4(direction * aspect, -1));
    normals_.insert(normals_.end(), 4, facing * float(segment.generation + 1));
}

engine::Mesh* BoltBuilder::make_mesh() const {
    const auto front_of = [](const auto& list, std::size_t count) {
        return std::span(list).first(count);
    };
    auto* const mesh = engine::make<engine::Mesh>();
    mesh->set_name("Lightning");
    mesh->set_positions(positions_);
    // Triangles and coordinates may be left over from a larger bolt, so only this bolt's share is
    // taken, six indices for each segment.
    mesh->set_triangles(0, front_of(triangles_, segments_.size() * 6));
    mesh->set_coordinates(0, front_of(coordinates_, positions_.size()));
    mesh->set_float_colors(colors_);
    mesh->set_tangents(tangents_);
    mesh->set_normals(normals_);
    mesh->set_bounds(extent_.bounds());
    return mesh;
}

}  // namespace client
