/*
 * Keeps the look of a scene and writes it to the global shader values. `awake` pads the fog lists,
 * picks the quality level, publishes the values and makes this the current instance; after that,
 * `update` merely advances a clock for shaders. The level, from 0 to 3, chooses the fog, the
 * shader limit and the objects that show. After fields have been changed directly, `AllSet`
 * derives the dependent values and publishes again, while `set_Level` applies what goes by the
 * level.
 */
#include "render/lighting/shader_global_ctrl.h"

#include <algorithm>

#include "engine/application/time.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/graphics/textures/cube_map.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "render/lighting/light_colors.h"
#include "render/lighting/light_probe_utility.h"
#include "render/lighting/v_light_manager.h"
#include "render/stack/sky_base.h"

namespace client {
namespace {

using engine::shader_globals;
using engine::Vector4;
using ProfilerLevel = ShaderGlobalCtrl::ProfilerLevel;
using V = ShaderGlobalValues;

// The number of quality levels. Fog lists are padded to at least this length, and there is one
// list of cull distances for each.
constexpr std::size_t kLevels = 4;
constexpr float kTimeRound = 1000;
const engine::Property kGlobalTime = "_GlobalTime";

engine::Ref<ShaderGlobalCtrl> current;

// Brings a number from outside into range: -1 becomes 0 and 7 becomes 3.
ProfilerLevel level_near(int level) { return ProfilerLevel(std::clamp(level, 0, 3)); }

// A list that is too short for the level gives 0 instead of being read past its end.
float of_level(const std::vector<float>& values, ProfilerLevel level) {
    return std::size_t(level) < values.size() ? values[std::size_t(level)] : 0;
}

}  // namespace

const engine::Reset ShaderGlobalCtrl::reset_{current};

ShaderGlobalCtrl::ShaderGlobalCtrl() = default;
ShaderGlobalCtrl::~ShaderGlobalCtrl() = default;

ShaderGlobalCtrl* ShaderGlobalCtrl::Instance() { return current.get(); }

void ShaderGlobalCtrl::awake() {
    for (Floats* fog :
         {&fogStarts, &fogEnds, &fogWeights, &fogHeights, &fogHeightWeights, &fogDistanceWeights}) {
        // Pads with zeros up to four entries. Longer lists keep what they have.
        fog->resize(std::max(fog->size(), kLevels));
    }
    time = float(engine::Time::real());
    // Has to be set before `AllSet`, which decides by `mLevel` which objects show.
    mLevel = level_near(HardWareLevel);
    AllSet();
    publish_all();  // also what scripts may have set in its place since
    current = this;
    set(&V::mOpenFlow, false);
}

void ShaderGlobalCtrl::update() {
    time += engine::Time::delta();
    // Keeps the number small, since a float's steps grow coarser as it grows: 1000.02 becomes
    // 0.02. It takes off one round a frame, so a clock that starts at 2500 is below 1000 after two
    // frames.
    if (time > kTimeRound) time -= kTimeRound;
    shader_globals().set(kGlobalTime, time);
}

void ShaderGlobalCtrl::set_Level(int level) {
    mLevel = level_near(level);
    // Writes the clamped level back, because `AllSet` reads its level from this field. Otherwise a
    // later `AllSet` would bring back the fog of the old level.
    HardWareLevel = Level();
    SetLevel();
}

// Applies `mLevel` as it stands and doesn't look at `HardWareLevel`. A new level therefore goes
// through `set_Level`, which updates both.
void ShaderGlobalCtrl::SetLevel() {
    VLightManager::SetLevel(Level());
    use_fog_of(mLevel);
    // The index isn't checked here, so `shaderLod` needs an entry for each of the four levels.
    shader_globals().max_level = shaderLod[std::size_t(mLevel)];
    show_objects_of_level();
}

// Leaves out `gFogWeight`, which `AllSet` picks by level: a change of level alone keeps the
// weight.
void ShaderGlobalCtrl::use_fog_of(ProfilerLevel level) {
    set(&V::gFogStart, of_level(fogStarts, level));
    set(&V::gFogEnd, of_level(fogEnds, level));
    set(&V::gFogHeight, of_level(fogHeights, level));
    set(&V::gFogHeighWeight, of_level(fogHeightWeights, level));
    set(&V::gFogDistanceWeight, of_level(fogDistanceWeights, level));
}

void ShaderGlobalCtrl::show_objects_of_level() {
    // Low hides both objects, Mid shows this one and hides the next, High and Movie show both.
    // Either may be absent.
    if (mLowNoShow) mLowNoShow->set_active(mLevel > ProfilerLevel::Low);
    if (mLowAndMiddleNoShow) mLowAndMiddleNoShow->set_active(mLevel > ProfilerLevel::Mid);
}

// Safe to repeat after changing fields, with two things to know: it overwrites the values that it
// derives, and it leaves the shader limit and the level of `VLightManager` to `SetLevel`.
void ShaderGlobalCtrl::AllSet() {
    const ProfilerLevel level = level_near(HardWareLevel);
    // Models take over the scene's time light, so a colour or intensity set for them alone is lost
    // here.
    gModelTimeLightColor = gTimeLightColor;
    gModelTimeLightIntensity = gTimeLightIntensity;
    gFogWeight = of_level(fogWeights, level);
    use_fog_of(level);
    // Comes after the assignments above, so that `gFogWeight` and `gModelTimeLightColor` go out
    // with their new values.
    publish(&V::mOpenFog, &V::glightAmbientColor, &V::gFogColor, &V::gFogWeight,
            &V::gSceneSpecularLightDir, &V::gSceneSpecularLightDir2, &V::gModelAmbientColor,
            &V::gMainLightDir, &V::gMainLightColor, &V::gTimeLightColor, &V::gModelTimeLightColor,
            &V::gShadowColor, &V::gSceneLightColorIntensity, &V::gSpecularLightColor,
            &V::mBakedShadowColor);
    UpdateGradientAmbient();
    show_objects_of_level();
    publish(&V::gSHWeight, &V::gCameraLightColor, &V::envRimColor, &V::gOutline, &V::gOutlineColor,
            &V::sceneHighLightColor, &V::sceneShadowColor, &V::gSceneAmbientColor);

    // No property writes these names.
    engine::ShaderGlobals& globals = shader_globals();
    globals.set("_GlobalFogHeight", gFogHeight);
    globals.set("_GlobalCameraLightDir", Vector4(gCameraLightDir, 0));
    globals.set("_SceneRampThreshold", gSceneRampThreshold);
    globals.set("_SceneRampSmooth", gSceneRampSmooth);
}

void ShaderGlobalCtrl::UpdateGradientAmbient() {
    // `tuple_cat` turns the returned array into a tuple, which `tie` can take apart. The names
    // must follow the array's order: A for red, green and blue, B likewise, then C. The call has
    // already published the vectors, and these fields keep a copy for scripts.
    std::tie(modelKovraSHAr, modelKovraSHAg, modelKovraSHAb, modelKovraSHBr, modelKovraSHBg,
             modelKovraSHBb, modelKovraSHC) =
        std::tuple_cat(LightProbeUtility::SetGradientAmbientSHCoefficients(
            gModelSkyColor, gModelEquatorColor, gModelGroundColor, gModelSkyColorIntensity,
            gModelEquatorColorIntensity, gModelGroundColorIntensity));
}

void ShaderGlobalCtrl::SetGlobalCubeMap(engine::CubeMap* map) {
    shader_globals().set("_GlobalModelCubemap", map);
}

void ShaderGlobalCtrl::CloseHDRandLinear() {
    HDROpen = openPPSBloom = false;
    set(&V::mOpenLut, false);
    set(&V::mOpenLinear, false);
}

ShaderGlobalCtrl::Floats* ShaderGlobalCtrl::cull_distances(int level) {
    Floats* const all[] = {&layerCullDistance0, &layerCullDistance1, &layerCullDistance2,
                           &layerCullDistance3};
    // The cast makes a negative level huge, so one comparison covers both ends: -1 and 4 both give
    // null.
    return std::size_t(level) < kLevels ? all[level] : nullptr;
}

const ShaderGlobalCtrl::Floats& ShaderGlobalCtrl::GetLayerCullDistanceByLevel(int level) {
    const Floats* const distances = cull_distances(level);
    // An unknown level falls back to the distances of level 0. The result refers to the kept list
    // itself, so a later change of that list shows through it.
    return distances ? *distances : layerCullDistance0;
}

void ShaderGlobalCtrl::SetLayerCullDistanceByLevel(int level, Floats distances) {
    // Here an unknown level changes nothing, unlike in the getter: falling back would overwrite
    // the distances of level 0.
    if (Floats* const kept = cull_distances(level)) *kept = std::move(distances);
}

// Writes a neutral look straight into the global values. This object's fields stay as they are, so
// publishing them again replaces whatever names the two share.
void ShaderGlobalCtrl::InitEditorEnv() {
    constexpr Color kGray{0.5f, 0.5f, 0.5f, 1};
    // Directions and plain numbers are in this table too, held as colours because a colour is
    // simply four numbers.
    constexpr std::pair<const char*, Color> kNeutral[] = {
        {"_GlobalLightAmbientColor", kGray},
        {"_GlobalFogColor", kBlack},
        {"_GlobalSceneSpecularLight", kWhite},
        {"_GlobalSceneSpecularLight2", kWhite},
        {"_GlobalModelAmbientColor", kGray},
        {"_GlobalMainLightDir", {1, 1, 1, 0}},
        {"_GlobalMainLightColorLinear", kWhite},
        {"_GlobalMainLightColor", {0.01f, 0.01f, 0.01f, 1}},
        {"_GlobalCameraLightColorLinear", kGray},
        {"_GlobalTimeLightColor", kWhite},
        {"_GlobalModelTimeLightColor", kWhite},
        {"_SceneShadowColor", kBlack},
        {"_SceneLightColorIntensity", {1, 0, 0, 0}},
        {"_GlobalSpecularLightColor", kGray},
        {"_VBakedShadowColor", kBlack},
    };
    // Just the sky adds light, 0.1 * 0.2 = 0.02 a channel, as the other two are black. The
    // returned vectors are dropped, so the `modelKovra` fields keep their values, but later calls
    // of `SetSHCoefficients` do use this gradient.
    LightProbeUtility::SetGradientAmbientSHCoefficients({0.1f, 0.1f, 0.1f, 1}, kBlack, kBlack, 0.2f,
                                                        0.2f, 0.2f);
    for (const auto& [name, value] : kNeutral) shader_globals().set(name, value);
}

// Two of the functions for scripts don't depend on the object's state. `GammaToLinearSpace` just
// converts its argument, a grey of 0.5 becoming about 0.215, and `ProjectNeedHDRandLinear` answers
// true even after `CloseHDRandLinear`.
void ShaderGlobalCtrl::describe(engine::Describe<ShaderGlobalCtrl>& c) {
    using S = ShaderGlobalCtrl;
    c.base<Component>()
        .enumeration<ProfilerLevel>("ProfilerLevel", {{"Low", ProfilerLevel::Low},
                                                      {"Mid", ProfilerLevel::Mid},
                                                      {"High", ProfilerLevel::High},
                                                      {"Movie", ProfilerLevel::Movie}})
        .stored<&S::fogWeights>("fogWeights")
        .stored<&S::gCameraLightDir>("gCameraLightDir")
        .stored<&S::gCameraLightColorLow>("gCameraLightColorLow")
        .stored<&S::mOpenSpecular>("mOpenSpecular")
        .property<&S::Instance>("Instance")
        .property<&S::HardWareLevel>("HardWareLevel")
        .property<&S::shaderLod>("shaderLod")
        .property<&S::Level, &S::set_Level>("Level")
        .property<&S::mSkyboxBlend>("mSkyboxBlend")
        .property<&S::modelKovraSHAr>("modelKovraSHAr")
        .property<&S::modelKovraSHAg>("modelKovraSHAg")
        .property<&S::modelKovraSHAb>("modelKovraSHAb")
        .property<&S::modelKovraSHBr>("modelKovraSHBr")
        .property<&S::modelKovraSHBg>("modelKovraSHBg")
        .property<&S::modelKovraSHBb>("modelKovraSHBb")
        .property<&S::modelKovraSHC>("modelKovraSHC")
        .function<&S::SetLevel>("SetLevel")
        .function<&S::AllSet>("AllSet")
        .function<&S::UpdateGradientAmbient>("UpdateGradientAmbient")
        .function<&S::SetFogEnd_Start_T>("SetFogEnd_Start_T")
        .function<&S::GetLayerCullDistanceByLevel>("GetLayerCullDistanceByLevel", "level")
        .function<&S::SetLayerCullDistanceByLevel>("SetLayerCullDistanceByLevel",
                                                   "level, distances")
        .function<[](S&, Color gamma) { return linear_color(gamma); }>("GammaToLinearSpace",
                                                                       "gamma")
        .function<&S::SetGlobalCubeMap>("SetGlobalCubeMap", "map")
        .function<[](S&) { return true; }>("ProjectNeedHDRandLinear")
        .function<&S::CloseHDRandLinear>("CloseHDRandLinear")
        .function<&S::InitEditorEnv>("InitEditorEnv");
    describe_values(c);
    c.setting<&S::fogStarts>("fogStarts")
        .setting<&S::fogEnds>("fogEnds")
        .setting<&S::fogHeights>("fogHeights")
        .setting<&S::fogHeightWeights>("fogHeightWeights")
        .setting<&S::fogDistanceWeights>("fogDistanceWeights")
        .setting<&S::mLowNoShow>("mLowNoShow")
        .setting<&S::mLowAndMiddleNoShow>("mLowAndMiddleNoShow")
        .setting<&S::sunIntensitys>("sunIntensitys")
        .setting<&S::sunColors>("sunColors")
        .setting<&S::fogColors>("fogColors")
        .setting<&S::skyboxBlends>("skyboxBlends")
        .setting<&S::layerCullDistance0>("layerCullDistance0")
        .setting<&S::layerCullDistance1>("layerCullDistance1")
        .setting<&S::layerCullDistance2>("layerCullDistance2")
        .setting<&S::layerCullDistance3>("layerCullDistance3")
        .setting<&S::mSkyDynamic>("mSkyDynamic")
        .setting<&S::mSkyStatic>("mSkyStatic")
        .setting<&S::mSkyMgr>("mSkyMgr")
        .setting<&S::sceneSpecularLight>("sceneSpecularLight")
        .setting<&S::sceneSpecularLight2>("sceneSpecularLight2")
        .setting<&S::mainLight>("mainLight")
        .setting<&S::HDROpen>("HDROpen")
        .setting<&S::openPPSBloom>("openPPSBloom")
        .setting<&S::intensity>("intensity")
        .setting<&S::threshold>("threshold")
        .setting<&S::softKnee>("softKnee")
        .setting<&S::diffusion>("diffusion")
        .setting<&S::anamorphicRatio>("anamorphicRatio");
}

}  // namespace client
