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

engine::PropertyBlock without(const engine::PropertyBlock& block, engine::Property unwanted) {
    engine::PropertyBlock rest;
    for (const auto& [property, value] : block.entries()) {
        if (&value == block.find(unwanted)) continue;
        value.is_texture() ? rest.put(property, value.texture()) : rest.put(property, value.rows());
    }
    return rest;
}

}  // namespace

void ShaderPulse::SetEnable(bool on) {
    ModelData* const shown = model();
    if (!shown) return;
    if (!on) {
        if (shown->GetCurrentShaderName() == shaderName) shown->SetNormalEffect();
        return set_enabled(false);
    }
    engine::Shader* const shader = ShaderManager::Instance().FindShader(shaderName);
    if (!shader) return set_enabled(false);
    shown->TrySaveRawMats();  // or an unskinned model would take this look for its normal one
    shown->ChangeMaterialShader(shader);
    set_first_values(*shown);
    begin();
}

void ShaderPulse::describe(engine::Describe<ShaderPulse>& c) { c.base<ModelEffect>(); }

// ---- Rim light ----

void BlinkObjectRimLight::SetArg(ModelData& model, const Arguments& arguments) {
    mModel = &model;
    args_ = arguments;
}

void BlinkObjectRimLight::set_first_values(ModelData& model) const {
    model.ChangeMaterialFloat(ShaderManager::RimPower, number(args_.rimPower));
}

bool BlinkObjectRimLight::show_on(ModelData&, Moment time) {
    const float height = engine::clamp01(std::sin(share(time.before, args_.duration) * kPi));
    write(ShaderManager::RimColorId, engine::mix(args_.srcColor, args_.dstColor, height));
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

void BackEmission::set_first_values(ModelData& model) const {
    model.ChangeMaterialColor(ShaderManager::EColor, number(args_.eColor));
    model.ChangeMaterialFloat(ShaderManager::EmissionHandle, number(args_.startV));
    model.ChangeMaterialFloat(ShaderManager::Sharpen, 1);
}

bool BackEmission::show_on(ModelData&, Moment time) {
    const float from_peak = 2 * share(time.now, args_.duration) - 1;
    const float rise = (1 - std::pow(from_peak, 4.0f)) * (args_.highV - args_.startV);
    write(ShaderManager::EmissionHandle, args_.startV + rise);
    write(ShaderManager::Sharpen, 1 + rise * args_.sharpenWeight);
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
        if (model()->MaterialHasProperty(ShaderManager::ColorId)) begin();
        return;
    }
    withdraw(*model());
    set_enabled(false);
    mModel = nullptr;
}

// Left in the block, even the raw colour would hide every fade.
void FlashObject::withdraw(ModelData& model) {
    engine::PropertyBlock& block = model.GetRenderPropertyBlock();
    if (!block.find(ShaderManager::ColorId)) return;
    block = without(block, ShaderManager::ColorId);
    model.SetRenderPropertyBlock();
}

bool FlashObject::show_on(ModelData& model, Moment) {
    if (ModelFade::runs_on(object())) {
        withdraw(model);
        return true;
    }
    // After a day, a float can't tell one frame's seconds from the next any more.
    const auto phase = float(std::fmod(engine::Time::real() * frequency, 2));
    const float height = engine::clamp01(std::sin(phase * kPi) * 0.5f + 0.5f);
    write(ShaderManager::ColorId, engine::mix(srcColor, dstColor, height));
    return true;
}

void FlashObject::describe(engine::Describe<FlashObject>& c) { c.base<ModelEffect>(); }

}  // namespace client
