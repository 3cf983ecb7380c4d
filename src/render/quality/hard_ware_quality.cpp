/*
 * Holds what is known of the device and the quality level chosen for it, and passes that level on
 * to the rest of the rendering. `Init` copies the device's facts into static fields, which the
 * printing and texture queries read, so it has to come before them. `SetPlayerQualityLevel` stores
 * the level and applies it to engine, shaders and lights. `SupportAnimationInstance` asks the
 * device itself and, if needed, runs a drawing test, then keeps its answer.
 */
#include "render/quality/hard_ware_quality.h"

#include <algorithm>
#include <array>
#include <optional>
#include <string_view>

#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "core/text/text.h"
#include "core/z_client_proxy.h"
#include "engine/application/device.h"
#include "engine/application/quality.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/object/describe.h"
#include "engine/physics/physics.h"
#include "platform/activity_helper.h"
#include "render/lighting/shader_global_ctrl.h"
#include "render/lighting/v_light_manager.h"
#include "render/quality/check_support_vert_tex_2d_lod.h"

namespace client {
namespace {

using Level = HardWareQuality::QualityLevelType;

// Indexed by the level's number, so the order must stay that of `QualityLevelType`.
constexpr std::array<std::string_view, 4> kLevelNames = {"Low", "Medium", "High", "Movie"};

// Pulls a number beyond either end to the nearest level: anything under `Low` becomes `Low`,
// anything over `Movie` becomes `Movie`. The setters rely on this when they use the level as an
// index.
Level nearest_level(int level) {
    return static_cast<Level>(std::clamp<int>(level, Level::Low, Level::Movie));
}

constexpr std::string_view kProcessor = "This Device's cpuName = {0}, devcieModel = {1}";
constexpr std::string_view kSpeed =
    "processorCount = {0}, cpuCores = {1}, processorFreq = {2:f2}(MHz)";
constexpr std::string_view kMemory = "systemMemorySize = {0}, graphicsMemorySize = {1}";

// Empty until `SupportAnimationInstance` is first asked.
std::optional<bool> decided;  // whether models are animated on the graphics processor

}  // namespace

// `isMetalGraphicAPI` needs its place in this list, since `Init` can turn it on but never off.
// `decided` is here because it would otherwise outlive the facts and the switch it was worked out
// from.
const engine::Reset HardWareQuality::reset_{mPlayerQualityLevel, mFirstQualityLevel,
                                            supportInstancing, isMetalGraphicAPI, decided};

void HardWareQuality::Init() {
    const engine::Device& device = engine::Device::current();
    processorType = device.processor;
    deviceModel = device.model;
    processorCount = device.processors;
    cpuCores = ActivityHelper::getNumberOfCPUCores();
    // The cast comes before the division, so the fraction survives: 1,900,000 gives 1855.47 when
    // printed with two places.
    processorFreq = static_cast<float>(ActivityHelper::getCPUMaxFreqKHz()) / 1024;

    graphicsDeviceName = device.graphics;
    graphicsDeviceVersion = device.graphics_version;
    graphicsPixelFillrate = device.pixel_fill_rate;
    systemMemorySize = device.memory;
    graphicsMemorySize = device.graphics_memory;

    supportImageEffects = device.image_effects;
    // Taken for granted; the device isn't asked.
    supportRenderTexture = true;
    supportStencilBuffer = device.stencil;
    supportRenderTextureARGBHalf = device.half_float_targets;
    supportRenderTextureRGB111110Float = device.packed_float_targets;
    supportRenderTextureDefaultHDR = device.hdr_targets;
    supportTextureRGBAHalf = device.half_float_textures;
    supportInstancing = device.instancing;
    // One flag stands for both kinds of ASTC, so a device that has only one of them counts as
    // having none.
    supportTextureFormatASTC = device.astc_rgb && device.astc_rgba;
    // Looks for the word in any case of letters. With `|=` a flag that is already set stays set,
    // whatever the version text says.
    isMetalGraphicAPI |= in_lower_case(graphicsDeviceVersion).find("metal") != std::string::npos;
}

// Reads the fields and asks the device nothing, so before `Init` it prints whatever they start
// with.
void HardWareQuality::PrintDeviceInfo() {
    VLog::Log(kProcessor, processorType, deviceModel);
    VLog::Log(kSpeed, processorCount, cpuCores, processorFreq);
    VLog::Log(
        "graphicsDeviceName = {0}, graphicsDeviceVersion = {1}, isMetalGraphicAPI = {2}, "
        "graphicsPixelFillrate = {3}",
        graphicsDeviceName, graphicsDeviceVersion, isMetalGraphicAPI, graphicsPixelFillrate);
    VLog::Log(kMemory, systemMemorySize, graphicsMemorySize);
    VLog::Log("SupportImmageEffct = {0}, SupportRenderTexture = {1}, SupportStencilBuffer = {2}",
              supportImageEffects, supportRenderTexture, supportStencilBuffer);
    VLog::Log(
        "supportRenderTextureARGBHalf = {0}, supportRenderTextureRGB111110Float = {1}， "
        "supportRenderTextureDefaultHDR = {2}, supportTextureRGBAHalf = {3}",
        supportRenderTextureARGBHalf, supportRenderTextureRGB111110Float,
        supportRenderTextureDefaultHDR, supportTextureRGBAHalf);
    VLog::Log("supportInstancing = {0}, supportTextureFormatASTC = {1}", supportInstancing,
              supportTextureFormatASTC);
}

// Gives the same facts as text in four lines, parted by line breaks and with none at the end. It
// shares three patterns with `PrintDeviceInfo`, so a change to one of those shows in both; the
// graphics line is its own and leaves out the Metal flag.
std::string HardWareQuality::GetDeviceHareWareInfo() {
    return format(kProcessor, processorType, deviceModel) + '\n' +
           format(kSpeed, processorCount, cpuCores, processorFreq) + '\n' +
           format(
               "graphicsDeviceName = {0}, graphicsDeviceVersion = {1}, graphicsPixelFillrate = {2}",
               graphicsDeviceName, graphicsDeviceVersion, graphicsPixelFillrate) +
           '\n' + format(kMemory, systemMemorySize, graphicsMemorySize);
}

// With the check switched off the answer is yes for every device and level. With it on, both the
// level and the device must allow the format.
bool HardWareQuality::ModelCanLoadASTCTexture() {
    if (!CommonConst::OpenTextureFormatASTCCheck) return true;
    return !IsPlayerQualityLow() && supportTextureFormatASTC;
}

// Stricter than the rule for models: medium quality is refused too, and the switch in
// `CommonConst` has no say.
bool HardWareQuality::SceneCanLoadASTCTexture() {
    return !IsPlayerQualityLowOrMedium() && supportTextureFormatASTC;
}

// The first answer is final until the reset. A later change of
// `CommonConst::OpenAnimationInstance` has no effect, so the switch must be set before anyone
// asks.
bool HardWareQuality::SupportAnimationInstance() {
    if (decided) return *decided;

    // Asked first, because the drawing test itself makes a half-float texture. Without that format
    // the test isn't started.
    if (!engine::Device::current().half_float_textures) {
        VLog::LogWarning("[Key-Path] : This machine not support RGBAHalf");
        decided = false;
        return false;
    }
    // Runs ahead of the switch, so the test's results exist even where the feature is turned off.
    // Later calls of it return at once.
    CheckSupportVertTex2DLod::BeginCheckTex2DLod();
    if (!CommonConst::OpenAnimationInstance) {
        VLog::Log("[Key-Path] : Lua close AnimationInstance");
        decided = false;
    } else if (!CheckSupportVertTex2DLod::GetSupportVertTex2DLodTest()) {
        VLog::LogWarning("[Key-Path] : This machine not support Vertex tex2DLod");
        decided = false;
    } else {
        VLog::Log("[Key-Path] : This machine support AnimationInstance");
        decided = true;
    }
    return *decided;
}

// Only notes and logs the level. No setting changes until `SetPlayerQualityLevel` is called.
void HardWareQuality::SetFirstQualityLevel(int level) {
    mFirstQualityLevel = nearest_level(level);
    VLog::Log("---------FirstQualityLevel: {0} -level ---------------",
              kLevelNames[mFirstQualityLevel]);
}

// Applies a level everywhere it matters. The field is written first, since the steps below read it
// and `record` picks by it.
void HardWareQuality::SetPlayerQualityLevel(int level) {
    mPlayerQualityLevel = nearest_level(level);
    VLog::Log("---------PlayerQualityLevel: {0} -level ---------------",
              kLevelNames[mPlayerQualityLevel]);
    SetQualitySetting(mPlayerQualityLevel);
    zClientProxy::SetGCWeightThreshold(GetQualityInfo().mGCWeightThreshold);
    // The same count for every level. It follows the preset, so this is the last number written.
    SetPixelLightCount(2);
    ShaderGlobalCtrl::HardWareLevel = mPlayerQualityLevel;
    // `shaderLod` is indexed by the level and so needs an entry for each of the four.
    engine::shader_globals().max_level = ShaderGlobalCtrl::shaderLod[mPlayerQualityLevel];
    // Publishes the lights again if there is a manager; otherwise the level waits for the next
    // one.
    VLightManager::SetLevel(mPlayerQualityLevel);
}

// Returns the field itself, never null. `Movie` has no record of its own and shares the one of
// `High`. A record made here is stored in its field, so later calls at that level get the same
// one, until a script sets another.
const HardWareQuality::Record& HardWareQuality::record() {
    Record& current = mPlayerQualityLevel >= High     ? mHighQuality
                      : mPlayerQualityLevel == Medium ? mMediumQuality
                                                      : mLowQuality;
    if (!current) current = std::make_shared<QualityInfo>();  // a script took it away
    return current;
}

// Two for `Medium` and `High`, but one for `Movie` as well as for `Low`, so the numbers don't
// simply rise with the level.
int HardWareQuality::GetParseSceneMatCntPerFrame() {
    return mPlayerQualityLevel == Medium || mPlayerQualityLevel == High ? 2 : 1;
}

// Passes the number on as it is. `SetPlayerQualityLevel` has brought it into range before, but a
// script that calls this directly has not.
void HardWareQuality::SetQualitySetting(int level) { engine::Quality::use_preset(level); }
void HardWareQuality::SetPixelLightCount(int count) { engine::Quality::pixel_lights = count; }
void HardWareQuality::SetvSyncCount(int count) { engine::Quality::screen_waits = count; }
// The second flag is accepted and has no effect.
void HardWareQuality::OpenPhysicsSimulation(bool physics3d, bool /*physics2d*/) {
    engine::Physics::set_simulates(physics3d);
}

// The names in quotes are what scripts use, so renaming a member in C++ must leave them alone. The
// constructor lets a script make a record of its own.
void HardWareQuality::QualityInfo::describe(engine::Describe<QualityInfo>& c) {
    c.constructor()
        .property<&QualityInfo::mCameraClipFar>("mCameraClipFar")
        .property<&QualityInfo::mTerrainLayerCullDistance>("mTerrainLayerCullDistance")
        .property<&QualityInfo::mObjectLayerClipDistance>("mObjectLayerClipDistance")
        .property<&QualityInfo::mMonsterLayerCullDistance>("mMonsterLayerCullDistance")
        .property<&QualityInfo::mNPCLayerCullDistance>("mNPCLayerCullDistance")
        .property<&QualityInfo::mStaticEffectLayerCullDistance>("mStaticEffectLayerCullDistance")
        .property<&QualityInfo::mTargetFrameRate>("mTargetFrameRate")
        .property<&QualityInfo::mParticleBalanceCount>("mParticleBalanceCount")
        .property<&QualityInfo::mFxUpdateFrequency>("mFxUpdateFrequency")
        .property<&QualityInfo::mFxTemplateLiveTime>("mFxTemplateLiveTime")
        .property<&QualityInfo::mUpdateFrequency>("mUpdateFrequency")
        .property<&QualityInfo::mWornTime>("mWornTime")
        .property<&QualityInfo::mSceneEffectAoiRadis>("mSceneEffectAoiRadis")
        .property<&QualityInfo::mSceneEffectCount>("mSceneEffectCount")
        .property<&QualityInfo::mPlayerCount>("mPlayerCount")
        .property<&QualityInfo::mPlayerWingCount>("mPlayerWingCount")
        .property<&QualityInfo::mMemoryVailRatio>("mMemoryVailRatio")
        .property<&QualityInfo::mMemoryBaselineRatio>("mMemoryBaselineRatio")
        .property<&QualityInfo::mGCWeightThreshold>("mGCWeightThreshold");
}

// What scripts can reach. `supportInstancing` isn't among the properties, nor are the two levels
// and the Metal flag, though these three have functions that return them. A new field or function
// stays out of scripts' reach until it is added to this list.
void HardWareQuality::describe(engine::Describe<HardWareQuality>& c) {
    c.nested<QualityInfo>()
        .enumeration<QualityLevelType>(
            "QualityLevelType",
            {{"Low", Low}, {"Medium", Medium}, {"High", High}, {"Movie", Movie}})
        .property<&HardWareQuality::mHighQuality>("mHighQuality")
        .property<&HardWareQuality::mMediumQuality>("mMediumQuality")
        .property<&HardWareQuality::mLowQuality>("mLowQuality")
        .property<&HardWareQuality::deviceModel>("deviceModel")
        .property<&HardWareQuality::processorType>("processorType")
        .property<&HardWareQuality::processorCount>("processorCount")
        .property<&HardWareQuality::cpuCores>("cpuCores")
        .property<&HardWareQuality::processorFreq>("processorFreq")
        .property<&HardWareQuality::systemMemorySize>("systemMemorySize")
        .property<&HardWareQuality::graphicsDeviceVersion>("graphicsDeviceVersion")
        .property<&HardWareQuality::graphicsDeviceName>("graphicsDeviceName")
        .property<&HardWareQuality::graphicsMemorySize>("graphicsMemorySize")
        .property<&HardWareQuality::graphicsPixelFillrate>("graphicsPixelFillrate")
        .property<&HardWareQuality::supportImageEffects>("supportImageEffects")
        .property<&HardWareQuality::supportRenderTexture>("supportRenderTexture")
        .property<&HardWareQuality::supportStencilBuffer>("supportStencilBuffer")
        .property<&HardWareQuality::supportRenderTextureARGBHalf>("supportRenderTextureARGBHalf")
        .property<&HardWareQuality::supportRenderTextureRGB111110Float>(
            "supportRenderTextureRGB111110Float")
        .property<&HardWareQuality::supportRenderTextureDefaultHDR>(
            "supportRenderTextureDefaultHDR")
        .property<&HardWareQuality::supportTextureRGBAHalf>("supportTextureRGBAHalf")
        .property<&HardWareQuality::supportTextureFormatASTC>("supportTextureFormatASTC")
        .function<&HardWareQuality::record>("GetQualityInfo")
        .function<&HardWareQuality::Init>("Init")
        .function<&HardWareQuality::PrintDeviceInfo>("PrintDeviceInfo")
        .function<&HardWareQuality::GetDeviceHareWareInfo>("GetDeviceHareWareInfo")
        .function<&HardWareQuality::IsMetalGraphicAPI>("IsMetalGraphicAPI")
        .function<&HardWareQuality::SupportImageEffects>("SupportImageEffects")
        .function<&HardWareQuality::SupportStencilBuffer>("SupportStencilBuffer")
        .function<&HardWareQuality::SupportTextureFormatASTC>("SupportTextureFormatASTC")
        .function<&HardWareQuality::SupportAnimationInstance>("SupportAnimationInstance")
        .function<&HardWareQuality::SetFirstQualityLevel>("SetFirstQualityLevel")
        .function<&HardWareQuality::GetFirstQualityLevel>("GetFirstQualityLevel")
        .function<&HardWareQuality::SetPlayerQualityLevel>("SetPlayerQualityLevel")
        .function<&HardWareQuality::GetPlayerQualityLevel>("GetPlayerQualityLevel")
        .function<&HardWareQuality::IsPlayerQualityLow>("IsPlayerQualityLow")
        .function<&HardWareQuality::IsPlayerQualityMedium>("IsPlayerQualityMedium")
        .function<&HardWareQuality::IsPlayerQualityLowOrMedium>("IsPlayerQualityLowOrMedium")
        .function<&HardWareQuality::SetHighQualityInfo>("SetHighQualityInfo")
        .function<&HardWareQuality::SetMediumQualityInfo>("SetMediumQualityInfo")
        .function<&HardWareQuality::SetLowQualityInfo>("SetLowQualityInfo")
        .function<&HardWareQuality::GetGCWeightThreshold>("GetGCWeightThreshold")
        .function<&HardWareQuality::GetParticleBalanceCount>("GetParticleBalanceCount")
        .function<&HardWareQuality::GetTargetFrameRate>("GetTargetFrameRate")
        .function<&HardWareQuality::GetParseSceneMatCntPerFrame>("GetParseSceneMatCntPerFrame")
        .function<&HardWareQuality::SetQualitySetting>("SetQualitySetting")
        .function<&HardWareQuality::SetPixelLightCount>("SetPixelLightCount")
        .function<&HardWareQuality::SetvSyncCount>("SetvSyncCount")
        .function<&HardWareQuality::OpenPhysicsSimulation>("OpenPhysicsSimulation")
        .function<&HardWareQuality::SetCameraQuality>("SetCameraQuality");
}

}  // namespace client
