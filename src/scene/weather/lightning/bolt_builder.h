// `BoltBuilder`: makes lightning bolts, a share of one in every frame.
//
//     builder.begin(settings, start, end, seed);
//     while (!builder.step(767)) co_await engine::next_frame();
//     engine::Mesh* bolt = builder.make_mesh();
//
// A bolt begins as one segment. In each of its passes every segment is split at a point beside its
// middle, from which a fork may leave. Then each has a thin quad, which reaches half its width
// beyond the segment's end so that they overlap at the joints. The same seed gives the same bolt.
//
// For the shader, all four vertices of a quad carry:
//
//     colour     the quad's middle
//     tangent    its direction, as long as the quad is for its width; w is -1
//     normal     what it faces, once as long for each generation of forks: 1, 2, ...
//     uv         x along the bolt, y across
//
// The storage is kept for the next bolt. No engine objects are touched before `make_mesh`.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "engine/box.h"
#include "engine/dice.h"

namespace engine {
class Mesh;
}

namespace client {

struct BoltShape {
    static constexpr int kMostIterations = 12;
    static constexpr int kMostForkGenerations = 5;

    int iteration = 8;                   // the number of passes
    int maxForkGeneration = 3;           // forks of forks
    float forkLengthScalar = 1.5f;       // against the half segment before it
    float widthAttenuation = 0.5f;       // from each generation to the next
    float segmentWidth = 0.2f;           // of the main channel
    float randomMidOffsetRadius = 0.2f;  // how far middles are moved at most, of a segment's length
    float randomRotation = 40;           // how far forks turn away at most, in degrees
};

class BoltBuilder {
public:
    struct Segment {
        engine::Vector3 start, end;
        int generation;  // 0 in the main channel, one more in each fork

        // As keys they are their ends alone.
        bool operator==(const Segment& other) const {
            return start == other.start && end == other.end;
        }
        struct Hash {
            std::size_t operator()(const Segment& segment) const;
        };
    };

    // How much work a bolt will be.
    struct Counts {
        int segments = 1;
        int splits = 0;
        bool operator==(const Counts&) const = default;
    };
    static Counts DryRun(int iteration, int maxForkGeneration);

    void begin(const BoltShape& settings, engine::Vector3 start, engine::Vector3 end,
               std::uint64_t seed);

    // Goes on with the bolt, up to so many segments in each of three stages: splitting, placing
    // the quads, and what the shader needs. True once it is whole.
    bool step(int most);

    const std::vector<Segment>& segments() const { return segments_; }
    engine::Mesh* make_mesh() const;  // the caller's

private:
    void split(const Segment& segment);
    void place_quad(const Segment& segment);
    void dress_quad(const Segment& segment);

    BoltShape settings_;
    engine::Dice dice_;
    std::array<float, BoltShape::kMostForkGenerations + 1> half_widths_{};

    int pass_ = 0;          // past those that split come the two for the quads
    std::size_t next_ = 0;  // the segment whose turn it is
    std::vector<Segment> segments_, halves_;

    std::vector<engine::Vector3> positions_, normals_;
    std::vector<engine::Vector4> tangents_;
    std::vector<engine::Color> colors_;
    engine::Extent extent_;
    // The same for all quads: these only ever grow.
    std::vector<engine::Vector2> coordinates_;
    std::vector<std::int32_t> triangles_;
};

}  // namespace client
