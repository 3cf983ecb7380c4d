// `CommonConst`: the numbers that the whole client is tuned with. Scripts may change any of them at
// any time on the main thread, and their names are the scripts' names. Times are in seconds unless
// a comment says otherwise.
#pragma once

#include <string>
#include <vector>

namespace engine {
template <typename T>
class Describe;
}

namespace client {

class CommonConst {
public:
    // The engine's layer numbers, -1 until scripts call `initLayers`.
    static inline int DefaultLayer = -1;
    static inline int UILayer = -1;
    static inline int UIUpLayer = -1;
    static inline int UIDownLayer = -1;
    static inline int UIUp2Layer = -1;
    static inline int UIDown2Layer = -1;
    static inline int TerrainLayer = -1;
    static inline int UserLayer = -1;
    static inline int PlayerLayer = -1;
    static inline int AvatarLayer = -1;
    static inline int EffectLayer = -1;
    static inline int AttachEffectLayer = -1;
    static inline int SceneEffectLayer = -1;
    static inline int AirWallLayer = -1;
    static inline int UI3DLayer = -1;
    static inline int ShadowOnlyLayer = -1;
    static inline int WaterLayer = -1;

    // The order in which cameras render.
    static inline int ScrollViewCameraDepth = -10;
    static inline int AvatarCameraDepth = -5;
    static inline int MainCameraDepth = 0;
    static inline int PlaneShadowCameraDepth = 1;
    static inline int RainCameraDepth = 10;
    static inline int SnowCameraDepth = 10;
    static inline int MainUICameraDepth = 100;

    // Resources are also read from the expansion file.
    static inline bool OpenOBB = false;

    // How long templates and model resources stay after their last use.
    static inline float TemplateFactoryCacheTime = 60;
    static inline float FactorySubTimeAfterChangeScene = 10;
    static inline float ModelResSubTimeAfterChangeScene = 5;
    static inline float ModelResCacheTime = 60;
    static inline float ModelLeastResCacheTime = 6;
    static inline float MainRoleResExtraCacheTime = 120;
    static inline float PlayerResExtraCacheTime = 90;
    static inline float PetResExtraCacheTime = 40;
    static inline float MountResExtraCacheTime = 60;
    static inline float WingResExtraCacheTime = 60;
    static inline bool ModelUseEmptyDummySceneObject = true;
    static inline int TemplateFactoryWarningCount = 3;

    // Scene tiles.
    static inline int SceneTileReleaseNumPerFrame = 3;
    static inline float SceneTileResCacheTime = 30;
    static inline float KelvoResCacheTime = 60;
    static inline float SceneTileResCacheTimeWhenCacheCntReachMax = 12;
    static inline float SceneTileResCheckTime = 5;
    static inline int SceneTileResMaxCacheCnt = 50;
    static inline int SceneTileResMinCacheCnt = 25;
    static inline int SceneConfigMinCachecCnt = 8;
    static inline float SceneConfigCacheTime = 1200;
    static inline float SceneConfigCheckTime = 600;

    static inline int LoadAssetAsyncCountPerFrame = 1;
    static inline bool LoadSceneOtherDirect = false;
    static inline bool PreLoadSceneDirect = false;

    static inline bool OpenAnimationInstance = false;
    static inline bool GlobalGpuSkinCrossFadeSwitch = false;
    static inline int extendRenderQueue = 0;

    // The heights of what a map shows, each `deltaHeight` above the one before.
    static inline int StartHeight = -200;
    static inline int deltaHeight = 20;
    static inline int BackGroundHeight_1 = -180;
    static inline int BackGroundHeight_2 = -160;
    static inline int WaterShowHeight = -140;
    static inline int TerrainHeight = -120;
    static inline int WaterHeight = -100;
    static inline int ShadowHeight = -80;
    static inline int TerrainEffectHeight_1 = -60;
    static inline int TerrainEffectHeight_2 = -40;

    // Loading and unloading of bundles.
    static inline int BatchCallBackCntEachFrame = 1;
    static inline int MaxConcurrentWWWCnt = 3;
    static inline int MaxOneFrameCompleteWWWCount = 1000;
    static inline bool UseWWWLoadAssetBundle = false;
    static inline int BundleDelayUnLoadFrame = 3;  // frames
    static inline int AutoHandleUnLoadUnusedAssetTime = 3000;

