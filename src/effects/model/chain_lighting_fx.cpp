/*
 * Draws a jagged line from the object to its target by computing the vertices again in each
 * late_update. The setters just store settings, which may happen before start has found the line
 * renderer; without one, late_update does nothing. The distance decides how many vertices there
 * are, the inner ones are shaken at random, and both ends stay exact. All bolts draw from the same
 * random generator.
 */
#include "effects/model/chain_lighting_fx.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <random>

#include "core/log/vlog.h"
#include "engine/graphics/particles/line_renderer.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "engine/scene/scene_object.h"

namespace client {
namespace {

using engine::Vector3;

std::minstd_rand dice;
const engine::Reset reset{dice};

float from_minus_one_to_one() { return float(dice()) / float(dice.max()) * 2 - 1; }

}  // namespace

void ChainLightingFx::SetChainTarget(Vector3 point, engine::Transform* targetTra, Vector3 offset) {
    targetPos = point;
    targetTrans = targetTra;
    offsetPos = offset;
}

void ChainLightingFx::SetChainArg(engine::Color clr, float startWidth, float endWidth,
                                  int segmentFac, float noiseFac) {
    color = clr;
    startBoltWidth = startWidth;
    endBoltWidth = endWidth;
    segmentFactor = segmentFac;
    noise = noiseFac;
    // Before start there is no line to style, and start does it from the stored values.
    if (lineRenderer) style_line();
}

void ChainLightingFx::start() {
    lineRenderer = object().component_in_children<engine::LineRenderer>(true);
    if (!lineRenderer) {
        return VLog::LogWarning(
            "ChainLightingFx need a lineRender on gameObject, no lineRender found!!");
    }
    style_line();
    lineRenderer->set_shadow_mode(engine::ShadowMode::kOff);
    lineRenderer->set_receives_shadows(false);
    lineRenderer->set_world_space(true);
}

void ChainLightingFx::style_line() const {
    lineRenderer->set_widths(startBoltWidth, endBoltWidth);
    lineRenderer->set_colors(color, color);
}

void ChainLightingFx::late_update() {
    if (!lineRenderer) return;
    if (targetTrans) targetPos = targetTrans->position() + offsetPos;
    const Vector3 from = transform().position();
    const float distance = glm::distance(from, targetPos);
    // NaN or infinity would otherwise survive to the conversion to int below.
    if (!std::isfinite(distance)) return;

    const float count = std::nearbyint(distance * float(segmentFactor));
    if (length == 0 || count != float(length)) {
        // A distance of 2 at 5 vertices per unit gives 10 vertices and sections of 2 / 9; a
        // distance of 6 gives 30, cut to 15. The lower bound of 2 keeps the divisor below from
        // being 0.
        length = int(std::clamp(count, 2.0f, float(maxLength)));
        sectionLen = distance / float(length - 1);
    }
    // On top of the target there is no direction, so this avoids dividing by 0 and the object
    // keeps its rotation.
    const Vector3 dir = distance > 0 ? (targetPos - from) / distance : Vector3(0);
    if (distance > 0) transform().look_at(targetPos);

    std::array<Vector3, maxLength> points{from};
    const auto last = std::size_t(length - 1);
    // Leaves out the first and last vertex, so the noise can't detach the bolt from its ends.
    for (std::size_t i = 1; i < last; ++i) {
        const Vector3 jitter{from_minus_one_to_one(), from_minus_one_to_one(),
                             from_minus_one_to_one()};
        points[i] = from + dir * (float(i) * sectionLen) + jitter * noise;
    }
    points[last] = targetPos;
    lineRenderer->set_positions(std::span(points).first(last + 1));
}

void ChainLightingFx::describe(engine::Describe<ChainLightingFx>& c) {
    using S = BoltSettings;
    c.base<Component>()
        .stored<&S::targetPos>("targetPos")
        .stored<&S::targetTrans>("targetTrans")
        .stored<&S::offsetPos>("offsetPos")
        .stored<&S::color>("color")
        .stored<&S::startBoltWidth>("startBoltWidth")
        .stored<&S::endBoltWidth>("endBoltWidth")
        .stored<&S::segmentFactor>("segmentFactor")
        .stored<&S::noise>("noise");
}

}  // namespace client
