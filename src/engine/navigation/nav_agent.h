// `NavAgent`: walks its object over the ground to a destination, facing where it goes.
//
//     local agent = hero:AddComponent(Navigation.NavAgent)
//     agent.speed = 4
//     agent:SetDestination(tapped)
//     if not agent.hasPath then --[[ it has arrived, or gets no nearer ]] end
//
// It finds a new path whenever an obstacle or the ground has changed: so one that waits before a
// shut gate goes on when that opens. It avoids no other agent.
#pragma once

#include <optional>

#include "engine/navigation/nav_mesh.h"
#include "engine/scene/component.h"

namespace engine {

class NavAgent : public Component {
public:
    float speed = 3.5f;         // metres a second, as seen from above
    float angular_speed = 720;  // degrees a second; with 0 it doesn't turn

    bool set_destination(Vector3 destination);  // whether there is a path now
    std::optional<Vector3> destination() const { return destination_; }  // until it is reached
    void reset_path();

    bool has_path() const { return next_ < path_.corners.size(); }
    NavPath::Status path_status() const { return path_.status; }
    float remaining_distance() const;
    Vector3 velocity() const { return velocity_; }

    void update() override;

    static void describe(Describe<NavAgent>& c);

private:
    void find_path();
    Vector3 walk(Vector3 from, float distance);
    void turn(Vector3 direction, float degrees);

    std::optional<Vector3> destination_;
    NavPath path_;
    std::size_t next_ = 0;  // of its corners
    unsigned seen_ = 0;     // `NavMesh::changes`
    Vector3 velocity_{0};
};

}  // namespace engine
