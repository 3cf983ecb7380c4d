// `NavMesh`: where one can walk, and how to get from here to there.
//
//     local path = Navigation.NavMesh.CalculatePath(hero.position, tapped)
//     if path.status == Navigation.NavPath.Status.Complete then follow(path.corners) end
//     local hit = Navigation.NavMesh.SamplePosition(tapped, 2)       -- nil: nowhere that near
//
// It answers for the scene's `NavSurface`s that are ready, with every `NavObstacle` as it stands
// at that moment. No path leads from one surface to another. Main thread.
#pragma once

#include <optional>
#include <vector>

#include "engine/math.h"

namespace engine {

template <typename T>
class Describe;

struct NavPath {
    enum Status : int {
        kComplete,
        kPartial,  // it ends as near to the goal as one gets
        kNone,     // the start isn't on walkable ground
    };
    Status status = kNone;
    std::vector<Vector3> corners = {};  // on the ground, start and end too

    static void describe(Describe<NavPath>& c);
};

struct NavHit {
    Vector3 position{0};
    float distance = 0;

    static void describe(Describe<NavHit>& c);
};

struct NavTriangles {
    std::vector<Vector3> vertices;
    std::vector<int> indices;  // from 0, three for each

    static void describe(Describe<NavTriangles>& c);
};

struct NavMesh {
    static bool ready();  // there is a surface, and none is still being built

    static NavPath calculate_path(Vector3 from, Vector3 to);
    static std::optional<NavHit> sample_position(Vector3 point, float reach);
    static NavTriangles triangles();

    // Rises whenever an answer may have changed.
    static unsigned changes();

    static void describe(Describe<NavMesh>& c);
};

}  // namespace engine
