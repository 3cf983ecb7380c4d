/*
 * Plays a radial blur along two curves. `Reset` settles the duration and rewinds the clock,
 * `update` moves the clock on, and `apply_effect` reads the curves at that moment. When the time
 * is up the effect goes off and calls back.
 */
#include "render/effects/blurs/motion_blur_screen_effect.h"

#include "engine/application/time.h"
#include "engine/graphics/shading/shader.h"
#include "engine/object/describe.h"
#include "render/effect_shader.h"

namespace client {
namespace {

float length_of(const std::optional<engine::Curve>& curve) {
    // A curve that is missing or has fewer than two keys has no length.
    return curve && curve->keys().size() >= 2 ? curve->keys().back().time : 0;
}

}  // namespace

void MotionBlurScreenEffect::awake() {
    if (!shader) shader = find_effect_shader(RadialBlur::kShader);
}

void MotionBlurScreenEffect::Reset() {
    awake();
    if (!fromStory) {
        // The longer curve decides: 0.5 and 0.8 seconds give 0.8. With neither usable the duration
        // is 0, and the next `update` ends the run.
        m_duration = std::max({0.0f, length_of(distanceCurve), length_of(strengthCurve)});
    } else if (!(m_duration > 0)) {
        m_duration = 1;
    }
    blur_.fit_screen(DownSampleCount);
    m_passTime = 0;
    if (fromStory) set_enabled(true);
}

void MotionBlurScreenEffect::update() {
    if (m_passTime < m_duration) {
        m_passTime += engine::Time::delta();
        return;
    }
    set_enabled(false);
    // The field is emptied before the call, so a callback can set a new one for another run
    // without losing it.
    std::exchange(callBack, nullptr).call();
}

void MotionBlurScreenEffect::apply_effect(engine::RenderTexture* source,
                                          engine::RenderTexture* destination) {
    blur_.distance =
        distanceCurve ? distanceCurve->evaluate(m_passTime) : RadialBlur::kUsualDistance;
    blur_.strength =
        strengthCurve ? strengthCurve->evaluate(m_passTime) : RadialBlur::kUsualStrength;
    draw_radial_blur(blur_, material(), source, destination);
}

void MotionBlurScreenEffect::describe(engine::Describe<MotionBlurScreenEffect>& c) {
    using M = MotionBlurScreenEffect;
    c.base<ImageEffectBase>()
        .function<&M::Reset>("Reset")
        .property<&M::callBack>("callBack", "")
        .property<&M::DownSampleCount>("DownSampleCount")
        .property<&M::distanceCurve>("distanceCurve")
        .property<&M::strengthCurve>("strengthCurve")
        .property<&M::m_duration>("m_duration");
}

}  // namespace client
