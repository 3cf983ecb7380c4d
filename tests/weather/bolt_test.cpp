/*
 * Builds bolts between two fixed points and checks their number of segments, their course, their
 * mesh and their dependence on the seed. The builder is begun with a shape, two ends and a seed,
 * then stepped until step() returns true; only then are segments() and make_mesh() read. Each
 * begin() replaces the bolt before it, so a result that is needed later has to be copied.
 */
#include <unordered_set>

#include "engine/graphics/meshes/mesh.h"
#include "scene/weather/lightning/bolt_builder.h"
#include "tests/support/client_fixture.h"

namespace client {
namespace {

using namespace engine;
using Counts = BoltBuilder::Counts;

constexpr Vector3 kSky{0, 90, 0}, kGround{0.6f, 2, 0.8f};

BoltShape with(int iteration, int maxForkGeneration) {
    BoltShape settings;
    settings.iteration = iteration;
    settings.maxForkGeneration = maxForkGeneration;
    return settings;
}

class Bolts : public ClientTest {
public:
    BoltBuilder builder;

    // The seed is fixed unless a test gives one, so exact counts can be expected. The budget for a
    // step is only a portion: the loop goes on however many portions the bolt needs.
    void build(const BoltShape& settings, std::uint64_t seed = 1) {
        builder.begin(settings, kSky, kGround, seed);
        while (!builder.step(100'000)) continue;
    }
};

TEST_F(Bolts, HaveAsManySegmentsAsTheDryRunSays) {
    // Rows are iterations 8 to 10, columns are 0 to 3 generations of forks. One more iteration
    // halves every piece of the main line, so the first column doubles: 256, 512, 1024.
    const Counts known[3][4]{{{256, 255}, {384, 382}, {704, 695}, {1344, 1288}},
                             {{512, 511}, {768, 766}, {1408, 1399}, {2688, 2632}},
                             {{1024, 1023}, {1536, 1534}, {2816, 2807}, {5376, 5320}}};
    EXPECT_EQ(BoltBuilder::DryRun(12, 5).segments, 81664);
    for (int iteration = 0; iteration <= 10; ++iteration) {
        for (int forks = 0; forks <= BoltShape::kMostForkGenerations; ++forks) {
            const Counts counts = BoltBuilder::DryRun(iteration, forks);
            if (iteration >= 8 && iteration <= 10 && forks <= 3) {
                EXPECT_EQ(counts, known[iteration - 8][forks]);
            }
            // The dry run is still checked against the table for 9 and 10. Only the real build,
            // which makes every segment, stops at 8.
            if (iteration > 8) continue;  // these take long
            build(with(iteration, forks));
            EXPECT_EQ(builder.segments().size(), std::size_t(counts.segments));
        }
    }
}

TEST_F(Bolts, AreOneLineWithForksThatLeaveIt) {
    build(with(6, 1));
    Vector3 tip = kSky;
    int forks = 0;
    // The main line, generation 0, must come in order and without gaps: each piece starts exactly
    // where the last one ended, from the sky to the ground. A piece of a fork counts only if it
    // starts where a main piece starts, so a fork of many pieces is counted once, by its first.
    for (const auto& [start, end, generation] : builder.segments()) {
        if (generation == 0) {
            EXPECT_EQ(start, tip);
            tip = end;
        } else if (const auto same_start =
                       [&](const BoltBuilder::Segment& other) {
                           return other.generation == 0 && other.start == start;
                       };
                   std::ranges::any_of(builder.segments(), same_start)) {
            ++forks;
        }
    }
    EXPECT_EQ(tip, kGround);
    EXPECT_EQ(forks, 1);
}

TEST_F(Bolts, GiveEachVertexWhatTheShaderNeeds) {
    BoltShape settings = with(5, 2);
    settings.segmentWidth = 0.8f;
    build(settings);
    const Mesh& mesh = *builder.make_mesh();
    ASSERT_EQ(mesh.sub_meshes().size(), 1u);
    // Each segment owns four vertices and six indices, in the order of segments(), so segment 2
    // has vertices 8 to 11 and indices 12 to 17.
    for (std::size_t i = 0; i < builder.segments().size(); ++i) {
        const auto& [start, end, generation] = builder.segments()[i];
        // Half of the width 0.8 is 0.4, and each generation halves it: 0.4, 0.2, 0.1.
        const float half = 0.4f * std::pow(0.5f, float(generation));
        const Vector3 along = glm::normalize(end - start);
        const Vector3* const corners = &mesh.positions()[4 * i];
        const Vector3 across = corners[1] - corners[0];
        const auto near = [](Vector3 a, Vector3 b) { return glm::distance(a, b) < 1e-4f; };
        EXPECT_TRUE(near((corners[0] + corners[1]) * 0.5f, start));
        // The far edge lies half a width beyond the end, while the near edge lies on the start
        // itself.
        EXPECT_TRUE(near((corners[2] + corners[3]) * 0.5f, end + along * half));
        EXPECT_NEAR(glm::length(across), 2 * half, 1e-4f);
        EXPECT_NEAR(glm::dot(across, along), 0, 1e-4f);

        const Vector3 middle = (corners[0] + corners[3]) * 0.5f;
        // Length by width of the lengthened quad: a main segment of length 2 gives (2 + 0.4) / 0.8
        // = 3. The tangent carries this as its length, the normal carries the generation plus one,
        // and the colour carries the middle of the quad as a position.
        const float aspect = (glm::length(end - start) + half) / (2 * half);
        for (std::size_t v = 4 * i; v < 4 * i + 4; ++v) {
            const Color c = mesh.float_colors()[v];
            EXPECT_TRUE(near({c.r, c.g, c.b}, middle) && c.a == 1);
            EXPECT_TRUE(near(Vector3(mesh.tangents()[v]) / aspect, along));
            EXPECT_EQ(mesh.tangents()[v].w, -1);
            EXPECT_TRUE(near(mesh.normals()[v],
                             glm::normalize(glm::cross(along, across)) * float(generation + 1)));
        }
        const auto first = std::uint32_t(4 * i);
        const std::vector<std::uint32_t> corners_used(
            mesh.sub_meshes()[0].indices.begin() + long(6 * i),
            mesh.sub_meshes()[0].indices.begin() + long(6 * i + 6));
        // Two triangles that share the edge between corners 1 and 2; corners 0 and 3 lie opposite
        // each other.
        EXPECT_THAT(corners_used, testing::ElementsAre(first + 1, first + 2, first + 3, first + 2,
                                                       first + 1, first));
    }
    EXPECT_THAT(mesh.coordinates(0).numbers.size(), 8 * builder.segments().size());
}

TEST_F(Bolts, GoOnWhereTheyStoppedAndDependOnlyOnTheSeed) {
    builder.begin(with(10, 3), kSky, kGround, 7);
    // Starts at 1 because the loop counts only calls that return false, and the call that ends the
    // bolt is a step too.
    int steps = 1;
    while (!builder.step(767)) ++steps;
    EXPECT_EQ(steps, 21);
    const std::vector<BoltBuilder::Segment> in_steps = builder.segments();
    // A set drops duplicates, so equal sizes mean that no segment was made twice where one step
    // stopped and the next went on.
    const std::unordered_set<BoltBuilder::Segment, BoltBuilder::Segment::Hash> different(
        in_steps.begin(), in_steps.end());
    EXPECT_EQ(different.size(), in_steps.size());
    build(with(10, 3), 7);
    EXPECT_EQ(builder.segments(), in_steps);
    build(with(10, 3), 8);
    EXPECT_NE(builder.segments(), in_steps);
}

}  // namespace
}  // namespace client
