// `ViewSkeleton`: shows the bones below its object in green, over everything: a cube at the root, a
// ball at each other one, and a line from there to its parent. It does while the debug overlay is
// on (`StatHelper::showDebugUI`).
#pragma once

#include <vector>

#include "engine/graphics/overlay/overlay.h"
#include "engine/scene/transform.h"

namespace client {

class ViewSkeleton : public engine::Component, public engine::OverlayStep {
public:
    using Node = engine::Ref<engine::Transform>;

    ViewSkeleton() : OverlayStep(this) {}

    Node rootNode;
    std::vector<Node> childNodes;  // found once, unless they are given

    void PopulateChildren();  // all that are active, from `rootNode` down

    void draw_overlay() override;
    static void describe(engine::Describe<ViewSkeleton>& c);
};

}  // namespace client
