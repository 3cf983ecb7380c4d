/*
 * Makes a model vanish by lowering the alpha of copied materials or by moving a dissolve value.
 * Each SetArg stores the model and its settings, prepares the materials and calls begin with the
 * callback; show_on then advances the effect until it returns false. The two alpha fades work on
 * cover_, the copies that take_cover provides, while dissolving installs new materials on the
 * model itself. Clear undoes the cover and the colour and drops the callback, so it must not run
 * before a callback that is still wanted.
 */
#include "effects/model/fades.h"

#include <algorithm>
#include <cmath>

#include "engine/finite.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "model/anim/gpu_skinning_player.h"
#include "model/model_data.h"
#include "resources/loading/sync_res_loader.h"
#include "resources/shaders/shader_manager.h"

namespace client {
namespace {

using engine::Material;

const engine::Property _WavePowerId{"_WavePower"};
const engine::Property _WaveFreqId{"_WaveFreq"};

}  // namespace

// Counts a fade of whichever kind on this very object, but not one that is switched off.
bool ModelFade::runs_on(const engine::SceneObject& object) {
    return std::ranges::any_of(object.all_components(), [](engine::Component* part) {
        return part->enabled() && engine::as<ModelFade>(part);
    });
}

// A dye stands in the property block, which goes before the materials.
void ModelFade::show_alpha(float alpha) const {
    // Each material gets its alpha in one property, with the tint as the second choice; one that
    // has neither is left as it is.
    for (const auto& material : cover_) {
        if (material && material->has_property(ShaderManager::ColorId)) {
            set_alpha(*material, ShaderManager::ColorId, alpha);
        } else if (material && material->has_property(ShaderManager::TintColorId)) {
            set_alpha(*material, ShaderManager::TintColorId, alpha);
        }
    }
    const ModelData* const on = model();
    if (!on || !on->own_values().find(ShaderManager::ColorId)) return;
    // Changes just the alpha, so the dye keeps its hue while it fades along with the materials.
    Color dye = on->own_values().get<Color>(ShaderManager::ColorId);
    dye.a = engine::clamp01(alpha);
    write(ShaderManager::ColorId, dye);
}

void ModelFade::Clear() {
    // The model is let go after the cover and the colour, because withdrawing the colour still
    // needs it.
    drop_cover();
    if (ModelData* const on = model()) on->withdraw_value(ShaderManager::ColorId);
    mModel = nullptr;
    drop_callback();
}

// Not `end`: on an object that is switched off it may have begun without ever waking.
void ModelFade::dismantle() {
    Clear();
    ModelEffect::dismantle();
}

void ModelFade::describe(engine::Describe<ModelFade>& c) { c.base<ModelEffect>(); }

// ---- Fading ----

void FadeOutObject::SetArg(ModelData& model, float beginAlpha, float endAlpha, float duration,
                           engine::LuaFunction callBack) {
    mModel = &model;
    mBeginAlpha = beginAlpha;
    mEndAlpha = endAlpha;
    mDuration = duration;
    // Without a cover nothing begins, and the callback is not kept.
    if (!take_cover()) return set_enabled(false);
    for (const auto& material : cover_) {
        if (!material || !material->has_property(ShaderManager::ColorId)) continue;
        material->set_shader(ShaderManager::Instance().GetTransparentVersion(material->shader()));
    }
    // Sets the first alpha at once instead of leaving it to the first show_on.
    show_alpha(beginAlpha);
    begin(std::move(callBack));
}

bool FadeOutObject::show_on(ModelData&, Moment time) {
    // Written so that a duration of 0, below 0 or NaN ends the fade before share is asked for.
    // From 1 to 0, a share of 0.25 gives an alpha of 0.75.
    if (!(time.now < mDuration)) return false;
    show_alpha(std::lerp(mBeginAlpha, mEndAlpha, share(time.now, mDuration)));
    return true;
}

void FadeOutObject::describe(engine::Describe<FadeOutObject>& c) { c.base<ModelFade>(); }

// ---- Wavering ----

void WaveFadeObject::SetArg(ModelData& model, float wavePower, float waveFreq, float duration,
                            engine::LuaFunction callBack) {
    mModel = &model;
    mDuration = duration;
    engine::Shader* const shader = ShaderManager::Instance().FindShader("V/ModelEffect/ModelWave");
    // The cover is taken even when the shader is missing. In either case begin follows, so the
    // time runs and the callback still has its turn.
    if (take_cover() && shader) {
        for (const auto& material : cover_) {
            if (material) material->set_shader(shader);
        }
        paint(_WavePowerId, wavePower);
        paint(_WaveFreqId, waveFreq);
    }
    begin(std::move(callBack));
}

bool WaveFadeObject::show_on(ModelData&, Moment time) {
    // Writes before it checks the time, so the call that ends the fade still sets an alpha.
    show_alpha(1 - share(time.now, mDuration));
    return mDuration > 0 && time.now <= mDuration;
}

void WaveFadeObject::describe(engine::Describe<WaveFadeObject>& c) { c.base<ModelFade>(); }

// ---- Dissolving ----

void DynamicDisslove::SetArg(ModelData& model, float speed, float startValue, float endValue,
                             engine::Vector4 zeroPos, const std::string& matBundlePath,
                             engine::LuaFunction callBack) {
    mModel = &model;
    dissloveSpeed = number(speed);
    curDisslove = number(startValue);
    endDisslove = number(endValue);
    // If the material can't be loaded the model keeps its own, but the value still runs to its end
    // and the callback is kept.
    if (const Material* pattern = SyncResLoader::LoadMaterialFromBundle(matBundlePath, false)) {
        install(model, *pattern,
                {number(zeroPos.x), number(zeroPos.y), number(zeroPos.z), number(zeroPos.w)});
    }
    write(ShaderManager::DissloveId, curDisslove);  // the block may still hold an earlier one's
    begin(std::move(callBack));
}

void DynamicDisslove::install(ModelData& model, const Material& pattern,
                              engine::Vector4 zeroPos) const {
    // Every replacement is a separate copy of the pattern that takes over the main texture of the
    // old material, so the model keeps its picture while it dissolves.
    const auto in_place_of = [&](const Material* old) {
        auto* const material = engine::make<Material>(&pattern);
        if (old) material->set_main_texture(old->main_texture());
        material->set(ShaderManager::DissloveId, curDisslove);
        material->set(ShaderManager::ZeroPosId, zeroPos);
        return material;
    };
    // Without a GPU player each material is replaced one for one. With one, a single material
    // takes the place of its current one, under a shader for GPU skinning; a player that already
    // uses an extended material is left alone.
    GPUSkinningPlayer* const player = model.gpu_player();
    if (!player) {
        Materials materials = model.GetCopyMaterials();
        for (auto& material : materials) material = in_place_of(material.get());
        model.SetCurrentMaterials(std::move(materials));
    } else if (!player->isUseExtend()) {
        Material* const material = in_place_of(player->GetCurrentMaterial());
        material->set_shader(ShaderManager::Instance().FindShader(
            "GPUSkinning/GPUSkinning_Unlit_Skin2DynamicDissloveStone"));
        material->set_keyword("ROOTOFF_BLENDOFF", true);
        player->ReplaceExtendMat(material);
    }
}

bool DynamicDisslove::IsFinished() const {
    // The sign of the speed tells which side of the end counts as past it. Reaching the end
    // exactly is not enough.
    return dissloveSpeed > 0 ? curDisslove > endDisslove : curDisslove < endDisslove;
}

bool DynamicDisslove::show_on(ModelData&, Moment) {
    // Steps before it tests: from 0 to 1 at a speed of 0.25, the calls write 0.25, 0.5, 0.75 and
    // 1, and the fifth ends at 1.25 without writing it.
    curDisslove += dissloveSpeed;
    if (IsFinished()) return false;
    write(ShaderManager::DissloveId, curDisslove);
    return true;
}

void DynamicDisslove::describe(engine::Describe<DynamicDisslove>& c) { c.base<ModelFade>(); }

}  // namespace client
