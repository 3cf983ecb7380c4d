/*
 * Starts the building of a surface's NavTiles on a background worker when the component wakes, and
 * gives it up when the component ends. Component and worker share one Build: the worker fills in
 * tiles or failure, and the returned Outcome sets done, before which the component reads neither.
 * The worker gets copies of all it needs, so later changes to the mesh, the fields or the object's
 * place don't reach the tiles.
 */
#include "engine/navigation/nav_surface.h"

#include "engine/application/log.h"
#include "engine/content/background.h"
#include "engine/graphics/meshes/mesh.h"
#include "engine/navigation/nav_tiles.h"
#include "engine/object/describe.h"
#include "engine/scene/transform.h"

namespace engine {

struct NavSurface::Build {
    std::atomic<bool> cancelled = false;
    bool done = false;  // until then the rest is the worker's
    std::unique_ptr<NavTiles> tiles;
    std::string failure;
};

bool NavSurface::building() const { return build_ && !build_->done; }

NavTiles* NavSurface::tiles() const {
    // Also null after a failed build, which counts as done and so doesn't hold up NavMesh::ready.
    return build_ && build_->done ? build_->tiles.get() : nullptr;
}

void NavSurface::awake() {
    std::vector<TriangleTree::Triangle> ground;
    // Without a mesh the list stays empty, which NavTiles refuses with an error.
    if (mesh) ground = TriangleTree::triangles_of(*mesh);
    for (auto& [a, b, c] : ground) {
        for (Vector3* corner : {&a, &b, &c}) *corner = transform().point_to_world(*corner);
    }
    const AgentSize agent{agent_radius, agent_height, step_height, max_slope};
    // The quote left open here is closed where the failure is put together, as in: no paths on
    // "ground" of "Map": it has no readable triangles.
    const std::string what = "no paths on \"" + (mesh ? mesh->name() : "") + "\" of \"" + name();
    build_ = std::make_shared<Build>();
    run_in_background([build = build_, ground = std::move(ground), agent, what]() mutable {
        try {
            build->tiles = std::make_unique<NavTiles>(std::move(ground), agent, build->cancelled);
        } catch (const std::exception& error) {
            build->failure = what + "\": " + error.what();
        }
        return Outcome([build] {
            build->done = true;
            if (!build->tiles && !build->cancelled) log_error(build->failure);
        });
    });
}

// The worker's own share keeps the Build alive until it has seen the flag. Needs awake to have
// run, since build_ is used unchecked.
void NavSurface::end() { std::exchange(build_, nullptr)->cancelled = true; }

void NavSurface::describe(Describe<NavSurface>& c) {
    c.base<Component>()
        .stored<&NavSurface::mesh>("mesh")
        .stored<&NavSurface::agent_radius>("agentRadius")
        .stored<&NavSurface::agent_height>("agentHeight")
        .stored<&NavSurface::step_height>("stepHeight")
        .stored<&NavSurface::max_slope>("maxSlope");
}

}  // namespace engine
