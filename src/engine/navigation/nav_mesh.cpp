/*
 * Answers questions about walkable ground by asking the NavTiles of each finished surface and
 * merging the replies. Each question goes through surfaces(), which first gathers the obstacles
 * and carves them into the tiles, so no answer rests on an old position. The same pass compares
 * the world with that of the question before and raises the counter by which agents notice that
 * their path may be out of date.
 */
#include "engine/navigation/nav_mesh.h"

#include <algorithm>

#include "engine/navigation/nav_obstacle.h"
#include "engine/navigation/nav_surface.h"
#include "engine/navigation/nav_tiles.h"
#include "engine/object/describe.h"
#include "engine/scene/transform.h"

namespace engine {
namespace {

std::optional<NavTiles::Block> block_of(const NavObstacle& obstacle) {
    const Transform& place = obstacle.transform();
    const Vector3 right = place.right();
    const NavTiles::Block block{place.point_to_world(obstacle.center),
                                glm::abs(obstacle.size * place.world_scale()) / 2.0f,
                                glm::normalize(Vector2(right.x, right.z))};
    // A block that holds no number differs even from itself, so it would count as a change at each
    // question. One case is an object whose right axis points straight up: seen from above it has
    // no length to normalize.
    return block == block ? std::optional(block) : std::nullopt;  // else it holds what is no number
}

// What a question is answered with.
struct Seen {
    std::vector<NavTiles::Block> blocks;
    std::vector<NavTiles*> surfaces;
    std::vector<unsigned> builds;  // the surfaces by number: an address may come again
};

// Compared only for being different, so it may wrap around.
unsigned change_count = 0;

// The surfaces that are ready, carved as the obstacles stand now.
const std::vector<NavTiles*>& surfaces() {
    static Seen now, before;  // kept for their memory
    // What was current becomes the state to compare with, and the older lists are refilled in
    // their own memory. The reference returned below therefore shows new contents after the next
    // call.
    std::swap(now, before);
    now.blocks.clear();
    now.surfaces.clear();
    now.builds.clear();
    for (const NavObstacle* obstacle : NavObstacle::all()) {
        if (const auto block = block_of(*obstacle)) now.blocks.push_back(*block);
    }
    for (const NavSurface* surface : NavSurface::all()) {
        if (!surface->tiles()) continue;
        surface->tiles()->carve(now.blocks);
        now.surfaces.push_back(surface->tiles());
        now.builds.push_back(surface->id());
    }
    // Blocks are compared in order, so a mere reordering of the obstacles counts as a change too.
    if (now.blocks != before.blocks || now.builds != before.builds) ++change_count;
    return now.surfaces;
}

}  // namespace

bool NavMesh::ready() {
    // While a surface is being built the first test fails, and nothing is carved.
    return std::ranges::none_of(NavSurface::all(), &NavSurface::building) && !surfaces().empty();
}

unsigned NavMesh::changes() {
    surfaces();
    return change_count;
}

NavPath NavMesh::calculate_path(Vector3 from, Vector3 to) {
    NavPath best;
    for (const NavTiles* surface : surfaces()) {
        NavPath path = surface->path(from, to);
        // Relies on the order of the Status values, from best to worst. A complete path replaces a
        // partial one, and between equals the earlier surface wins.
        if (path.status < best.status) best = std::move(path);
    }
    return best;
}

std::optional<NavHit> NavMesh::sample_position(Vector3 point, float reach) {
    std::optional<NavHit> best;
    for (const NavTiles* surface : surfaces()) {
        // Each hit shrinks the reach for the surfaces after it, so a later one counts only if it
        // is at least as near.
        if (const auto found = surface->nearest(point, best ? best->distance : reach)) {
            best = NavHit{*found, glm::distance(*found, point)};
        }
    }
    return best;
}

NavTriangles NavMesh::triangles() {
    NavTriangles all;
    for (const NavTiles* surface : surfaces()) surface->add_triangles(all);
    return all;
}

void NavPath::describe(Describe<NavPath>& c) {
    c.enumeration<Status>("Status",
                          {{"Complete", kComplete}, {"Partial", kPartial}, {"None", kNone}})
        .property<[](const NavPath& path) { return path.status; }>("status")
        .property<[](const NavPath& path) { return path.corners; }>("corners");
}

void NavHit::describe(Describe<NavHit>& c) {
    c.property<&NavHit::position>("position").property<&NavHit::distance>("distance");
}

void NavTriangles::describe(Describe<NavTriangles>& c) {
    c.property<&NavTriangles::vertices>("vertices").property<&NavTriangles::indices>("indices");
}

void NavMesh::describe(Describe<NavMesh>& c) {
    c.property<&NavMesh::ready>("ready")
        .function<&NavMesh::calculate_path>("CalculatePath", "from, to")
        .function<&NavMesh::sample_position>("SamplePosition", "point, reach")
        .function<&NavMesh::triangles>("CalculateTriangulation");
}

}  // namespace engine
