/*
 * Passes the finished picture through a material that carries a ring's present state. `Init` only
 * stores a run, `update` grows it, and `apply_effect` writes it to the material just before
 * drawing, so each picture gets the latest values.
 */
#include "render/effects/distortions/screen_distortion_effect.h"

#include "core/log/vlog.h"
#include "engine/graphics/shading/material.h"
#include "engine/object/describe.h"
#include "render/effect_shader.h"

namespace client {

void ScreenDistortionEffect::Init(engine::Vector2 center, float deltaValue, float maxValue,
                                  float waveSize, float delayTime,
                                  engine::LuaFunction endCallBack) {
    // Replaces the whole ring, so nothing of an earlier run lingers; this one begins at radius 0.
    ring = {center, 0, deltaValue, maxValue, waveSize, delayTime, std::move(endCallBack)};
}

void ScreenDistortionEffect::start() {
    shader = find_effect_shader("V/ScreenEffect/ScreenDistortionEffect");
    // Must follow the lookup, because the base checks `shader`.
    ImageEffectBase::start();
    if (!material()) VLog::LogWarningOrError("ScreenDistortionEffect material create failed");
}

void ScreenDistortionEffect::apply_effect(engine::RenderTexture* source,
                                          engine::RenderTexture* destination) {
    if (material()) ring.write(*material());
    draw(source, destination);
}

void ScreenDistortionEffect::describe(engine::Describe<ScreenDistortionEffect>& c) {
    c.base<ImageEffectBase>();
}

}  // namespace client
