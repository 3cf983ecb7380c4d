// `NavTiles`: the polygons that paths are searched on, made of some ground's walkable cells, tile
// by tile; so an obstacle costs only the tiles that it touches. Made on any thread, then used on
// one. `nav_mesh.h` is what the game asks.
#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/navigation/nav_mesh.h"
#include "engine/navigation/walkable_cells.h"

class dtNavMesh;
class dtNavMeshQuery;

namespace engine {

class NavTiles {
public:
    // An upright box.
    struct Block {
        Vector3 center, extents;
        Vector2 right;  // its own x on the ground, of length 1
        bool operator==(const Block&) const = default;
    };

    // Throws `ContentError` for ground that can't be walked.
    NavTiles(std::vector<TriangleTree::Triangle> ground, AgentSize agent,
             const std::atomic<bool>& cancelled);
    ~NavTiles();

    // These in place of those before.
    void carve(std::span<const Block> blocks);

    std::optional<Vector3> nearest(Vector3 point, float reach) const;
    NavPath path(Vector3 from, Vector3 to) const;
    void add_triangles(NavTriangles& to) const;

private:
    struct Spot {
        unsigned polygon;
        Vector3 point;
    };

    bool make_tile(const WalkableCells::Layer& layer);
    void block_cells(const WalkableCells::Layer& layer, const Block& block,
                     std::span<std::uint8_t> areas) const;
    bool touches(const Block& block, const WalkableCells::Layer& layer) const;
    std::optional<Spot> find(Vector3 point, float reach) const;
    Vector3 on_ground(unsigned polygon, Vector3 point) const;

    TriangleTree ground_;
    WalkableCells cells_;
    std::vector<Block> blocks_;
    int most_polygons_ = 0;  // of a tile
    std::unique_ptr<dtNavMesh> mesh_;
    std::unique_ptr<dtNavMeshQuery> query_;
};

}  // namespace engine
