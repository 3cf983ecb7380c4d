/*
 * Each transition picks its shader and fixed values in `Init`, on the material that `Veilcast` has
 * just made, and later turns progress into "_Progress".
 */
#include "render/screens/transitions.h"

#include "engine/graphics/shading/material.h"
#include "render/effect_shader.h"
#include "ui/toolkit/bridge/res_common.h"

namespace client {
namespace {

const engine::Property kProgress = "_Progress";

}  // namespace

void MaskTransition::Init(Veilcast& host) {
    const ResCommon& hooks = ResCommon::instance();
    // A loader bound by the game goes before the bundle's; with neither, the mask is null.
    const auto& load = hooks.loadTexture ? hooks.loadTexture : hooks.loadTextureFromBundle;
    host.material->set_shader(find_effect_shader(shader_name));
    host.material->set(engine::property::kColor, Color{1, 1, 1, 1});
    host.material->set("_MaskTex", load ? load(mask_name) : nullptr);
}

void MaskTransition::onScreenObscured(Veilcast& host, float progress) {
    // Halfway gives 0.25; 1.2 would give 1.44 and is held at 1.
    host.material->set(kProgress, std::min(progress * progress, 1.0f));
}

void RippleTransition::Init(Veilcast& host) {
    host.material->set_shader(find_effect_shader(shader_name));
    host.material->set("_Speed", speed);
    host.material->set("_Amplitude", amplitude);
}

void RippleTransition::onScreenObscured(Veilcast& host, float progress) {
    // Passed on as it is, without a limit.
    host.material->set(kProgress, progress);
}

}  // namespace client
