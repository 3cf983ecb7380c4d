// `TrailRenderer`: a ribbon along the way that its object has come. It starts at the object, and
// ends where that was `time` seconds ago. Switching it off clears it.
#pragma once

#include "engine/graphics/particles/ribbon_renderer.h"

namespace engine {

class TrailRenderer : public RibbonRenderer {
public:
    float time = 1;
    float min_distance = 0.1f;  // between the points that it keeps

    void clear();  // after a jump that is to leave no trace

    void late_update() override;
    void disable() override;

    static void describe(Describe<TrailRenderer>& c);

private:
    std::span<const Vector3> points() const override { return points_; }
    void drop_before(double oldest);

    // The newest first, which moves along with the object; and when it was at each.
    std::vector<Vector3> points_;
    std::vector<double> times_;
};

}  // namespace engine
