// Blinks: a model, or some renderers, light up for a moment, as when they are hit.
//
//     beast:SetBlinkEffect(0.3, 6)
//     BlinkObjectCustomFrame.SetCustomeFrameList({ 4, 8 }, { 3, 1 })
//     beast:SetBlinkEffectUseCustomFrame()
//
// Each raises "_intensity" for a while. With materials that lack it, none starts.
#pragma once

#include <optional>
#include <vector>

#include "effects/model/model_effect.h"

namespace engine {
class Renderer;
}

namespace client {

// Rises with the sine of the unscaled seconds: a short blink gets only part of the way.
class BlinkObject final : public ModelEffect {
public:
    BlinkObject() : ModelEffect(Clock::kUnscaled) {}

    void SetArg(ModelData& model, float duration, float toIntensity);
    void SetEnable(bool on);

    static void describe(engine::Describe<BlinkObject>& c);

private:
    bool show_on(ModelData& model, Moment time) override;
    void conclude() override { SetEnable(false); }

    float duration = 0.3f, toIntensity = 6;
};

// Goes from keyframe to keyframe, one step for each frame drawn. All models share the keyframes.
class BlinkObjectCustomFrame final : public ModelEffect {
public:
    BlinkObjectCustomFrame() : ModelEffect(Clock::kFrames) {}

    // Ignored unless the lists are equally long, frames never fall, and nothing is below 0.
    static void SetCustomeFrameList(const std::optional<std::vector<int>>& frameList,
                                    const std::optional<std::vector<float>>& intensityList);

    void SetArg(ModelData& model) { mModel = &model; }
    void SetEnable(bool on);

    static void describe(engine::Describe<BlinkObjectCustomFrame>& c);

    struct Keyframe {
        int frame = 0;
        float intensity = 1;
    };

private:
    bool show_on(ModelData& model, Moment time) override;
    void conclude() override { SetEnable(false); }
    bool head_for(std::size_t index);  // false past the last

    std::size_t curIndex = 0;
    Keyframe next_;
    float curIntensity = 1, curDeltaIntensity = 0;
};

// The same as `BlinkObject` for what is no model, on each renderer's own material.
class Blink2DObject final : public TimedValue {
public:
    Blink2DObject() : TimedValue(Clock::kUnscaled) {}

    void SetRendereringList(std::vector<engine::Ref<engine::Renderer>> renderers);
    void SetArg(float dur, float to);
    void SetEnable(bool on);

    void start() override { SetEnable(true); }

    static void describe(engine::Describe<Blink2DObject>& c);

private:
    bool show(Moment time) override;
    void conclude() override { write(1); }
    bool take_materials();
    void write(float intensity) const;

    std::vector<engine::Ref<engine::Renderer>> renderers_;
    std::vector<engine::Ref<engine::Material>> materials_;
    float duration = 0.3f, toIntensity = 6;
};

}  // namespace client
