// Fades: three ways for a model to vanish, each of which tells a script when it is done.
//
//     beast:SetFadeOutEffect(1, 0, 2, gone)
//     beast:SetWaveFadeEffect(0.1, 12, 2, gone)
//     beast:SetDynamicDissloveEffect(0.02, 0, 1, Vector4(0, 0, 0, 0),
//                                    "model/dissolve.kessab", gone)
//
// The first two give the model its look back before the callback, which usually destroys it.
// Switching one off, or its object, breaks it off, and the callback is never called. Pulses and
// flashes (`pulses.h`) don't show meanwhile: they would bring the model back into sight.
#pragma once

#include <string>

#include "effects/model/model_effect.h"

namespace client {

class ModelFade : public ModelEffect {
public:
    static bool runs_on(const engine::SceneObject& object);

    void disable() override { Clear(); }

    static void describe(engine::Describe<ModelFade>& c);

protected:
    using ModelEffect::ModelEffect;

    void show_alpha(float alpha) const;
    void Clear();

private:
    void dismantle() final;
};

// On transparent copies of the materials.
class FadeOutObject final : public ModelFade {
public:
    FadeOutObject() : ModelFade(Clock::kGame) {}

    void SetArg(ModelData& model, float beginAlpha, float endAlpha, float duration,
                engine::LuaFunction callBack);

    static void describe(engine::Describe<FadeOutObject>& c);

private:
    bool show_on(ModelData& model, Moment time) override;

    float mBeginAlpha = 0, mEndAlpha = 1, mDuration = 2;
};

// It wavers like a mirage meanwhile.
class WaveFadeObject final : public ModelFade {
public:
    WaveFadeObject() : ModelFade(Clock::kGame) {}

    void SetArg(ModelData& model, float wavePower, float waveFreq, float duration,
                engine::LuaFunction callBack);

    static void describe(engine::Describe<WaveFadeObject>& c);

private:
    bool show_on(ModelData& model, Moment time) override;

    float mDuration = 2;
};

// Moves "_Disslove" by `speed` in every frame until it has passed its end. The materials, made from
// the one in that bundle, stay.
class DynamicDisslove final : public ModelFade {
public:
    DynamicDisslove() : ModelFade(Clock::kFrames) {}

    void SetArg(ModelData& model, float speed, float startValue, float endValue,
                engine::Vector4 zeroPos, const std::string& matBundlePath,
                engine::LuaFunction callBack);
    bool IsFinished() const;

    static void describe(engine::Describe<DynamicDisslove>& c);

private:
    void install(ModelData& model, const engine::Material& pattern, engine::Vector4 zeroPos) const;
    bool show_on(ModelData& model, Moment time) override;

    float dissloveSpeed = 0, curDisslove = 0, endDisslove = 0;
};

}  // namespace client
