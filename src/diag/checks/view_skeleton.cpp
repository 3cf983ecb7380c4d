#include "diag/checks/view_skeleton.h"

#include "diag/stats/stat_helper.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {
namespace {

using engine::Vector3;

constexpr engine::Color kGreen{0, 1, 0, 1};
constexpr float kCubeSide = 0.1f, kBallRadius = 0.02f;

void draw_cube(Vector3 center) {
    for (int axis = 0; axis < 3; ++axis) {
        for (const float side : {-0.5f, 0.5f}) {
            Vector3 middle{0}, across{0}, up{0};
            middle[axis] = side * kCubeSide;
            across[(axis + 1) % 3] = up[(axis + 2) % 3] = kCubeSide / 2;
            middle += center;
            engine::Overlay::triangle_in_world(middle - across - up, middle + across - up,
                                               middle + across + up, kGreen);
            engine::Overlay::triangle_in_world(middle - across - up, middle + across + up,
                                               middle - across + up, kGreen);
        }
    }
}

// As eight triangles: at that size nobody sees the difference.
void draw_ball(Vector3 center) {
    for (int corner = 0; corner < 8; ++corner) {
        const auto tip = [&](int axis) {
            Vector3 point = center;
            point[axis] += corner >> axis & 1 ? kBallRadius : -kBallRadius;
            return point;
        };
        engine::Overlay::triangle_in_world(tip(0), tip(1), tip(2), kGreen);
    }
}

void add_active(engine::Transform& node, std::vector<ViewSkeleton::Node>& nodes) {
    if (!node.object().active()) return;
    nodes.push_back(&node);
    for (engine::Transform* const child : node.children()) add_active(*child, nodes);
}

}  // namespace

void ViewSkeleton::PopulateChildren() {
    childNodes.clear();
    if (rootNode) add_active(*rootNode, childNodes);
}

void ViewSkeleton::draw_overlay() {
    if (!StatHelper::Instance().showDebugUI) return;
    rootNode = &transform();
    if (childNodes.empty()) PopulateChildren();
    for (const Node& node : childNodes) {
        if (!node) continue;
        if (node == rootNode) {
            draw_cube(node->position());
            continue;
        }
        draw_ball(node->position());
        if (const engine::Transform* const parent = node->parent()) {
            engine::Overlay::line_in_world(node->position(), parent->position(), kGreen);
        }
    }
}

void ViewSkeleton::describe(engine::Describe<ViewSkeleton>& c) {
    c.base<engine::Component>()
        .stored<&ViewSkeleton::rootNode>("rootNode")
        .stored<&ViewSkeleton::childNodes>("childNodes");
}

}  // namespace client
