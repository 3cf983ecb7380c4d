// `MotionBlurScreenEffect`: a radial blur whose distance and strength follow two curves.
//
//     local blur = ImageEffectManager.MotionBlurScreenEffect(true)
//     blur.distanceCurve = curve
//     blur.callBack = function() ... end
//     blur:Reset()
//
// At the end of its run it switches itself off, and then calls back, once.
#pragma once

#include <optional>

#include "engine/animation/curve.h"
#include "engine/lua/values.h"
#include "render/effects/blurs/radial_blur.h"
#include "render/effects/image_effect_base.h"

namespace client {

class MotionBlurScreenEffect : public ImageEffectBase {
public:
    engine::LuaFunction callBack;
    int DownSampleCount = 4;
    std::optional<engine::Curve> distanceCurve, strengthCurve;  // over seconds
    float m_duration = 0;
    bool fromStory = false;

    // Begins a run, as switching on does. It lasts to the curves' last key; a cutscene's keeps its
    // duration, or takes a second, and switches the effect on.
    void Reset();

    void awake() override;
    void enable() override { Reset(); }
    void update() override;
    void apply_effect(engine::RenderTexture* source, engine::RenderTexture* destination) override;
    static void describe(engine::Describe<MotionBlurScreenEffect>& c);

private:
    RadialBlur blur_;
    float m_passTime = 0;
};

}  // namespace client
