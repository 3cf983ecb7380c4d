/*
 * Cuts ground into square tiles and has Recast turn each into layers of cells where an agent fits.
 * `WalkableCells::of` checks the agent, derives one cell size for the whole ground, then runs
 * `add_tile` row by row; each run rasterizes the triangles near its tile, filters, erodes and
 * splits them, and appends the layers to the shared result. Cell sizes and bounds must be set
 * before the first tile, as every count of cells comes from them.
 */
#include "engine/navigation/walkable_cells.h"

#include <recastnavigation/Recast.h>

#include <algorithm>
#include <cmath>
#include <memory>

#include "engine/object/field_type.h"

namespace engine {
namespace {

constexpr int kMostTilesAcross = 96;
constexpr float kMostHeights = 8000;  // that the library can tell apart
constexpr float kFinestCell = 0.1f;

template <typename T>
using Owned = std::unique_ptr<T, void (*)(T*)>;

bool within(float value, float least, float most) { return value >= least && value <= most; }

// The library has room for one run of cells for each column, and doesn't check that.
bool has_too_many_runs(const rcCompactHeightfield& field) {
    for (int z = 0; z < field.height; ++z) {
        int runs = 0;
        for (int x = 0; x < field.width; ++x) {
            const rcCompactCell& cell = field.cells[x + z * field.width];
            for (unsigned i = cell.index; i < unsigned(cell.index + cell.count); ++i) {
                if (field.areas[i] == RC_NULL_AREA) continue;
                // Direction 0 is the neighbour at x - 1, which column 0 never has. The link counts
                // within that column, so its `index` is added; a neighbour without an area ends
                // the run too.
                const int link = rcGetCon(field.spans[i], 0);
                const bool goes_on =
                    link != RC_NOT_CONNECTED &&
                    field.areas[field.cells[x - 1 + z * field.width].index + unsigned(link)];
                runs += !goes_on;
            }
        }
        if (runs > field.width) return true;
    }
    return false;
}

void add_tile(WalkableCells& all, const TriangleTree& ground, int x, int z) {
    const int radius = int(std::ceil(all.agent.radius / all.cell));
    const int height = std::max(3, int(std::ceil(all.agent.height / all.cell_height)));
    // A slope at the limit climbs `rise` per cell, and `step` must cover that or slopes would fall
    // apart into ledges. At 45 degrees with cells of 0.25, twice the rise is 0.5, which outweighs
    // a step of 0.4. The cap keeps the tangent from growing without bound.
    const float rise = all.cell * std::tan(glm::radians(std::min(all.agent.slope, 60.0f)));
    const int step = int(std::ceil(std::max(all.agent.step, 2 * rise) / all.cell_height));
    // Erosion and the ledge filter need to see past the tile's edge. A radius of 2 cells gives a
    // border of 5, so 42 cells across.
    const int border = radius + 3, side = WalkableCells::kTileSide + 2 * border;
    const Vector3 low = all.low + all.cell * Vector3(x * WalkableCells::kTileSide - border, 0,
                                                     z * WalkableCells::kTileSide - border);
    const Vector3 high(low.x + all.cell * float(side), all.high.y, low.z + all.cell * float(side));

    std::vector<TriangleTree::Triangle> triangles;
    std::vector<std::uint8_t> areas;
    const float flat = std::cos(glm::radians(all.agent.slope));
    ground.each_within({(low + high) / 2.0f, (high - low) / 2.0f}, [&](const auto& t) {
        const Vector3 normal = glm::cross(t.b - t.a, t.c - t.a);
        triangles.push_back(t);
        // Multiplying by the length avoids a division by zero: a triangle without area compares 0
        // with 0 and isn't walkable. Steep ones stay in the list, as they still block.
        areas.push_back(normal.y > flat * glm::length(normal) ? RC_WALKABLE_AREA : RC_NULL_AREA);
    });
    if (triangles.empty()) return;

    rcContext quiet(false);
    const Owned<rcHeightfield> solid(rcAllocHeightfield(), rcFreeHeightField);
    const Owned<rcCompactHeightfield> open(rcAllocCompactHeightfield(), rcFreeCompactHeightfield);
    const Owned<rcHeightfieldLayerSet> floors(rcAllocHeightfieldLayerSet(),
                                              rcFreeHeightfieldLayerSet);
    const auto must = [](bool done) {
        if (!done) throw ContentError("the ground is too intricate");
    };
    must(rcCreateHeightfield(&quiet, *solid, side, side, &low.x, &high.x, all.cell,
                             all.cell_height));
    // Reads the triangles as one run of floats, nine each, so `Triangle` must hold its three
    // corners and nothing else.
    must(rcRasterizeTriangles(&quiet, &triangles[0].a.x, areas.data(), int(areas.size()), *solid,
                              step));
    // Goes before the ledge filter, because it makes low obstacles walkable again and would undo
    // what that one takes away.
    rcFilterLowHangingWalkableObstacles(&quiet, step, *solid);
    rcFilterLedgeSpans(&quiet, height, step, *solid);
    rcFilterWalkableLowHeightSpans(&quiet, height, *solid);
    if (rcGetHeightFieldSpanCount(&quiet, *solid) == 0) return;
    must(rcBuildCompactHeightfield(&quiet, height, step, *solid, *open));
    must(rcErodeWalkableArea(&quiet, radius, *open));
    // Erosion changes the areas and with them the runs, so the count belongs between it and the
    // layers.
    must(!has_too_many_runs(*open));
    must(rcBuildHeightfieldLayers(&quiet, *open, border, height, *floors));

    for (int floor = 0; floor < floors->nlayers; ++floor) {
        const rcHeightfieldLayer& in = floors->layers[floor];
        const int count = in.width * in.height;
        all.layers.push_back({x,
                              z,
                              floor,
                              {in.bmin[0], in.bmin[1], in.bmin[2]},
                              {in.bmax[0], in.bmax[1], in.bmax[2]},
                              {in.heights, in.heights + count},
                              {in.areas, in.areas + count},
                              {in.cons, in.cons + count}});
    }
}

}  // namespace

WalkableCells WalkableCells::of(const TriangleTree& ground, AgentSize agent,
                                const std::atomic<bool>& cancelled) {
    if (!within(agent.radius, 0, 100) || !within(agent.height, 0, 100) ||
        !within(agent.step, 0, 100) || !within(agent.slope, 0, 90)) {
        throw ContentError("no agent has these measures");
    }
    const Bounds box = ground.bounds();
    const Vector3 size = box.extents * 2.0f;
    WalkableCells all;
    // With a radius of 0.5, ground up to 768 wide gets cells of 0.25; at 6144, the limit of 96 *
    // 32 cells makes them 2.
    all.cell = std::max(
        {agent.radius / 2, kFinestCell, std::max(size.x, size.z) / (kMostTilesAcross * kTileSide)});
    all.cell_height = std::max(all.cell / 2, size.y / kMostHeights);
    all.agent = agent;
    // One cell height of room below and above, so that level ground doesn't get a box without
    // height.
    all.low = box.center - box.extents - Vector3(0, all.cell_height, 0);
    all.high = box.center + box.extents + Vector3(0, all.cell_height, 0);

    const float tile = all.cell * kTileSide;
    for (int z = 0; float(z) * tile < size.z; ++z) {
        for (int x = 0; float(x) * tile < size.x && !cancelled; ++x) add_tile(all, ground, x, z);
    }
    if (all.layers.empty() && !cancelled) throw ContentError("there is no room to walk");
    return all;
}

}  // namespace engine
