// `WalkableCells`: where on some ground an agent can stand, as tiles of small square cells. A tile
// has a layer for each floor. Plain data: any thread may make it.
#pragma once

#include <atomic>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/physics/triangle_tree.h"

namespace engine {

struct AgentSize {
    float radius = 0.5f, height = 2;
    float step = 0.4f;  // the highest that it climbs
    float slope = 45;   // the steepest, in degrees
};

struct WalkableCells {
    static constexpr int kTileSide = 32;  // cells
    static constexpr std::uint8_t kNoHeight = 0xff;

    struct Layer {
        int x, z, floor;
        Vector3 low, high;
        std::vector<std::uint8_t> heights, areas, links;  // of each cell; heights above `low`
    };

    AgentSize agent;
    Vector3 low{0}, high{0};
    float cell = 0, cell_height = 0;
    std::vector<Layer> layers;

    // Larger ground gets larger cells. Throws `ContentError` for what can't be ground or an agent;
    // gives what it has when it is `cancelled`.
    static WalkableCells of(const TriangleTree& ground, AgentSize agent,
                            const std::atomic<bool>& cancelled);
};

}  // namespace engine
