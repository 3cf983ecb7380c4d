/*
 * Steps a ring's radius once per call and hands its values to a material. The effect that owns the
 * ring counts down the delay, then calls `grow` and `write`.
 */
#include "render/effects/distortions/growing_ring.h"

#include "engine/application/time.h"
#include "engine/graphics/shading/material.h"
#include "engine/scene/component.h"

namespace client {
namespace {

const engine::Property kRadius = "_Radius", kCenterX = "_CenterX", kCenterY = "_CenterY",
                       kWaveSize = "_WaveSize";

}  // namespace

bool GrowingRing::count_down(float none) {
    if (delay <= none) return false;
    delay -= engine::Time::delta();
    // True only in the frame that crosses the limit; later calls return at the top.
    return delay <= none;
}

void GrowingRing::grow(engine::Component& effect) {
    if (radius < max_radius) {
        // With the defaults, 22 frames bring the radius to about 1.375, past 1.34, and the 23rd
        // ends the run.
        radius += step;
        step = std::min(step + 0.005f, 0.51f);
        return;
    }
    radius = first_radius;
    step = first_step;
    effect.set_enabled(false);
    std::exchange(on_end, nullptr).call();
}

void GrowingRing::cancel(engine::Component& effect) {
    delay = 0;
    on_end = nullptr;
    effect.set_enabled(false);
}

void GrowingRing::write(engine::Material& material) const {
    material.set(kRadius, radius);
    material.set(kCenterX, center.x);
    material.set(kCenterY, center.y);
    material.set(kWaveSize, wave_size);
}

}  // namespace client
