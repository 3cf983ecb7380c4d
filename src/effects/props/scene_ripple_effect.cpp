/*
 * Drives a ring-shaped wave across a mesh by writing one growing distance into its material.
 * `Init` sets the shape, puts the ripple shader on and starts the run; `show` then slows the wave,
 * moves it on and tells by its result whether to continue. `conclude` puts the remembered shader
 * back and drops the material, after which `show` has nothing to write.
 */
#include "effects/props/scene_ripple_effect.h"

#include "effects/props/scene_tweens.h"
#include "engine/graphics/shading/material.h"
#include "engine/object/describe.h"
#include "resources/shaders/shader_manager.h"

namespace client {
namespace {

const engine::Property kWaveIntensity = "_WaveIntensity", kRingWidth = "_RingWidth",
                       kRadius = "_Radius", kCenter = "_Center", kPastDistance = "_PastDistance";

}  // namespace

SceneRippleEffect::SceneRippleEffect() : TimedValue(Clock::kFrames) {}
SceneRippleEffect::~SceneRippleEffect() = default;

void SceneRippleEffect::Init(float centerX, float centerY, float waveIntensity, float ringWidth,
                             float radius, float maxWaveSpeed, float minWaveSpeed,
                             float dampSpeed) {
    this->waveIntensity = waveIntensity;
    this->ringWidth = ringWidth;
    this->radius = radius;
    this->maxWaveSpeed = maxWaveSpeed;
    this->minWaveSpeed = minWaveSpeed;
    this->dampSpeed = dampSpeed;
    endDistance = radius + ringWidth;
    rewind();

    material = shared_mesh_material(object());
    if (!material) return set_enabled(false);
    engine::Shader* const ripple = ShaderManager::Instance().FindShader("V/Scene/RippleEffect");
    // On a repeated `Init` with the ripple shader still on, this test fails, so `oldShader` keeps
    // the one to return to.
    if (ripple && material->shader() != ripple) {
        oldShader = material->shader();
        material->set_shader(ripple);
    }
    write_shape();
    material->set(kCenter, engine::Vector4(centerX, centerY, 0, 0));
    material->set(kPastDistance, 0.0f);
    begin();
}

void SceneRippleEffect::rewind() {
    curWaveSpeed = maxWaveSpeed;
    pastDistance = 0;
}

void SceneRippleEffect::write_shape() {
    material->set(kWaveIntensity, waveIntensity);
    material->set(kRingWidth, ringWidth);
    material->set(kRadius, radius);
}

bool SceneRippleEffect::show(Moment) {
    if (!material) return false;
    // Damping comes before the step: from a speed of 0.02 with a damp of 0.0015, the first step is
    // 0.0185. `minWaveSpeed` must be above 0, or the wave could stall short of `endDistance`.
    curWaveSpeed = std::max(minWaveSpeed, curWaveSpeed - dampSpeed);
    pastDistance += curWaveSpeed;
    if (pastDistance <= endDistance) {
        material->set(kPastDistance, pastDistance);
        if (testMode) write_shape();
        return true;
    }
    // In test mode the next call starts a new ring from here.
    rewind();
    return testMode;
}

void SceneRippleEffect::conclude() {
    if (material && oldShader) material->set_shader(oldShader.get());
    material = nullptr;
}

void SceneRippleEffect::describe(engine::Describe<SceneRippleEffect>& c) {
    c.base<TimedValue>().stored<&SceneRippleEffect::testMode>("testMode");
}

}  // namespace client
