#include "core/settings/common_const.h"

#include "core/log/vlog.h"
#include "engine/object/describe.h"
#include "engine/scene/layers.h"

namespace client {

void CommonConst::initLayers() {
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
    for (const auto& [layer, name] : layers) layer = engine::Layers::find(name);
}

int CommonConst::GetExtendRenderQueue() {
    extendRenderQueue = extendRenderQueue >= 200 ? 0 : extendRenderQueue + 1;
    return extendRenderQueue;
}

void CommonConst::describe(engine::Describe<CommonConst>& c) {
    c.function<&initLayers>("initLayers")
        .function<&GetExtendRenderQueue>("GetExtendRenderQueue")
        .property<&DefaultLayer>("DefaultLayer")
        .property<&UILayer>("UILayer")
        .property<&UIUpLayer>("UIUpLayer")
        .property<&UIDownLayer>("UIDownLayer")
        .property<&UIUp2Layer>("UIUp2Layer")
        .property<&UIDown2Layer>("UIDown2Layer")
        .property<&TerrainLayer>("TerrainLayer")
        .property<&UserLayer>("UserLayer")
        .property<&PlayerLayer>("PlayerLayer")
        .property<&AvatarLayer>("AvatarLayer")
        .property<&EffectLayer>("EffectLayer")
        .property<&AttachEffectLayer>("AttachEffectLayer")
        .property<&SceneEffectLayer>("SceneEffectLayer")
        .property<&AirWallLayer>("AirWallLayer")
        .property<&UI3DLayer>("UI3DLayer")
        .property<&ShadowOnlyLayer>("ShadowOnlyLayer")
        .property<&WaterLayer>("WaterLayer")
        .property<&ScrollViewCameraDepth>("ScrollViewCameraDepth")
        .property<&AvatarCameraDepth>("AvatarCameraDepth")
        .property<&MainCameraDepth>("MainCameraDepth")
        .property<&PlaneShadowCameraDepth>("PlaneShadowCameraDepth")
        .property<&RainCameraDepth>("RainCameraDepth")
        .property<&SnowCameraDepth>("SnowCameraDepth")
        .property<&MainUICameraDepth>("MainUICameraDepth")
        .property<&OpenOBB>("OpenOBB")
        .property<&TemplateFactoryCacheTime>("TemplateFactoryCacheTime")
        .property<&FactorySubTimeAfterChangeScene>("FactorySubTimeAfterChangeScene")
        .property<&ModelResSubTimeAfterChangeScene>("ModelResSubTimeAfterChangeScene")
        .property<&ModelResCacheTime>("ModelResCacheTime")
        .property<&ModelLeastResCacheTime>("ModelLeastResCacheTime")
        .property<&MainRoleResExtraCacheTime>("MainRoleResExtraCacheTime")
        .property<&PlayerResExtraCacheTime>("PlayerResExtraCacheTime")
        .property<&PetResExtraCacheTime>("PetResExtraCacheTime")
        .property<&MountResExtraCacheTime>("MountResExtraCacheTime")
        .property<&WingResExtraCacheTime>("WingResExtraCacheTime")
        .property<&ModelUseEmptyDummySceneObject>("ModelUseEmptyDummySceneObject")
        .property<&TemplateFactoryWarningCount>("TemplateFactoryWarningCount")
        .property<&SceneTileReleaseNumPerFrame>("SceneTileReleaseNumPerFrame")
        .property<&SceneTileResCacheTime>("SceneTileResCacheTime")
        .property<&KelvoResCacheTime>("KelvoResCacheTime")
        .property<&SceneTileResCacheTimeWhenCacheCntReachMax>(
            "SceneTileResCacheTimeWhenCacheCntReachMax")
        .property<&SceneTileResCheckTime>("SceneTileResCheckTime")
        .property<&SceneTileResMaxCacheCnt>("SceneTileResMaxCacheCnt")
        .property<&SceneTileResMinCacheCnt>("SceneTileResMinCacheCnt")
        .property<&SceneConfigMinCachecCnt>("SceneConfigMinCachecCnt")
        .property<&SceneConfigCacheTime>("SceneConfigCacheTime")
        .property<&SceneConfigCheckTime>("SceneConfigCheckTime")
        .property<&LoadAssetAsyncCountPerFrame>("LoadAssetAsyncCountPerFrame")
        .property<&LoadSceneOtherDirect>("LoadSceneOtherDirect")
        .property<&PreLoadSceneDirect>("PreLoadSceneDirect")
        .property<&OpenAnimationInstance>("OpenAnimationInstance")
        .property<&GlobalGpuSkinCrossFadeSwitch>("GlobalGpuSkinCrossFadeSwitch")
        .property<&extendRenderQueue>("extendRenderQueue")
        .property<&StartHeight>("StartHeight")
        .property<&deltaHeight>("deltaHeight")
        .property<&BackGroundHeight_1>("BackGroundHeight_1")
        .property<&BackGroundHeight_2>("BackGroundHeight_2")
        .property<&WaterShowHeight>("WaterShowHeight")
        .property<&TerrainHeight>("TerrainHeight")
        .property<&WaterHeight>("WaterHeight")
        .property<&ShadowHeight>("ShadowHeight")
        .property<&TerrainEffectHeight_1>("TerrainEffectHeight_1")
        .property<&TerrainEffectHeight_2>("TerrainEffectHeight_2")
        .property<&BatchCallBackCntEachFrame>("BatchCallBackCntEachFrame")
        .property<&MaxConcurrentWWWCnt>("MaxConcurrentWWWCnt")
        .property<&MaxOneFrameCompleteWWWCount>("MaxOneFrameCompleteWWWCount")
        .property<&UseWWWLoadAssetBundle>("UseWWWLoadAssetBundle")
        .property<&BundleDelayUnLoadFrame>("BundleDelayUnLoadFrame")
        .property<&AutoHandleUnLoadUnusedAssetTime>("AutoHandleUnLoadUnusedAssetTime")
        .property<&ForceEffectTextureShare>("ForceEffectTextureShare")
        .property<&TextureDecodeInThreadSizeThreshold>("TextureDecodeInThreadSizeThreshold")
        .property<&MaxOneFrameDecodeTextureCount>("MaxOneFrameDecodeTextureCount")
        .property<&MaxSceneObjectReleaseOneFrame>("MaxSceneObjectReleaseOneFrame")
        .property<&Scene2dUseWebp>("Scene2dUseWebp")
        .property<&EffectUseWebp>("EffectUseWebp")
        .property<&UIUseWebp>("UIUseWebp")
        .property<&ModelUseWebp>("ModelUseWebp")
        .property<&GlobalWebpScale>("GlobalWebpScale")
        .property<&FxWebpScale>("FxWebpScale")
        .property<&ModelWebpScale>("ModelWebpScale")
        .property<&UIWebpScale>("UIWebpScale")
        .property<&SceneWebpScale>("SceneWebpScale")
        .property<&OpenTextureFormatASTCCheck>("OpenTextureFormatASTCCheck")
        .property<&EnableStatDebugInfo>("EnableStatDebugInfo")
        .property<&OpenFPSPanel>("OpenFPSPanel")
        .property<&UploadProfilerUrl>("UploadProfilerUrl")
        .property<&CollectLaunchRecordUrl>("CollectLaunchRecordUrl")
        .property<&ModelBindBone>("ModelBindBone")
        .property<&ModelOpenUploadMeshDataTrue>("ModelOpenUploadMeshDataTrue")
        .property<&BackGDownloadCntPerF>("BackGDownloadCntPerF")
        .property<&CheckAvatarLeak>("CheckAvatarLeak")
        .property<&CheckScenefxLeak>("CheckScenefxLeak")
        .property<&Use2DHeadLight>("Use2DHeadLight")
        .property<&AvatarStartXPos>("AvatarStartXPos")
        .property<&AvatarStartYPos>("AvatarStartYPos")
        .property<&AvatarDeltaPos>("AvatarDeltaPos")
        .property<&AvatarMinXPos>("AvatarMinXPos")
        .property<&MaxAvatarCount>("MaxAvatarCount")
        .property<&OpenMaxAvatarCheck>("OpenMaxAvatarCheck")
        .property<&AvatarUseAntiAliasing>("AvatarUseAntiAliasing")
        .property<&HDRAvatarUseAntiAliasing>("HDRAvatarUseAntiAliasing")
        .property<&Avatar3DCameraUse24Depth>("Avatar3DCameraUse24Depth")
        .property<&AvatarIsReaponseClose>("AvatarIsReaponseClose")
        .property<&IsIosShenhe>("IsIosShenhe")
        .property<&ShenheEndTime>("ShenheEndTime")
        .property<&PlatUrl>("PlatUrl")
        .property<&OpenScrollViewTextureAntiAliasing>("OpenScrollViewTextureAntiAliasing")
        .property<&OpenAsyncLoadAnimation>("OpenAsyncLoadAnimation")
        .property<&UseDefaultBackgroundLoadingPriority>("UseDefaultBackgroundLoadingPriority")
        .property<&BackgroundLoadingPriority>("BackgroundLoadingPriority")
        .property<&HandleLowMemoryWarning>("HandleLowMemoryWarning")
        .property<&HandleLowMemoryWarningInterval>("HandleLowMemoryWarningInterval")
        .property<[] { return UIWebpScale; }, &set_LuaUIWebpScale>("LuaUIWebpScale")
        .property<[] { return OpenScrollViewTextureAntiAliasing; },
                  &set_LuaOpenScrollViewTextureAntiAliasing>("LuaOpenScrollViewTextureAntiAliasing")
        .property<&PrintLoaderURL, &set_PrintLoaderURL>("PrintLoaderURL")
        .function<&SetDecodeTextureThreadCount>("SetDecodeTextureThreadCount")
        .property<&IsCheckProtocolAlign>("IsCheckProtocolAlign")
        .property<&OpenDebugModule>("OpenDebugModule")
        .property<&LuaObjectStatistic, &set_LuaObjectStatistic>("LuaObjectStatistic")
        .property<&IsWordWrapEnabled>("IsWordWrapEnabled")
        .property<&EngineVersion>("EngineVersion");
}

}  // namespace client
