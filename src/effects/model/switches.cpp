// The model's side of the effects on its own body: when it refuses, and what it hands over.

#include "core/log/vlog.h"
#include "effects/effects_of_model.h"
#include "effects/model/afterimages.h"
#include "effects/model/blinks.h"
#include "effects/model/fades.h"
#include "effects/model/gen_gu_light_fx.h"
#include "effects/model/pulses.h"
#include "effects/model/weapon_trail.h"
#include "engine/object/describe.h"
#include "model/model_data.h"
#include "resources/loading/sync_res_loader.h"
#include "resources/shaders/shader_manager.h"

namespace client {
namespace {

// Effects are components of the model's present object, so a model without an object, or with a
// new one, has none of the earlier effects.
template <typename Effect>
Effect* find(const ModelData& model) {
    const engine::SceneObject* const object = model.GetInstanceObj();
    return object ? object->component<Effect>() : nullptr;
}

// Uses the instance object unchecked when it has to add, so callers must have made sure that there
// is one.
template <typename Effect>
Effect& find_or_add(ModelData& model) {
    if (Effect* const known = find<Effect>(model)) return *known;
    Effect& added = *model.GetInstanceObj()->add_component<Effect>();
    // Done only when the effect is new. It is told whether the model is hidden at this moment,
    // since it wasn't there when that was decided.
    EffectsOfModel::of(model).adopt(added, model.hidden());
    return added;
}

// SetArg has to come first: the flash and the shader pulses ignore SetEnable while they have no
// model. A repeated call reuses the same component with the new arguments.
template <typename Effect, typename... Arguments>
void switch_on(ModelData& model, const Arguments&... arguments) {
    if (!model.IsInstanceObjValid() || !model.GetSingleRender()) return;
    Effect& effect = find_or_add<Effect>(model);
    effect.SetArg(model, arguments...);
    effect.SetEnable(true);
}

// A pulse shows on top of all else, so one at work during a fade would bring the model back: a fade
// ends those that run, and lets none begin. A baked figure has no shader to itself.
template <typename Pulse, typename... Arguments>
void pulse(ModelData& model, const Arguments&... arguments) {
    const engine::SceneObject* const object = model.GetInstanceObj();
    // The object is tested first, because runs_on takes a reference to it.
    if (!object || model.IsGPUSkinPlayerValid() || ModelFade::runs_on(*object)) return;
    switch_on<Pulse>(model, arguments...);
}

// The order matters: running pulses drop their covers, then the flash's colour is withdrawn, and
// only then does the fade receive its arguments, on a model that shows its own look.
template <typename Fade, typename... Arguments>
void fade(ModelData& model, Arguments&&... arguments) {
    // Asks for the base class and so reaches both the rim light and the back emission. A flash
    // isn't among them: it keeps running and holds back by itself.
    for (ShaderPulse* const pulse : model.GetInstanceObj()->components<ShaderPulse>()) {
        if (pulse->enabled()) pulse->SetEnable(false);
    }
    model.withdraw_value(ShaderManager::ColorId);  // a flash's
    // Forwarded so that the script's callback is moved on to the fade. There is no SetEnable here,
    // unlike in switch_on.
    find_or_add<Fade>(model).SetArg(model, std::forward<Arguments>(arguments)...);
}

// Hands its condition back, so that callers can test and warn in one line. The condition is the
// caller's choice: some accept a baked figure too, some don't.
bool supported(bool has_skin, std::string_view effect) {
    if (!has_skin) VLog::LogWarning("Null object or no SkinMeshRender, not support {0}!!!", effect);
    return has_skin;
}

// The parent is set before the position, so z counts along the bone's own axis and the point moves
// with the bone.
engine::Transform* point_on(engine::Transform& bone, std::string_view name, float z) {
    engine::Transform& point = engine::SceneObject::create(name)->transform();
    point.set_parent(&bone, false);
    point.set_local_position({0, 0, z});
    return &point;
}

}  // namespace

void ModelData::OpenWeaponTrail() {
    if (!has_object_for("OpenWeaponTrail")) return;
    // A trail that exists is only activated again; its points and its material are made once.
    if (auto* const trail = find<WeaponTrail>(*this)) return trail->Activate();

    engine::Texture* const texture = SyncResLoader::LoadTexture("textures/slash01.png");
    engine::Transform* const bone = GetBoneByName("Bip_Prop1");
    // Both are checked before the component is added. After a failure there is no half-made trail
    // to be found, and the next call tries again. If both are missing, the warning names the
    // texture.
    if (!texture || !bone) {
        return VLog::LogWarning("Invalid {0}, OpenWeaponTrail failed, sceneKey = {1}",
                                texture ? "bone Bip_Prop1" : "texture slash01", GetSceneKey());
    }
    WeaponTrail& trail = find_or_add<WeaponTrail>(*this);
    trail.PointStart = point_on(*bone, "startP", 0);
    // The trail's edge reaches from the bone to 1.2 units along its z axis.
    trail.PointEnd = point_on(*bone, "endP", 1.2f);
    trail.MyMaterial = engine::make<engine::Material>(
        ShaderManager::Instance().FindShader("V/Particles/Additive"));
    trail.MyMaterial->set_main_texture(texture);
    // Last, when the points and the material are in place.
    trail.Activate();
}

void ModelData::CloseWeaponTrail() {
    // The component stays, so that OpenWeaponTrail can take the short way next time.
    if (auto* const trail = find<WeaponTrail>(*this)) trail->Deactivate();
}

// ---- Materials ----

void ModelData::SetBlinkEffect(float duration, float toIntensity) {
    switch_on<BlinkObject>(*this, duration, toIntensity);
}

void ModelData::SetBlinkEffectUseCustomFrame() { switch_on<BlinkObjectCustomFrame>(*this); }

void ModelData::SetBlinkEffectRimLight(float duration, float rimPower, Color srcColor,
                                       Color dstColor) {
    // The values fill the struct by position, so their order must follow the fields of
    // BlinkObjectRimLight::Arguments. Swapping the two floats or the two colours would still
    // compile.
    pulse<BlinkObjectRimLight>(
        *this, BlinkObjectRimLight::Arguments{duration, rimPower, srcColor, dstColor});
}

void ModelData::SetBackEmissionEffect(float duration, float startV, float highV,
                                      float sharpenWeight, Color eColor) {
    // By position again: the four floats must keep the order of BackEmission::Arguments.
    pulse<BackEmission>(*this,
                        BackEmission::Arguments{duration, startV, highV, sharpenWeight, eColor});
}

void ModelData::OpenFlashEffect(Color srcClr, Color dstClr, float frequency) {
    // Needs a skinned renderer; a figure that only has a GPU skin player is refused with a
    // warning.
    if (!supported(IsSkinRenderValid(), "FlashEffect")) return;
    switch_on<FlashObject>(*this, srcClr, dstClr, frequency);
}

void ModelData::CloseFlashEffect() {
    // Looks the flash up without adding one, so closing what was never opened does nothing.
    if (auto* const flash = find<FlashObject>(*this)) flash->SetEnable(false);
}

void ModelData::SetFadeOutEffect(float beginAlpha, float endAlpha, float duration,
                                 LuaFunction callBack) {
    // A baked figure can fade out as well. When the call is refused, callBack is dropped without
    // being called, so a script can't rely on it to go on.
    if (!supported(IsSkinRenderValid() || IsGPUSkinPlayerValid(), "FadeOutEffect")) return;
    fade<FadeOutObject>(*this, beginAlpha, endAlpha, duration, std::move(callBack));
}

void ModelData::SetWaveFadeEffect(float wavePower, float waveFreq, float duration,
                                  LuaFunction callBack) {
    // Stricter than SetFadeOutEffect: a GPU skin player alone isn't enough.
    if (!supported(IsSkinRenderValid(), "WaveFadeEffect")) return;
    fade<WaveFadeObject>(*this, wavePower, waveFreq, duration, std::move(callBack));
}

void ModelData::SetDynamicDissloveEffect(float speed, float startValue, float endValue,
                                         engine::Vector4 zeroPos, const std::string& matBundlePath,
                                         LuaFunction callBack) {
    // Accepts the same figures as SetFadeOutEffect, and a refusal likewise drops callBack.
    if (!supported(IsSkinRenderValid() || IsGPUSkinPlayerValid(), "DynamicDissloveEffect")) return;
    fade<DynamicDisslove>(*this, speed, startValue, endValue, zeroPos, matBundlePath,
                          std::move(callBack));
}

// ---- Afterimages ----

void ModelData::OpenMotionGhost(bool useSoulModel, Color color, float sampleTime, float maxCount,
                                float closeDelay) {
    if (!has_object_for("OpenMotionGhost")) return;
    MotionGhost2& ghosts = find_or_add<MotionGhost2>(*this);
    // Set before Open, also when the component is already there, so a second call opens with the
    // new values.
    ghosts.SetArg(*this, useSoulModel, color, sampleTime, maxCount, closeDelay);
    ghosts.Open();
}

void ModelData::CloseMotionGhost() {
    // Leaves the component on the object for the next opening.
    if (auto* const ghosts = find<MotionGhost2>(*this)) ghosts->Close();
}

void ModelData::OpenSkillGhost(float alpha, int maxCount, float lifeTime, float fadeOutTime,
                               float intervalTime, float intervalDis) {
    if (!has_object_for("OpenSkillGhost")) return;
    SkillGhost& ghosts = find_or_add<SkillGhost>(*this);
    // The braces fill the arguments by position; the last four are all floats, so a changed order
    // would go unnoticed.
    ghosts.SetArg(*this, {alpha, maxCount, lifeTime, fadeOutTime, intervalTime, intervalDis});
    ghosts.Open();
}

// ---- Lights on bones ----

void ModelData::OpenGenGuSystem(Text boneNameStr, Text unactiveFx, Text activeFx, Text prepareFx,
                                Text lightFx, Text lineFx, float lineWidth, int level,
                                int maxLevel) {
    if (!has_object_for("OpenGenGuSystem")) return;
    // SetArg builds the points at once, so no call to open follows, and a repeated call replaces
    // them. The effect names go by position: activeFx stands before prepareFx, as in
    // GenGuLightFx::Arguments, though the states are numbered the other way round.
    find_or_add<GenGuLightFx>(*this).SetArg(this, {boneNameStr, unactiveFx, activeFx, prepareFx,
                                                   lightFx, lineFx, lineWidth, level, maxLevel});
}

void ModelData::LightenByLevel(int level) {
    // Without an earlier OpenGenGuSystem the level is dropped, not remembered for later.
    if (auto* const lights = find<GenGuLightFx>(*this)) lights->LightenByLevel(level);
}

// Destroys the component where the other closing calls only stop theirs. A later LightenByLevel
// finds nothing, and opening again adds a new one.
void ModelData::CloseGenGuSystem() { destroy_now(find<GenGuLightFx>(*this)); }

void ModelData::describe_switches(engine::Describe<ModelData>& c) {
    using Self = ModelData;
    // The quoted names, spelling included, are what scripts call, so changing one breaks them. The
    // second text lists the parameters in the order of the declaration and should change together
    // with it.
    c.function<&Self::OpenWeaponTrail>("OpenWeaponTrail")
        .function<&Self::CloseWeaponTrail>("CloseWeaponTrail")
        .function<&Self::SetBlinkEffect>("SetBlinkEffect", "duration, toIntensity")
        .function<&Self::SetBlinkEffectUseCustomFrame>("SetBlinkEffectUseCustomFrame")
        .function<&Self::SetBlinkEffectRimLight>("SetBlinkEffectRimLight",
                                                 "duration, rimPower, srcColor, dstColor")
        .function<&Self::SetBackEmissionEffect>("SetBackEmissionEffect",
                                                "duration, startV, highV, sharpenWeight, eColor")
        .function<&Self::OpenFlashEffect>("OpenFlashEffect", "srcClr, dstClr, frequency")
        .function<&Self::CloseFlashEffect>("CloseFlashEffect")
        .function<&Self::SetFadeOutEffect>("SetFadeOutEffect",
                                           "beginAlpha, endAlpha, duration, callBack()")
        .function<&Self::SetWaveFadeEffect>("SetWaveFadeEffect",
                                            "wavePower, waveFreq, duration, callBack()")
        .function<&Self::SetDynamicDissloveEffect>(
            "SetDynamicDissloveEffect",
            "speed, startValue, endValue, zeroPos, matBundlePath, callBack()")
        .function<&Self::OpenMotionGhost>("OpenMotionGhost",
                                          "useSoulModel, color, sampleTime, maxCount, closeDelay")
        .function<&Self::CloseMotionGhost>("CloseMotionGhost")
        .function<&Self::OpenSkillGhost>(
            "OpenSkillGhost", "alpha, maxCount, lifeTime, fadeOutTime, intervalTime, intervalDis")
        .function<&Self::OpenGenGuSystem>("OpenGenGuSystem",
                                          "boneNameStr, unactiveFx, activeFx, prepareFx, lightFx, "
                                          "lineFx, lineWidth, level, maxLevel")
        .function<&Self::LightenByLevel>("LightenByLevel", "level")
        .function<&Self::CloseGenGuSystem>("CloseGenGuSystem");
}

}  // namespace client
