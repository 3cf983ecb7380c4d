// Pulses: a model takes on a colour and loses it again.
//
//     beast:SetBlinkEffectRimLight(0.4, 2, Color(0, 0, 0, 1), Color(1, 0.8, 0.2, 1))
//     beast:SetBackEmissionEffect(1, -0.5, 0.3, 3, Color(1, 0, 0, 1))
//     beast:OpenFlashEffect(Color(1, 1, 1, 1), Color(1, 0, 0, 1), 2)     -- until CloseFlashEffect
//
// None of them heeds the game's time scale.
#pragma once

#include <string_view>

#include "effects/model/model_effect.h"

namespace client {

// One pulse in a shader of its own.
class ShaderPulse : public ModelEffect {
public:
    void SetEnable(bool on);

    static void describe(engine::Describe<ShaderPulse>& c);

protected:
    explicit ShaderPulse(std::string_view shader)
        : ModelEffect(Clock::kUnscaled), shaderName(shader) {}

    virtual void set_first_values() const = 0;

private:
    void conclude() final { SetEnable(false); }

    const std::string_view shaderName;
};

// Its edges glow, most at half time.
class BlinkObjectRimLight final : public ShaderPulse {
public:
    BlinkObjectRimLight() : ShaderPulse("V/ModelEffect/RimLight") {}

    struct Arguments {
        float duration = 0.3f, rimPower = 1;
        Color srcColor{0, 0, 0, 1}, dstColor{1, 0.92156863f, 0.015686275f, 1};
    };
    void SetArg(ModelData& model, const Arguments& arguments);

    static void describe(engine::Describe<BlinkObjectRimLight>& c);

private:
    void set_first_values() const override;
    bool show_on(ModelData& model, Moment time) override;

    Arguments args_;
};

// As if lit from behind: the light comes quickly, stays, and goes quickly.
class BackEmission final : public ShaderPulse {
public:
    BackEmission() : ShaderPulse("V/ModelEffect/BackEmission") {}

    struct Arguments {
        float duration = 1, startV = -0.5f, highV = 0.3f, sharpenWeight = 3;
        Color eColor{1, 0, 0, 1};
    };
    void SetArg(ModelData& model, const Arguments& arguments);

    static void describe(engine::Describe<BackEmission>& c);

private:
    void set_first_values() const override;
    bool show_on(ModelData& model, Moment time) override;

    Arguments args_;
};

// Swings "_Color" between two colours until it is stopped. All that flash alike are in step.
class FlashObject final : public ModelEffect {
public:
    FlashObject() : ModelEffect(Clock::kGame) {}

    void SetArg(ModelData& model, Color srcClr, Color dstClr, float frequency);
    void SetEnable(bool on);

    static void describe(engine::Describe<FlashObject>& c);

private:
    bool show_on(ModelData& model, Moment time) override;

    float frequency = 2;  // changes of colour in a second
    Color srcColor{1, 1, 1, 1}, dstColor{1, 0, 0, 1};
};

}  // namespace client
