/*
 * Samples a Bezier curve into the points of a line renderer. Each late_update derives start,
 * control and end from the two objects, compares them with those last drawn, and passes them on to
 * draw if they differ. Whatever else changes the look of the curve has to reset drawn_, or the old
 * line stays. The two DrawCurve methods share the sampling in draw and can be given another line.
 */
#include "effects/model/draw_bezier_line.h"

#include <algorithm>

#include "engine/graphics/particles/line_renderer.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {
namespace {

using engine::LineRenderer;
using engine::Vector3;

// Also keeps the sampling loop finite: at some tens of millions of steps, adding the step to a
// float near 1 would no longer change it.
constexpr int kMostSteps = 10'000;

// At t = 0.5 this is a quarter of the start, half of the control point and a quarter of the end.
Vector3 quadratic(Vector3 start, Vector3 control, Vector3 end, float t) {
    return glm::mix(glm::mix(start, control, t), glm::mix(control, end, t), t);
}

}  // namespace

void DrawBezierLine::SetLineTarget(engine::Transform* to, int pointCount, Vector3 controlOffset,
                                   Vector3 startOffset, Vector3 endOffset) {
    static_cast<ArcSettings&>(*this) = {to, pointCount, controlOffset, startOffset, endOffset};
    // A new point count alone would not show in the three compared points.
    drawn_.reset();
}

void DrawBezierLine::SetLineParams(engine::Color startColor, engine::Color endColor) {
    if (auto* line = object().component<LineRenderer>()) line->set_colors(startColor, endColor);
}

void DrawBezierLine::enable() {
    lineRenderer = object().component<LineRenderer>();
    drawn_.reset();
    if (!lineRenderer) return;
    lineRenderer->set_shadow_mode(engine::ShadowMode::kOff);
    lineRenderer->set_receives_shadows(false);
    lineRenderer->set_world_space(true);
}

void DrawBezierLine::late_update() {
    if (!target || !lineRenderer || !lineRenderer->enabled()) return;
    const Vector3 start = transform().position(), end = target->position();
    // The middle is taken between the objects themselves, before the end offsets. From (0, 0, 0)
    // to (4, 0, 0) with a control offset of (0, 2, 0), the control point is (2, 2, 0) and the arc
    // peaks at a height of 1.
    const std::array arc{start + startPointOffset, (start + end) / 2.0f + controlPointOffset,
                         end + endPointOffset};
    if (std::exchange(drawn_, arc) != arc)
        DrawCurveBy1Control(*lineRenderer, arc[0], arc[1], arc[2]);
}

template <typename Curve>
void DrawBezierLine::draw(LineRenderer& line, Vector3 end, Curve curve) {
    const float step = lerpPointCount < 1 ? 0.05f : 1 / float(std::min(lerpPointCount, kMostSteps));
    points_.clear();
    // Rounding in the sum can carry t past 1 before the last step, so the end is added separately.
    // A count of 4 gives t = 0, 0.25, 0.5, 0.75 and 1, six points in all.
    for (float t = 0; t <= 1; t += step) points_.push_back(curve(t));
    points_.push_back(end);
    line.set_positions(points_);
}

void DrawBezierLine::DrawCurveBy1Control(LineRenderer& line, Vector3 start, Vector3 control,
                                         Vector3 end) {
    draw(line, end, [&](float t) { return quadratic(start, control, end, t); });
}

void DrawBezierLine::DrawCurveBy2Control(LineRenderer& line, Vector3 start, Vector3 control1,
                                         Vector3 control2, Vector3 end) {
    draw(line, end, [&](float t) {
        return glm::mix(quadratic(start, control1, control2, t),
                        quadratic(control1, control2, end, t), t);
    });
}

void DrawBezierLine::describe(engine::Describe<DrawBezierLine>& c) {
    using S = ArcSettings;
    c.base<Component>()
        .stored<&S::target>("target")
        .stored<&S::lerpPointCount>("lerpPointCount")
        .stored<&S::controlPointOffset>("controlPointOffset")
        .stored<&S::startPointOffset>("startPointOffset")
        .stored<&S::endPointOffset>("endPointOffset");
}

}  // namespace client