    // Textures. Those with a longer side than the threshold, in pixels, decode on worker threads.
    static inline bool ForceEffectTextureShare = true;
    static inline int TextureDecodeInThreadSizeThreshold = 129;
    static inline int MaxOneFrameDecodeTextureCount = 1;
    static inline int MaxSceneObjectReleaseOneFrame = 4;
    static inline bool Scene2dUseWebp = true;
    static inline bool EffectUseWebp = true;
    static inline bool UIUseWebp = true;
    static inline bool ModelUseWebp = true;
    static inline float GlobalWebpScale = 1;
    static inline float FxWebpScale = 1;
    static inline float ModelWebpScale = 1;
    static inline float UIWebpScale = 1;
    static inline float SceneWebpScale = 1;
    static inline bool OpenTextureFormatASTCCheck = true;

    // Diagnostics. The services' hosts are the operator's: scripts set the whole addresses.
    static inline bool EnableStatDebugInfo = false;
    static inline bool OpenFPSPanel = false;
    static inline std::string UploadProfilerUrl =
        "https://profiler.example/k8/control/check_info/getJsonData.php";
    static inline std::string CollectLaunchRecordUrl =
        "https://profiler.example/k8/control/check_info/collectLaunchRecord.php";

    static inline std::vector<std::string> ModelBindBone = {"wing", "Wing", "pf"};
    static inline bool ModelOpenUploadMeshDataTrue = true;
    static inline int BackGDownloadCntPerF = 10;  // frames
    static inline bool CheckAvatarLeak = true;
    static inline bool CheckScenefxLeak = true;
    static inline bool Use2DHeadLight = true;

    // Avatar previews stand in a row far off the scene.
    static inline int AvatarStartXPos = -600;
    static inline int AvatarStartYPos = -800;
    static inline int AvatarDeltaPos = -60;
    static inline float AvatarMinXPos = -6000;
    static inline int MaxAvatarCount = 6;
    static inline bool OpenMaxAvatarCheck = true;
    static inline bool AvatarUseAntiAliasing = false;
    static inline bool HDRAvatarUseAntiAliasing = false;
    static inline bool Avatar3DCameraUse24Depth = false;
    static inline bool AvatarIsReaponseClose = false;

    // Store-review mode, and its last day as yyyymmdd.
    static inline bool IsIosShenhe = false;
    static inline int ShenheEndTime = 0;
    static inline std::string PlatUrl;

    static inline bool OpenScrollViewTextureAntiAliasing = false;
    static inline bool OpenAsyncLoadAnimation = true;
    static inline bool UseDefaultBackgroundLoadingPriority = true;
    static inline int BackgroundLoadingPriority = 2;

    static inline bool HandleLowMemoryWarning = true;
    static inline int HandleLowMemoryWarningInterval = 10;

    // In force once the configuration is read and the game's scripts start.
    static inline bool IsCheckProtocolAlign = false;  // only kept: messages have no alignment
    static inline bool OpenDebugModule = true;
    static inline bool IsWordWrapEnabled = false;

    static inline int EngineVersion = 120375;

    // Looks the layers up by the engine's names for them, until "Default" is there.
    static void initLayers();

    // Draws 1, 2, ..., 200, 0, 1, ... to spread render queues.
    static int GetExtendRenderQueue();

    static void describe(engine::Describe<CommonConst>& c);

    // Notes from then on who gave scripts each object; it stays on (script/object_translator.cpp).
    static bool LuaObjectStatistic();
    static void set_LuaObjectStatistic(bool on);
    // Implemented in resources/loading/common_const_loading.cpp.
    static bool PrintLoaderURL();  // logs each bundle that is loaded
    static void set_PrintLoaderURL(bool on);
    // These two also tell the UI's bridge, where they are implemented.
    static void set_LuaUIWebpScale(float scale);
    static void set_LuaOpenScrollViewTextureAntiAliasing(bool on);
    static void SetDecodeTextureThreadCount(int count);  // never fewer than before
};

}  // namespace client
