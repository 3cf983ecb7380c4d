// Any bytes as an agent and as ground, nine for a triangle; then a block on it, and paths across.

#include <cstdlib>

#include "engine/navigation/nav_tiles.h"
#include "engine/object/field_type.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    using namespace engine;
    if (size < 4) return 0;
    const AgentSize agent{data[0] / 128.0f, data[1] / 32.0f, data[2] / 64.0f, data[3] / 2.0f};
    const auto point = [&](std::size_t at) {
        return Vector3(data[at], data[at + 1], data[at + 2]) / 8.0f;
    };
    std::vector<TriangleTree::Triangle> ground;
    // Bytes left over at the end that don't fill a triangle are ignored.
    for (std::size_t at = 4; at + 9 <= size; at += 9) {
        ground.push_back({point(at), point(at + 3), point(at + 6)});
    }
    try {
        NavTiles tiles(ground, agent, false);
        // Both points come from the agent's four bytes, point(1) reading bytes 1 to 3, so the
        // block needs no further check of the size.
        const NavTiles::Block block{point(0), point(1) / 8.0f, {0.6f, 0.8f}};
        tiles.carve({&block, 1});
        // Without a triangle the loop doesn't run, so ground[0] exists wherever it is read.
        for (const auto& [a, b, c] : ground) {
            const NavPath path = tiles.path((a + b + c) / 3.0f, ground[0].a);
            // A path has corners exactly when its status isn't kNone.
            if (path.corners.empty() != (path.status == NavPath::kNone)) std::abort();
        }
        NavTriangles triangles;
        tiles.add_triangles(triangles);
    } catch (const ContentError&) {
    }
    return 0;
}
