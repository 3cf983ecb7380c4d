/*
 * Computes colours and strengths over time for three kinds of pulse. SetArg has to come before
 * SetEnable, which does nothing without a model. The two shader pulses paint into a cover that
 * carries their shader, and drop it when their time is up. The flash writes into the property
 * block instead and runs until it is switched off.
 */
#include "effects/model/pulses.h"

#include <cmath>
#include <numbers>

#include "core/log/vlog.h"
#include "effects/model/fades.h"
#include "engine/application/time.h"
#include "engine/color.h"
#include "engine/object/describe.h"
#include "model/model_data.h"
#include "resources/shaders/shader_manager.h"

namespace client {
namespace {

constexpr float kPi = std::numbers::pi_v<float>;

}  // namespace

void ShaderPulse::SetEnable(bool on) {
    if (!model()) return;
    // Done for on and off alike: a restart takes fresh copies, and switching off brings the
    // model's own materials back.
    drop_cover();
    engine::Shader* const shader = on ? ShaderManager::Instance().FindShader(shaderName) : nullptr;
    // A missing shader or a model without materials ends the same way as switching off.
    if (!shader || !take_cover()) return set_enabled(false);
    for (const auto& material : cover_) {
        if (material) material->set_shader(shader);
    }
    // Before begin, so that the first step finds the fixed properties already set.
    set_first_values();
    begin();
}

void ShaderPulse::describe(engine::Describe<ShaderPulse>& c) { c.base<ModelEffect>(); }

// ---- Rim light ----

void BlinkObjectRimLight::SetArg(ModelData& model, const Arguments& arguments) {
    mModel = &model;
    args_ = arguments;
}

void BlinkObjectRimLight::set_first_values() const {
    paint(ShaderManager::RimPower, args_.rimPower);
}

bool BlinkObjectRimLight::show_on(ModelData&, Moment time) {
    // Half a sine wave: 0 at the start, 1 at half time, 0 at the end. At a quarter of the duration
    // the colour is about 71% of the way to dstColor. The clamp catches a sine that rounding puts
    // just below 0.
    const float height = engine::clamp01(std::sin(share(time.before, args_.duration) * kPi));
    paint(ShaderManager::RimColorId, engine::mix(args_.srcColor, args_.dstColor, height));
    return time.now < args_.duration;
}

void BlinkObjectRimLight::describe(engine::Describe<BlinkObjectRimLight>& c) {
    c.base<ShaderPulse>();
}

// ---- Back emission ----

void BackEmission::SetArg(ModelData& model, const Arguments& arguments) {
    mModel = &model;
    args_ = arguments;
}

void BackEmission::set_first_values() const {
    paint(ShaderManager::EColor, args_.eColor);
    paint(ShaderManager::EmissionHandle, args_.startV);
    paint(ShaderManager::Sharpen, 1.0f);
}

bool BackEmission::show_on(ModelData&, Moment time) {
    // Runs from -1 to 1, and the fourth power keeps the middle flat. With the default arguments,
    // at a quarter of the time it is -0.5, the rise is 0.9375 * 0.8 = 0.75, the emission 0.25 and
    // the sharpening 3.25.
    const float from_peak = 2 * share(time.now, args_.duration) - 1;
    const float rise = (1 - std::pow(from_peak, 4.0f)) * (args_.highV - args_.startV);
    paint(ShaderManager::EmissionHandle, args_.startV + rise);
    paint(ShaderManager::Sharpen, 1 + rise * args_.sharpenWeight);
    return time.now < args_.duration;
}

void BackEmission::describe(engine::Describe<BackEmission>& c) { c.base<ShaderPulse>(); }

// ---- Flash ----

void FlashObject::SetArg(ModelData& model, Color srcClr, Color dstClr, float per_second) {
    mModel = &model;
    srcColor = srcClr;
    dstColor = dstClr;
    frequency = std::max(0.0f, per_second);
    const Materials materials = model.GetCurrentMaterials();
    if (materials.empty() || !materials.front() ||
        !materials.front()->has_property(ShaderManager::ColorId)) {
        VLog::LogWarning("Material doesn't have _Color property, can't use flashobject component!");
        set_enabled(false);
    }
}

void FlashObject::SetEnable(bool on) {
    if (!model()) return;
    if (on) {
        // Asked again because switch_on calls this even after SetArg has found the property
        // missing.
        if (model()->MaterialHasProperty(ShaderManager::ColorId)) begin();
        return;
    }
    // While a fade runs, the colour is left to it.
    if (!ModelFade::runs_on(object())) model()->withdraw_value(ShaderManager::ColorId);
    set_enabled(false);
    // A second call does nothing until SetArg names a model again.
    mModel = nullptr;
}

bool FlashObject::show_on(ModelData&, Moment) {
    // Stays alive without writing, and so goes on by itself after the fade.
    if (ModelFade::runs_on(object())) return true;
    // After a day, a float can't tell one frame's seconds from the next any more.
    const auto phase = float(std::fmod(engine::Time::real() * frequency, 2));
    // The phase runs from 0 to 2, one full swing: 0.5 gives dstColor, 1.5 gives srcColor. At a
    // frequency of 2 that takes a second.
    const float height = engine::clamp01(std::sin(phase * kPi) * 0.5f + 0.5f);
    write(ShaderManager::ColorId, engine::mix(srcColor, dstColor, height));
    return true;
}

void FlashObject::describe(engine::Describe<FlashObject>& c) { c.base<ModelEffect>(); }

}  // namespace client
