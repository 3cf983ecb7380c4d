// `ClipPlanes`: a box as slabs. A point is inside slab i while its distance from plane i is above 0
// and below `maxDistance[i]`. All slabs cull; the first `scissorPlaneCount` also cut triangles.
#pragma once

#include <algorithm>
#include <vector>

#include "engine/math.h"

namespace client {

struct ClipPlanes {
    std::vector<engine::Plane> clipPlanes;
    std::vector<float> maxDistance;
    int scissorPlaneCount = 0;
    bool twoSideClipping = false;  // only kept: both sides of a slab always cut

    std::size_t clipPlaneCount() const { return std::min(clipPlanes.size(), maxDistance.size()); }

    void SetClipPlaneNum(std::size_t planeCount, int scissorCount, bool twoSided) {
        clipPlanes.resize(planeCount);
        maxDistance.resize(planeCount);
        scissorPlaneCount = scissorCount;
        twoSideClipping = twoSided;
    }
};

}  // namespace client
