/*
 * Records where the object was from one late update to the next, and hands that path to the ribbon
 * as its points. The late update moves or adds the head, then drop_before shortens the tail.
 * Points and times share their indices, so whatever adds to or removes from one must do the same
 * to the other.
 */
#include "engine/graphics/particles/trail_renderer.h"

#include "engine/application/time.h"
#include "engine/object/describe.h"
#include "engine/scene/transform.h"

namespace engine {

constexpr std::size_t kMostPoints = 2048;

void TrailRenderer::clear() {
    points_.clear();
    times_.clear();
}

void TrailRenderer::disable() {
    Renderer::disable();
    clear();
}

void TrailRenderer::late_update() {
    const Vector3 here = transform().position();
    const double now = Time::now();
    if (points_.empty() || here != points_[0]) {
        // The head stays behind as a fixed point only once it is farther than min_distance from
        // the one before; until then it just moves along.
        if (points_.size() < 2 || glm::distance(points_[0], points_[1]) > min_distance) {
            points_.insert(points_.begin(), here);
            times_.insert(times_.begin(), now);
        }
        points_[0] = here;
        times_[0] = now;
    }
    drop_before(now - time);
    if (points_.size() == 1) times_[0] = now;  // it rests, and sets off from here
    changed();
}

void TrailRenderer::drop_before(double oldest) {
    // Needs at least one point, or size() - 1 would wrap around.
    std::size_t last = points_.size() - 1;
    while (last > 0 && (last >= kMostPoints || times_[last - 1] <= oldest)) --last;
    points_.resize(last + 1);
    times_.resize(last + 1);
    // The end slides towards the next point instead of jumping there.
    if (last == 0 || !(times_[last] < oldest)) return;
    // With times 12 and 9 and an oldest of 10, the share is 1/3: the end moves a third of the way
    // and takes the time 10.
    const double share = (oldest - times_[last]) / (times_[last - 1] - times_[last]);
    points_[last] = glm::mix(points_[last], points_[last - 1], float(share));
    times_[last] = oldest;
}

void TrailRenderer::describe(Describe<TrailRenderer>& c) {
    c.base<RibbonRenderer>()
        .stored<&TrailRenderer::time>("time")
        .stored<&TrailRenderer::min_distance>("minDistance");
}

}  // namespace engine
