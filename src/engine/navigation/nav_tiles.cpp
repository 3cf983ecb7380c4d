/*
 * Cuts the ground into square layers of cells, makes one Detour tile of polygons from each, and
 * answers searches on them. The constructor checks the triangles, has them turned into cells and
 * builds each tile; carve later rebuilds just those tiles that a changed block touches. The cells
 * are kept unaltered for this, so that a block can be taken out again. Questions start with find,
 * which picks a polygon near a point, and on_ground corrects the heights that the flat polygons
 * give.
 */
#include "engine/navigation/nav_tiles.h"

#include <recastnavigation/DetourNavMeshBuilder.h>
#include <recastnavigation/DetourNavMeshQuery.h>
#include <recastnavigation/DetourTileCacheBuilder.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <span>

#include "engine/object/field_type.h"

namespace engine {
namespace {

using Layer = WalkableCells::Layer;
constexpr int kSide = WalkableCells::kTileSide;

constexpr float kFarthest = 1e5f;  // from the world's origin
// Detour's 32-bit references also hold a salt, for which it demands at least 10 bits, and 22
// leaves just those.
constexpr int kNumberBits = 22;    // of a polygon: shared by its tile and its place there
// At 14 bits for tiles, 8 are left for the polygons, so 256 in each tile.
constexpr int kMostTileBits = 14;
constexpr int kMostNodes = 32768;      // that one search visits
constexpr int kLongestPath = 4096;     // in polygons
constexpr float kOutlineError = 1.3f;  // in cells

// A default filter lets through polygons that have some flag set, which is why make_tile gives
// each the flag 1.
const dtQueryFilter kAnywhere;

// False as well for a point that holds no number, since the comparison then fails.
bool is_near(Vector3 point) { return glm::all(glm::lessThan(glm::abs(point), Vector3(kFarthest))); }
Vector2 from_above(Vector3 point) { return {point.x, point.z}; }

// Runs while ground_ is initialised, so bad triangles are refused before cells are made from them.
std::vector<TriangleTree::Triangle> checked(std::vector<TriangleTree::Triangle> ground) {
    if (ground.empty()) throw ContentError("it has no readable triangles");
    for (const auto& [a, b, c] : ground) {
        if (!is_near(a) || !is_near(b) || !is_near(c)) throw ContentError("it reaches too far");
    }
    return ground;
}

// What the library makes of a layer on the way to its polygons.
struct Outlines {
    ~Outlines() {
        dtFreeTileCacheContourSet(&memory, contours);
        dtFreeTileCachePolyMesh(&memory, polygons);
    }
    dtTileCacheAlloc memory;
    dtTileCacheContourSet* const contours = dtAllocTileCacheContourSet(&memory);
    dtTileCachePolyMesh* const polygons = dtAllocTileCachePolyMesh(&memory);
};

// The library removes needless points at a tile's border. Where an outline passes one twice, it
// would use indices that nobody wrote, so that one stays.
void keep_points_passed_twice(const dtTileCacheContourSet& contours) {
    constexpr std::uint8_t kIsNeedless = 0x80;
    using Point = std::array<std::uint8_t, 4>;  // x, y, z, flags
    for (const auto& contour : std::span(contours.conts, std::size_t(contours.nconts))) {
        const std::span points(reinterpret_cast<Point*>(contour.verts),
                               std::size_t(contour.nverts));
        for (Point& point : points) {
            const auto is_here = [&](const Point& other) {
                return other[0] == point[0] && other[2] == point[2];
            };
            // The count includes the point itself, so more than 1 means that the outline comes by
            // again. Heights are left out of the comparison.
            if ((point[3] & kIsNeedless) && std::ranges::count_if(points, is_here) > 1) {
                point[3] &= std::uint8_t(~kIsNeedless);
            }
        }
    }
}

}  // namespace

NavTiles::NavTiles(std::vector<TriangleTree::Triangle> ground, AgentSize agent,
                   const std::atomic<bool>& cancelled)
    : ground_(checked(std::move(ground))),
      cells_(WalkableCells::of(ground_, agent, cancelled)),
      mesh_(std::make_unique<dtNavMesh>()),
      query_(std::make_unique<dtNavMeshQuery>()) {
    // Five layers need 3 bits: room for 8 tiles, with 2 to the power of 19 polygons in each. The
    // width of the count itself leaves at least one place spare.
    const int tile_bits = int(std::bit_width(cells_.layers.size()));
    most_polygons_ = 1 << (kNumberBits - tile_bits);
    const float tile = cells_.cell * kSide;
    const dtNavMeshParams layout{
        {cells_.low.x, cells_.low.y, cells_.low.z}, tile, tile, 1 << tile_bits, most_polygons_};
    bool made = tile_bits <= kMostTileBits && dtStatusSucceed(mesh_->init(&layout)) &&
                dtStatusSucceed(query_->init(mesh_.get(), kMostNodes));
    // Once cancelled, the remaining tiles are skipped without an error, and after a failure no
    // more are tried.
    for (const Layer& layer : cells_.layers) made = made && (cancelled || make_tile(layer));
    if (!made) throw ContentError("the ground is too intricate");
}

NavTiles::~NavTiles() = default;

// ---- Tiles ----

bool NavTiles::make_tile(const Layer& layer) {
    // The old tile goes first, so a layer that turns out wholly blocked is left without one. On
    // the first build there is nothing to remove, and the failed call does no harm.
    mesh_->removeTile(mesh_->getTileRefAt(layer.x, layer.z, layer.floor), nullptr, nullptr);
    Layer own = layer;  // the library writes into it
    for (const Block& block : blocks_) {
        if (touches(block, layer)) block_cells(layer, block, own.areas);
    }
    dtTileCacheLayerHeader header{};
    header.width = header.height = kSide;
    std::vector<std::uint8_t> regions(own.areas.size());
    dtTileCacheLayer cells{&header,       0, own.heights.data(), own.areas.data(), own.links.data(),
                           regions.data()};
    // On a slope of 45 degrees neighbouring cells differ in height by a whole cell width, so a low
    // step alone could split it into pieces. With a step of 0.4 and cells 0.25 wide the climb is
    // 0.5, and cells 0.2 high make that 3 steps.
    const float climb = std::max(cells_.agent.step, 2 * cells_.cell);
    const int step = int(std::ceil(climb / cells_.cell_height));
    Outlines made;
    if (dtStatusFailed(dtBuildTileCacheRegions(&made.memory, cells, step))) return false;
    // No region means no walkable cell, which is a valid result and not a failure.
    if (cells.regCount == 0) return true;
    if (dtStatusFailed(
            dtBuildTileCacheContours(&made.memory, cells, step, kOutlineError, *made.contours))) {
        return false;
    }
    keep_points_passed_twice(*made.contours);
    if (dtStatusFailed(dtBuildTileCachePolyMesh(&made.memory, *made.contours, *made.polygons))) {
        return false;
    }
    const dtTileCachePolyMesh& polygons = *made.polygons;
    if (polygons.npolys == 0) return true;
    // A higher number wouldn't fit into the bits that the constructor left for polygons.
    if (polygons.npolys > most_polygons_) return false;
    std::fill_n(polygons.flags, polygons.npolys, 1);

    dtNavMeshCreateParams tile{};
    tile.verts = polygons.verts;
    tile.vertCount = polygons.nverts;
    tile.polys = polygons.polys;
    tile.polyAreas = polygons.areas;
    tile.polyFlags = polygons.flags;
    tile.polyCount = polygons.npolys;
    tile.nvp = DT_VERTS_PER_POLYGON;
    tile.walkableHeight = cells_.agent.height;
    tile.walkableRadius = cells_.agent.radius;
    // The edges of two tiles are straight, however the ground bends below them.
    tile.walkableClimb = std::max(climb, cells_.agent.height / 2);
    tile.tileX = layer.x;
    tile.tileY = layer.z;
    tile.tileLayer = layer.floor;
    tile.cs = cells_.cell;
    tile.ch = cells_.cell_height;
    // The layer's index, by which on_ground finds its cells again. So the argument must be an
    // element of cells_.layers itself, not a copy.
    tile.userId = unsigned(&layer - cells_.layers.data());
    std::copy_n(&layer.low.x, 3, tile.bmin);
    std::copy_n(&layer.high.x, 3, tile.bmax);
    unsigned char* data = nullptr;
    int size = 0;
    if (!dtCreateNavMeshData(&tile, &data, &size)) return false;
    // With this flag the mesh owns the data once it is added and frees it with the tile. If adding
    // fails, it is still ours to free.
    if (dtStatusSucceed(mesh_->addTile(data, size, DT_TILE_FREE_DATA, 0, nullptr))) return true;
    dtFree(data);
    return false;
}

bool NavTiles::touches(const Block& block, const Layer& layer) const {
    const float reach = glm::length(from_above(block.extents) + cells_.agent.radius + cells_.cell);
    const Vector2 middle = from_above(block.center);
    const Vector2 nearest = glm::clamp(middle, from_above(layer.low), from_above(layer.high));
    return glm::distance(middle, nearest) <= reach;
}

// Those where an agent would reach into it.
void NavTiles::block_cells(const Layer& layer, const Block& block,
                           std::span<std::uint8_t> areas) const {
    // A cell is judged by its middle, so half its width is added to the agent's radius.
    const Vector2 reach = from_above(block.extents) + cells_.agent.radius + cells_.cell / 2;
    const Vector2 forward(-block.right.y, block.right.x);
    // A floor is blocked if an agent standing on it would hit the box with its head. For a box
    // from 0 to 2 and an agent 2 high, a floor at -1.9 is blocked and one at -2 is free.
    const float bottom = block.center.y - block.extents.y - cells_.agent.height;
    const float top = block.center.y + block.extents.y + cells_.cell_height;
    for (std::size_t i = 0; i < areas.size(); ++i) {
        // Cells lie row by row, x running fastest, and on_ground relies on the same order.
        const Vector2 cell = Vector2(i % kSide, i / kSide) + 0.5f;
        const Vector2 away = from_above(layer.low - block.center) + cell * cells_.cell;
        const float floor = layer.low.y + float(layer.heights[i]) * cells_.cell_height;
        if (std::abs(glm::dot(away, block.right)) <= reach.x &&
            std::abs(glm::dot(away, forward)) <= reach.y && floor > bottom && floor <= top) {
            areas[i] = DT_TILECACHE_NULL_AREA;
        }
    }
}

void NavTiles::carve(std::span<const Block> blocks) {
    // This runs before each question, so the usual case of nothing moved must cost little.
    if (std::ranges::equal(blocks, blocks_)) return;
    std::vector<Block> changed;
    const auto add_those_not_in = [&](std::span<const Block> some, std::span<const Block> others) {
        for (const Block& block : some) {
            if (std::ranges::find(others, block) == others.end()) changed.push_back(block);
        }
    };
    add_those_not_in(blocks, blocks_);
    // A moved block is in the list twice, as it was and as it is, so that the tiles it left are
    // rebuilt too. If one of two equal blocks goes, nothing is rebuilt, as the other still covers
    // the same cells.
    add_those_not_in(blocks_, blocks);
    // Must come after the comparisons, which need the old blocks, and before the loop, since
    // make_tile carves what blocks_ holds.
    blocks_.assign(blocks.begin(), blocks.end());
    for (const Layer& layer : cells_.layers) {
        const auto is_here = [&](const Block& block) { return touches(block, layer); };
        if (std::ranges::any_of(changed, is_here)) make_tile(layer);
    }
}

// ---- Questions ----

// A polygon is flat where the ground may not be. Its cells tell the floor, and the triangles the
// very height.
Vector3 NavTiles::on_ground(unsigned polygon, Vector3 point) const {
    const dtMeshTile* tile = nullptr;
    const dtPoly* unused = nullptr;
    if (dtStatusFailed(mesh_->getTileAndPolyByRef(polygon, &tile, &unused))) return point;
    const Layer& layer = cells_.layers[tile->header->userId];
    // The clamp keeps a point on the far border, or just past it, inside the layer's cells.
    const glm::ivec2 cell(
        glm::clamp(from_above(point - layer.low) / cells_.cell, 0.0f, float(kSide - 1)));
    const std::uint8_t height = layer.heights[std::size_t(cell.x + cell.y * kSide)];
    // Where the cell has no floor, the polygon's height stays as the first guess.
    if (height != WalkableCells::kNoHeight) point.y = layer.low.y + height * cells_.cell_height;
    const float above = cells_.cell + cells_.cell_height;
    // The ray starts a little above the cell's floor, as the triangles may lie higher than that.
    // With above at 0.5 and a hit after 0.6, the ground is 0.1 lower and the point sinks by that
    // much. A hit too far down belongs to some other floor and is ignored.
    const float down = ground_.distance({point + kUp * above, -kUp}, false);
    if (down <= 3 * above + cells_.agent.step) point.y += above - down;
    return point;
}

std::optional<NavTiles::Spot> NavTiles::find(Vector3 point, float reach) const {
    // Refuses a reach that is negative or no number.
    if (!is_near(point) || !(reach >= 0)) return std::nullopt;
    const Vector3 middle = glm::clamp(point, cells_.low, cells_.high);
    // All of the ground lies inside this box, so if even the box is out of reach, no search is
    // needed.
    if (glm::distance(middle, point) > reach) return std::nullopt;
    // A flat polygon can lie well above or below the ground it stands for, hence the extra height;
    // the last line then measures the corrected point against the true reach.
    const Vector3 wanted(reach, reach + cells_.cell * kSide / 2, reach);
    // Detour goes through each tile position inside the search box. From a middle within the
    // ground, its full size already covers everything, however large the reach.
    const Vector3 extents = glm::min(wanted, cells_.high - cells_.low);
    Spot spot{};
    query_->findNearestPoly(&middle.x, &extents.x, &kAnywhere, &spot.polygon, &spot.point.x);
    if (!spot.polygon) return std::nullopt;
    spot.point = on_ground(spot.polygon, spot.point);
    return glm::distance(spot.point, point) <= reach ? std::optional(spot) : std::nullopt;
}

std::optional<Vector3> NavTiles::nearest(Vector3 point, float reach) const {
    const auto spot = find(point, reach);
    return spot ? std::optional(spot->point) : std::nullopt;
}

NavPath NavTiles::path(Vector3 from, Vector3 to) const {
    // The mesh ends about a radius before a wall, so a goal right at the wall still counts as
    // reached. A radius of 0.5 and cells of 0.25 give 1.25.
    const float close = cells_.agent.radius + 3 * cells_.cell;  // as near as one gets to an edge
    const float reach = close + cells_.agent.height;
    const auto start = find(from, reach);
    if (!start) return {};
    auto goal = find(to, reach);
    const bool on_mesh = goal && glm::length(from_above(goal->point - to)) <= close;
    // Far enough for any goal that find accepts: two points within kFarthest on each axis are at
    // most about 346000 apart, and this is 400000.
    if (!goal) goal = find(to, 4 * kFarthest);
    if (!goal) return {};

    std::vector<dtPolyRef> polygons(kLongestPath);
    int count = 0;
    query_->findPath(start->polygon, goal->polygon, &start->point.x, &goal->point.x, &kAnywhere,
                     polygons.data(), &count, kLongestPath);
    if (count == 0) return {};
    // If the goal can't be reached, Detour's path leads to the polygon it found nearest to it, and
    // the end is moved onto that one.
    const dtPolyRef last = polygons[std::size_t(count - 1)];
    Vector3 end = goal->point;
    if (last != goal->polygon) query_->closestPointOnPoly(last, &goal->point.x, &end.x, nullptr);

    // Two more than the polygons, for the start and the end.
    NavPath path{on_mesh && last == goal->polygon ? NavPath::kComplete : NavPath::kPartial,
                 std::vector<Vector3>(std::size_t(count) + 2)};
    std::vector<dtPolyRef> entered(path.corners.size());
    int corners = 0;
    query_->findStraightPath(&start->point.x, &end.x, polygons.data(), count, &path.corners[0].x,
                             nullptr, entered.data(), &corners, count + 2);
    if (corners == 0) return {};
    path.corners.resize(std::size_t(corners));
    for (std::size_t i = 0; i < path.corners.size(); ++i) {
        // Detour names no polygon for the end point but gives 0, so the last one of the path
        // stands in.
        path.corners[i] = on_ground(entered[i] ? entered[i] : last, path.corners[i]);
    }
    return path;
}

void NavTiles::add_triangles(NavTriangles& to) const {
    const dtNavMesh& mesh = *mesh_;
    for (int number = 0; number < mesh.getMaxTiles(); ++number) {
        const dtMeshTile& tile = *mesh.getTile(number);
        // Places in the mesh without a tile have no header.
        if (!tile.header) continue;
        // Each tile counts its vertices from 0, and earlier tiles or surfaces may have added
        // theirs already.
        const int first = int(to.vertices.size());
        for (int i = 0; i < tile.header->vertCount; ++i) {
            const float* const at = tile.verts + 3 * i;
            to.vertices.emplace_back(at[0], at[1], at[2]);
        }
        for (const dtPoly& polygon : std::span(tile.polys, std::size_t(tile.header->polyCount))) {
            // Splits the polygon into a fan around its first corner: five corners give 0 1 2, 0 2
            // 3 and 0 3 4.
            for (int i = 2; i < polygon.vertCount; ++i) {
                for (const int corner : {0, i - 1, i}) {
                    to.indices.push_back(first + polygon.verts[corner]);
                }
            }
        }
    }
}

}  // namespace engine
