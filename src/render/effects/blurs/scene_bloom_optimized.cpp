/*
 * Keeps the settings of the cheap bloom and a material for it, and passes both to
 * `draw_fast_bloom` with each picture. The shader is found at awakening and checked at the start;
 * the material is made when first needed and destroyed when the effect goes off.
 */
#include "render/effects/blurs/scene_bloom_optimized.h"

#include "engine/graphics/shading/material.h"
#include "engine/object/describe.h"
#include "render/effect_shader.h"

namespace client {

// Takes effect with the next picture, as the settings are read anew each time. No value is limited
// here.
void SceneBloomOptimized::SetArg(Resolution _resolution, BlurType _blurType, float _threshold,
                                 float _intensity, float _blurSize, int _iterations) {
    resolution = _resolution;
    blurType = _blurType;
    threshold = _threshold;
    intensity = _intensity;
    blurSize = _blurSize;
    blurIterations = _iterations;
}

void SceneBloomOptimized::awake() { shader = find_effect_shader(FastBloom::kShader); }

void SceneBloomOptimized::start() {
    // A second try at finding the shader, before the check that may switch the effect off.
    if (!shader) awake();
    if (!check_effect_shader(shader.get())) set_enabled(false);
}

// `apply_effect` makes a new material after this, which relies on the reference reading as empty
// once its object is destroyed.
void SceneBloomOptimized::disable() { engine::destroy_now(m_Material.get()); }

void SceneBloomOptimized::apply_effect(engine::RenderTexture* source,
                                       engine::RenderTexture* destination) {
    if (!m_Material && shader) m_Material = engine::make<engine::Material>(shader.get());
    // The order is that of the fields of `FastBloom`. Three floats stand side by side, so swapping
    // them would still compile.
    draw_fast_bloom({resolution, blurType, threshold, intensity, blurSize, blurIterations},
                    m_Material.get(), source, destination);
}

void SceneBloomOptimized::describe(engine::Describe<SceneBloomOptimized>& c) {
    using S = SceneBloomOptimized;
    // The settings stand in both lists, `stored` and `property`; the shader is only a property, as
    // `awake` finds it by name.
    c.base<Component>()
        .enumeration<Resolution>("Resolution",
                                 {{"Low", Resolution::Low}, {"High", Resolution::High}})
        .enumeration<BlurType>("BlurType",
                               {{"Standard", BlurType::Standard}, {"Sgx", BlurType::Sgx}})
        .stored<&S::threshold>("threshold")
        .stored<&S::intensity>("intensity")
        .stored<&S::blurSize>("blurSize")
        .stored<&S::resolution>("resolution")
        .stored<&S::blurIterations>("blurIterations")
        .stored<&S::blurType>("blurType")
        .function<&S::SetArg>("SetArg",
                              "resolution, blurType, threshold, intensity, blurSize, iterations")
        .property<&S::shader>("shader")
        .property<&S::threshold>("threshold")
        .property<&S::intensity>("intensity")
        .property<&S::blurSize>("blurSize")
        .property<&S::resolution>("resolution")
        .property<&S::blurIterations>("blurIterations")
        .property<&S::blurType>("blurType");
}

}  // namespace client
