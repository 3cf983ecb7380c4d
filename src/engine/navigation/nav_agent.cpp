/*
 * Moves an agent along the corners of a path that NavMesh finds. Each update first searches again
 * if the mesh has changed, then walks as far as speed allows, derives the velocity from the
 * distance covered and turns toward it. next_ is the corner being headed for, and there is a path
 * as long as it lies inside the list.
 */
#include "engine/navigation/nav_agent.h"

#include <algorithm>
#include <cmath>

#include "engine/application/time.h"
#include "engine/object/describe.h"
#include "engine/scene/transform.h"

namespace engine {
namespace {

float distance_from_above(Vector3 a, Vector3 b) { return std::hypot(a.x - b.x, a.z - b.z); }

}  // namespace

// Also true for a partial path. Where none is found the destination stays, so update tries again
// after the next change of the mesh.
bool NavAgent::set_destination(Vector3 destination) {
    destination_ = destination;
    find_path();
    return has_path();
}

void NavAgent::reset_path() {
    destination_.reset();
    path_ = {};
}

// Needs a destination, which it reads unchecked.
void NavAgent::find_path() {
    seen_ = NavMesh::changes();
    path_ = NavMesh::calculate_path(transform().position(), *destination_);
    next_ = 0;
}

float NavAgent::remaining_distance() const {
    float sum = 0;
    Vector3 from = transform().position();
    for (std::size_t i = next_; i < path_.corners.size(); ++i) {
        // The exchange hands over the previous point and leaves this corner as the next start:
        // from (0, 0) by way of (3, 4) to (3, 10) the sum is 5 + 6 = 11.
        sum += distance_from_above(std::exchange(from, path_.corners[i]), path_.corners[i]);
    }
    return sum;
}

void NavAgent::update() {
    // Cleared first, so that every early return below leaves the agent reported as standing still.
    velocity_ = Vector3(0);
    if (destination_ && seen_ != NavMesh::changes()) find_path();
    const auto time = float(Time::delta());
    // This also keeps a frame without time from reaching the division by it below.
    if (!has_path() || !(speed * time > 0)) return;

    const Vector3 from = transform().position();
    const Vector3 to = walk(from, speed * time);
    transform().set_position(to);
    velocity_ = (to - from) / time;
    turn(to - from, angular_speed * time);
    // After a partial path the destination is kept, so that a change of the mesh can still lead to
    // a new search.
    if (!has_path() && path_.status == NavPath::kComplete) destination_.reset();
}

// Spends the distance corner by corner. With 5 to go and corners 3 and then 4 away, it passes the
// first, has 2 left and stops halfway to the second, which remains the next one.
Vector3 NavAgent::walk(Vector3 at, float distance) {
    for (; has_path(); ++next_) {
        const Vector3 corner = path_.corners[next_];
        const float left = distance_from_above(at, corner);
        if (left <= distance) {
            distance -= left;
            at = corner;
            continue;
        }
        at = glm::mix(at, corner, distance / left);
        // The straight line between corners may leave the ground where that bends. Only the height
        // is taken from the sample, so the agent stays on its line as seen from above.
        if (const auto ground = NavMesh::sample_position(at, 1 + 2 * distance)) {
            at.y = ground->position.y;
        }
        break;
    }
    return at;
}

void NavAgent::turn(Vector3 direction, float degrees) {
    if (!(degrees > 0) || !(std::hypot(direction.x, direction.z) > 1e-5f)) return;
    const float now = transform().euler_angles().y;
    const float wanted = glm::degrees(std::atan2(direction.x, direction.z));
    // The remainder picks the shorter way round: from 350 to 10 the difference of -340 becomes 20.
    // The clamp needs degrees to be positive, which the first line ensures.
    const float by = std::clamp(std::remainder(wanted - now, 360.0f), -degrees, degrees);
    transform().set_euler_angles({0, now + by, 0});
}

void NavAgent::describe(Describe<NavAgent>& c) {
    c.base<Component>()
        .stored<&NavAgent::speed>("speed")
        .stored<&NavAgent::angular_speed>("angularSpeed")
        .property<&NavAgent::speed>("speed")
        .property<&NavAgent::angular_speed>("angularSpeed")
        .function<&NavAgent::set_destination>("SetDestination", "destination")
        .function<&NavAgent::reset_path>("ResetPath")
        .property<&NavAgent::destination>("destination")
        .property<&NavAgent::has_path>("hasPath")
        .property<&NavAgent::path_status>("pathStatus")
        .property<&NavAgent::remaining_distance>("remainingDistance")
        .property<&NavAgent::velocity>("velocity");
}

}  // namespace engine
