// `NavSurface`: a map's walkable ground, for `NavMesh`.
//
//     {"class": "NavSurface", "mesh": {"asset": "ground"}, "agentRadius": 0.5, "agentHeight": 2}
//
// As it wakes it takes the mesh's triangles where its object stands; what is too steep or hangs too
// low among them is in the way. The rest is done on another thread, so there are no paths for some
// frames. A mesh that gives none is logged. It all ends with the component.
#pragma once

#include <memory>

#include "engine/graphics/marks/active_list.h"

namespace engine {

class Mesh;
class NavTiles;

class NavSurface : public ActiveList<NavSurface> {
public:
    Ref<Mesh> mesh;
    float agent_radius = 0.5f, agent_height = 2, step_height = 0.4f;
    float max_slope = 45;  // degrees

    bool building() const;
    NavTiles* tiles() const;  // null until they are made

    void awake() override;
    void end() override;

    static void describe(Describe<NavSurface>& c);

private:
    struct Build;
    std::shared_ptr<Build> build_;
};

}  // namespace engine
