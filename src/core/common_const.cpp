#include "core/common_const.h"

#include "core/vlog.h"
#include "engine/object/describe.h"
#include "engine/scene/layers.h"

namespace client {

void CommonConst::initLayers(int (*layer_number)(std::string_view name)) {
    if (DefaultLayer >= 0) return;
    VLog::Log("initLayers ... ");
    const struct {
        int& layer;
        std::string_view name;
    } layers[] = {
        {DefaultLayer, "Default"},
        {UILayer, "UI"},
        {UIUpLayer, "UI_UP"},
        {UIDownLayer, "UI_DOWN"},
        {UIUp2Layer, "UI_UP_2"},
        {UIDown2Layer, "UI_DOWN_2"},
        {TerrainLayer, "Terrain"},
        {UserLayer, "Player"},
        {PlayerLayer, "Player"},
        {AvatarLayer, "Avatar"},
        {EffectLayer, "Effect"},
        {AttachEffectLayer, "AttachEffect"},
        {SceneEffectLayer, "SceneEffect"},
        {AirWallLayer, "AirWall"},
        {UI3DLayer, "UI_3D"},
        {ShadowOnlyLayer, "Shadow_Only"},
        {WaterLayer, "Water"},
    };
    for (const auto& [layer, name] : layers) layer = layer_number(name);
}

int CommonConst::GetExtendRenderQueue() {
    extendRenderQueue = extendRenderQueue >= 200 ? 0 : extendRenderQueue + 1;
    return extendRenderQueue;
}

void CommonConst::describe(engine::Describe<CommonConst>& c) {
    c.function<[] { initLayers(&engine::Layers::find); }>("initLayers")
        .function<&GetExtendRenderQueue>("GetExtendRenderQueue")
        .property<&CommonConst::DefaultLayer>("DefaultLayer")
        .property<&CommonConst::UILayer>("UILayer")
        .property<&CommonConst::UIUpLayer>("UIUpLayer")
        .property<&CommonConst::UIDownLayer>("UIDownLayer")
        .property<&CommonConst::UIUp2Layer>("UIUp2Layer")
        .property<&CommonConst::UIDown2Layer>("UIDown2Layer")
        .property<&CommonConst::TerrainLayer>("TerrainLayer")
        .property<&CommonConst::UserLayer>("UserLayer")
        .property<&CommonConst::PlayerLayer>("PlayerLayer")
        .property<&CommonConst::AvatarLayer>("AvatarLayer")
        .property<&CommonConst::EffectLayer>("EffectLayer")
        .property<&CommonConst::AttachEffectLayer>("AttachEffectLayer")
        .property<&CommonConst::SceneEffectLayer>("SceneEffectLayer")
        .property<&CommonConst::AirWallLayer>("AirWallLayer")
        .property<&CommonConst::UI3DLayer>("UI3DLayer")
        .property<&CommonConst::ShadowOnlyLayer>("ShadowOnlyLayer")
        .property<&CommonConst::WaterLayer>("WaterLayer")
        .property<&CommonConst::ScrollViewCameraDepth>("ScrollViewCameraDepth")
        .property<&CommonConst::AvatarCameraDepth>("AvatarCameraDepth")
        .property<&CommonConst::MainCameraDepth>("MainCameraDepth")
        .property<&CommonConst::PlaneShadowCameraDepth>("PlaneShadowCameraDepth")
        .property<&CommonConst::RainCameraDepth>("RainCameraDepth")
        .property<&CommonConst::SnowCameraDepth>("SnowCameraDepth")
        .property<&CommonConst::MainUICameraDepth>("MainUICameraDepth")
        .property<&CommonConst::OpenOBB>("OpenOBB")
        .property<&CommonConst::TemplateFactoryCacheTime>("TemplateFactoryCacheTime")
        .property<&CommonConst::FactorySubTimeAfterChangeScene>("FactorySubTimeAfterChangeScene")
        .property<&CommonConst::ModelResSubTimeAfterChangeScene>("ModelResSubTimeAfterChangeScene")
        .property<&CommonConst::ModelResCacheTime>("ModelResCacheTime")
        .property<&CommonConst::ModelLeastResCacheTime>("ModelLeastResCacheTime")
        .property<&CommonConst::MainRoleResExtraCacheTime>("MainRoleResExtraCacheTime")
        .property<&CommonConst::PlayerResExtraCacheTime>("PlayerResExtraCacheTime")
        .property<&CommonConst::PetResExtraCacheTime>("PetResExtraCacheTime")
        .property<&CommonConst::MountResExtraCacheTime>("MountResExtraCacheTime")
        .property<&CommonConst::WingResExtraCacheTime>("WingResExtraCacheTime")
        .property<&CommonConst::ModelUseEmptyDummySceneObject>("ModelUseEmptyDummySceneObject")
        .property<&CommonConst::TemplateFactoryWarningCount>("TemplateFactoryWarningCount")
        .property<&CommonConst::SceneTileReleaseNumPerFrame>("SceneTileReleaseNumPerFrame")
        .property<&CommonConst::SceneTileResCacheTime>("SceneTileResCacheTime")
        .property<&CommonConst::KelvoResCacheTime>("KelvoResCacheTime")
        .property<&CommonConst::SceneTileResCacheTimeWhenCacheCntReachMax>(
            "SceneTileResCacheTimeWhenCacheCntReachMax")
        .property<&CommonConst::SceneTileResCheckTime>("SceneTileResCheckTime")
        .property<&CommonConst::SceneTileResMaxCacheCnt>("SceneTileResMaxCacheCnt")
        .property<&CommonConst::SceneTileResMinCacheCnt>("SceneTileResMinCacheCnt")
        .property<&CommonConst::SceneConfigMinCachecCnt>("SceneConfigMinCachecCnt")
        .property<&CommonConst::SceneConfigCacheTime>("SceneConfigCacheTime")
        .property<&CommonConst::SceneConfigCheckTime>("SceneConfigCheckTime")
        .property<&CommonConst::LoadAssetAsyncCountPerFrame>("LoadAssetAsyncCountPerFrame")
        .property<&CommonConst::LoadSceneOtherDirect>("LoadSceneOtherDirect")
        .property<&CommonConst::PreLoadSceneDirect>("PreLoadSceneDirect")
        .property<&CommonConst::OpenAnimationInstance>("OpenAnimationInstance")
        .property<&CommonConst::GlobalGpuSkinCrossFadeSwitch>("GlobalGpuSkinCrossFadeSwitch")
        .property<&CommonConst::extendRenderQueue>("extendRenderQueue")
        .property<&CommonConst::StartHeight>("StartHeight")
        .property<&CommonConst::deltaHeight>("deltaHeight")
        .property<&CommonConst::BackGroundHeight_1>("BackGroundHeight_1")
        .property<&CommonConst::BackGroundHeight_2>("BackGroundHeight_2")
        .property<&CommonConst::WaterShowHeight>("WaterShowHeight")
        .property<&CommonConst::TerrainHeight>("TerrainHeight")
        .property<&CommonConst::WaterHeight>("WaterHeight")
        .property<&CommonConst::ShadowHeight>("ShadowHeight")
        .property<&CommonConst::TerrainEffectHeight_1>("TerrainEffectHeight_1")
        .property<&CommonConst::TerrainEffectHeight_2>("TerrainEffectHeight_2")
        .property<&CommonConst::BatchCallBackCntEachFrame>("BatchCallBackCntEachFrame")
        .property<&CommonConst::MaxConcurrentWWWCnt>("MaxConcurrentWWWCnt")
        .property<&CommonConst::MaxOneFrameCompleteWWWCount>("MaxOneFrameCompleteWWWCount")
        .property<&CommonConst::UseWWWLoadAssetBundle>("UseWWWLoadAssetBundle")
        .property<&CommonConst::BundleDelayUnLoadFrame>("BundleDelayUnLoadFrame")
        .property<&CommonConst::AutoHandleUnLoadUnusedAssetTime>("AutoHandleUnLoadUnusedAssetTime")
        .property<&CommonConst::ForceEffectTextureShare>("ForceEffectTextureShare")
        .property<&CommonConst::TextureDecodeInThreadSizeThreshold>(
            "TextureDecodeInThreadSizeThreshold")
        .property<&CommonConst::MaxOneFrameDecodeTextureCount>("MaxOneFrameDecodeTextureCount")
        .property<&CommonConst::MaxSceneObjectReleaseOneFrame>("MaxSceneObjectReleaseOneFrame")
        .property<&CommonConst::Scene2dUseWebp>("Scene2dUseWebp")
        .property<&CommonConst::EffectUseWebp>("EffectUseWebp")
        .property<&CommonConst::UIUseWebp>("UIUseWebp")
        .property<&CommonConst::ModelUseWebp>("ModelUseWebp")
        .property<&CommonConst::GlobalWebpScale>("GlobalWebpScale")
        .property<&CommonConst::FxWebpScale>("FxWebpScale")
        .property<&CommonConst::ModelWebpScale>("ModelWebpScale")
        .property<&CommonConst::UIWebpScale>("UIWebpScale")
        .property<&CommonConst::SceneWebpScale>("SceneWebpScale")
        .property<&CommonConst::OpenTextureFormatASTCCheck>("OpenTextureFormatASTCCheck")
        .property<&CommonConst::EnableStatDebugInfo>("EnableStatDebugInfo")
        .property<&CommonConst::OpenFPSPanel>("OpenFPSPanel")
        .property<&CommonConst::UploadProfilerUrl>("UploadProfilerUrl")
        .property<&CommonConst::CollectLaunchRecordUrl>("CollectLaunchRecordUrl")
        .property<&CommonConst::ModelBindBone>("ModelBindBone")
        .property<&CommonConst::ModelOpenUploadMeshDataTrue>("ModelOpenUploadMeshDataTrue")
        .property<&CommonConst::BackGDownloadCntPerF>("BackGDownloadCntPerF")
        .property<&CommonConst::CheckAvatarLeak>("CheckAvatarLeak")
        .property<&CommonConst::CheckScenefxLeak>("CheckScenefxLeak")
        .property<&CommonConst::Use2DHeadLight>("Use2DHeadLight")
        .property<&CommonConst::AvatarStartXPos>("AvatarStartXPos")
        .property<&CommonConst::AvatarStartYPos>("AvatarStartYPos")
        .property<&CommonConst::AvatarDeltaPos>("AvatarDeltaPos")
        .property<&CommonConst::AvatarMinXPos>("AvatarMinXPos")
        .property<&CommonConst::MaxAvatarCount>("MaxAvatarCount")
        .property<&CommonConst::OpenMaxAvatarCheck>("OpenMaxAvatarCheck")
        .property<&CommonConst::AvatarUseAntiAliasing>("AvatarUseAntiAliasing")
        .property<&CommonConst::HDRAvatarUseAntiAliasing>("HDRAvatarUseAntiAliasing")
        .property<&CommonConst::Avatar3DCameraUse24Depth>("Avatar3DCameraUse24Depth")
        .property<&CommonConst::AvatarIsReaponseClose>("AvatarIsReaponseClose")
        .property<&CommonConst::IsIosShenhe>("IsIosShenhe")
        .property<&CommonConst::ShenheEndTime>("ShenheEndTime")
        .property<&CommonConst::PlatUrl>("PlatUrl")
        .property<&CommonConst::OpenScrollViewTextureAntiAliasing>(
            "OpenScrollViewTextureAntiAliasing")
        .property<&CommonConst::OpenAsyncLoadAnimation>("OpenAsyncLoadAnimation")
        .property<&CommonConst::UseDefaultBackgroundLoadingPriority>(
            "UseDefaultBackgroundLoadingPriority")
        .property<&CommonConst::BackgroundLoadingPriority>("BackgroundLoadingPriority")
        .property<&CommonConst::HandleLowMemoryWarning>("HandleLowMemoryWarning")
        .property<&CommonConst::HandleLowMemoryWarningInterval>("HandleLowMemoryWarningInterval")
        .property<&CommonConst::PrintLoaderURL, &CommonConst::set_PrintLoaderURL>("PrintLoaderURL")
        .function<&CommonConst::SetDecodeTextureThreadCount>("SetDecodeTextureThreadCount")
        .property<&CommonConst::IsCheckProtocolAlign>("IsCheckProtocolAlign")
        .property<&CommonConst::OpenDebugModule>("OpenDebugModule")
        .property<&CommonConst::LuaObjectStatistic>("LuaObjectStatistic")
        .property<&CommonConst::IsWordWrapEnabled>("IsWordWrapEnabled")
        .property<&CommonConst::EngineVersion>("EngineVersion");
}

}  // namespace client
