#include "scene/load/terrain_helper.h"

#include "effects/manager/fx_manager.h"
#include "effects/pool_manager.h"
#include "effects/shadow/projection_shadow_map.h"
#include "engine/navigation/nav_obstacle.h"
#include "engine/object/describe.h"
#include "engine/physics/collider.h"
#include "engine/scene/lasting.h"
#include "media/sound/sound_manager.h"
#include "model/spawn/model_resource_manager.h"
#include "model/template_factory_manager.h"
#include "platform/zdevice.h"
#include "render/quality/hard_ware_quality.h"
#include "resources/loading/scene_switch.h"
#include "scene/load/scene_load_manager.h"
#include "scene/load/switch_log.h"
#include "scene/load/walk_map.h"
#include "ui/framework/assets/ui_resource_manager.h"

namespace client {
namespace {

using engine::Loading;

constexpr int kSwitchTimeSlice = 33;
constexpr int kSwitchBufferSize = 16;

void UnLoadResourceInPoolInternal() {
    PoolManager::Instance().ClearAllCache(false);
    if (const auto ui = UIResourceManager::instance()) ui->TryUnloadUIResouce(true);
    TemplateFactoryManager::GetInstance().SubCacheTimeAfterChangeScene();
    ModelResourceManager::GetInstance().SubCacheTimeAfterChangeScene();
    ModelResourceManager::GetInstance().ReleaseAllIdleMeshHolder();
    FxManager::Instance().ReleaseAllCacheEffectTexture();
    soundManager::Instance().ClearSoundCache();
    TemplateFactoryManager::GetInstance().PrintWarningInfo();
}

}  // namespace

const engine::Reset TerrainHelper::reset_{mIsLoadingScene, oldAsyncUploadTimeSlice,
                                          oldAsyncUploadBufferSize};

bool is_loading_scene() { return TerrainHelper::IsLoadingScene(); }

TerrainHelper& TerrainHelper::GetInstance() { return engine::lasting<TerrainHelper>(); }

// ---- The switch ----

void TerrainHelper::PreLoadScene(const std::string& mapName, const std::string& configID,
                                 LuaFunction callback) {
    SceneLoadManager& scenes = SceneLoadManager::Instance();
    if (mapName == nowSceneID && !scenes.is_entering()) {
        VLog::Log("Scene[{0}] is Allready  Preload return", mapName);
        if (!PreLoadCallback) return callback.call();
        PreLoadCallback = std::move(callback);
        return;
    }
    nowSceneID = mapName;
    configSceneID = configID;
    PreLoadCallback = std::move(callback);
    TerrainLoader::forget();
    scenes.PreLoadScene(mapName);
}

void TerrainHelper::ClearPreLoadedScene() { SceneLoadManager::Instance().ClearPreLoadedScene(); }

void TerrainHelper::ChangeScene(LuaFunction changeSceneSuccessCallBack, LuaFunction NotifyProgress,
                                LuaFunction UnloadResourceInLua, engine::Vector3 playerPosition) {
    log_switch("Step 4/6 Lua Called changeScene, scene = {0}, time = {1}, Used Memory = {2}",
               nowSceneID, real_time(), ZDevice::Instance().GetUsedMemory());
    mChangeSceneSuccessCallBack = std::move(changeSceneSuccessCallBack);
    mIsLoadingScene = true;
    NotifyProgressStage = std::move(NotifyProgress);
    UnloadResourceInLua.call();
    UnLoadResourceInPoolInternal();
    TerrainLoader::LoadSceneObstacleConfig(configSceneID);
    SceneLoadManager::Instance().LoadScene(playerPosition);
    dynamicBlocks.clear();
    if (ProjectionShadowMap::GetEnableShadow()) ProjectionShadowMap::instance()->Clear();
}

void TerrainHelper::end_preload() {
    PreLoadCallback = nullptr;
    nowSceneID.clear();
    configSceneID.clear();
    restore_loading_settings();
}

void TerrainHelper::abandon_change() {
    mIsLoadingScene = false;
    mChangeSceneSuccessCallBack = nullptr;
}

void TerrainHelper::switch_succeeded(Later later) {
    if (!later.preload) end_preload();
    if (!later.change) {
        mIsLoadingScene = false;
        std::exchange(mChangeSceneSuccessCallBack, nullptr).call();
    }
    if (ProjectionShadowMap::GetEnableShadow()) {
        ProjectionShadowMap::instance()->UpdateSceneLightDirection();
    }
}

void TerrainHelper::switch_failed(Later later) {
    if (!later.preload) {
        end_preload();
        TerrainLoader::forget();
    }
    if (!later.change) abandon_change();
}

void TerrainHelper::CallNotifyProgressStage(int progress) const {
    LuaFunction(NotifyProgressStage).call(progress);
}

void TerrainHelper::CallPreLoadBack() { std::exchange(PreLoadCallback, nullptr).call(); }

void TerrainHelper::CallLoadOtherBack() {
    std::exchange(LoadSceneOtherCompleteCallback, nullptr).call();
}

void TerrainHelper::UnLoadResourceInPool() {
    mIsLoadingScene = true;
    LuaFunction(mUnLoadResCompleteCallBack).call();
}

void TerrainHelper::RegisterUnLoadResCompleteCallBack(LuaFunction callback) {
    mUnLoadResCompleteCallBack = std::move(callback);
}

// ---- Blocks ----

int TerrainHelper::AddDynamicBlock(engine::Bounds bounds, float rot, int layer) {
    engine::SceneObject* const block = engine::SceneObject::create("Dynamic Block");
    block->transform().set_position(bounds.center);
    block->transform().set_euler_angles({0, rot, 0});
    block->add_component<engine::NavObstacle>()->size = bounds.extents * 2.0f;
    block->add_component<engine::BoxCollider>()->set_size(bounds.extents * 2.0f);
    block->set_layer(layer);
    const auto id = static_cast<int>(block->id());
    dynamicBlocks[id] = block;
    return id;
}

void TerrainHelper::RemoveDynamicBlock(int id) {
    if (const auto block = dynamicBlocks.extract(id)) destroy_now(block.mapped().get());
}

// ---- Loading settings ----

void TerrainHelper::SetApplicationBackgroundLoadingPriority(Loading::Priority priority) {
    Loading::priority = priority;
}
void TerrainHelper::SetAsyncUploadTimeSlice(int milliseconds) {
    Loading::time_slice = milliseconds;
}
void TerrainHelper::SetAsyncUploadBufferSize(int megabytes) { Loading::buffer_size = megabytes; }

void TerrainHelper::raise_loading_settings() {
    SetApplicationBackgroundLoadingPriority(Loading::Priority::kHigh);
    oldAsyncUploadTimeSlice = std::min(oldAsyncUploadTimeSlice, Loading::time_slice);
    oldAsyncUploadBufferSize = std::min(oldAsyncUploadBufferSize, Loading::buffer_size);
    SetAsyncUploadTimeSlice(kSwitchTimeSlice);
    if (!HardWareQuality::IsPlayerQualityLow()) SetAsyncUploadBufferSize(kSwitchBufferSize);
}

void TerrainHelper::restore_loading_settings() {
    SetApplicationBackgroundLoadingPriority(Loading::Priority::kNormal);
    SetAsyncUploadTimeSlice(oldAsyncUploadTimeSlice);
    SetAsyncUploadBufferSize(oldAsyncUploadBufferSize);
}

void TerrainHelper::describe(engine::Describe<TerrainHelper>& c) {
    using T = TerrainHelper;
    using Text = const std::string&;
    c.base<Component>()
        .enumeration<ResCheckType>("ResCheckType",
                                   {{"None", None}, {"CheckUI", CheckUI}, {"CheckAll", CheckAll}})
        .property<[] { return &GetInstance(); }>("Instance")
        .function<[] { return &GetInstance(); }>("GetInstance")
        .function<[](T& t, Text map, LuaFunction then) { t.PreLoadScene(map, map, then); }>(
            "PreLoadScene")
        .function<&T::PreLoadScene>("PreLoadScene")
        .function<&T::ClearPreLoadedScene>("ClearPreLoadedScene")
        .function<&T::ChangeScene>("ChangeScene")
        .function<&T::ChangeSceneSuccess>("ChangeSceneSuccess")
        .function<[](T&) { return IsLoadingScene(); }>("IsLoadingScene")
        .function<&T::UnLoadResourceInPool>("UnLoadResourceInPool")
        .function<&T::RegisterUnLoadResCompleteCallBack>("RegisterUnLoadResCompleteCallBack")
        .function<[](T&) { SceneLoadManager::Instance().LoadSceneShader(); }>("LoadSceneShader")
        .function<[](T&, Text id) { TerrainLoader::LoadSceneObstacleConfig(id); }>(
            "LoadSceneConfig")
        .function<[](T&) { TerrainLoader::forget(); }>("ClearMapConfigData")
        .function<&T::AddDynamicBlock>("AddDynamicBlock")
        .function<&T::RemoveDynamicBlock>("RemoveDynamicBlock")
        .function<[](T&, int time) { SetAsyncUploadTimeSlice(time); }>("SetAsyncUploadTimeSlice")
        .function<[](T&, int size) { SetAsyncUploadBufferSize(size); }>("SetAsyncUploadBufferSize")
        .function<&T::GetSceneDependRes>("GetSceneDependRes")
        .function<&T::AddSceneResInfo>("AddSceneResInfo")
        .function<[](T& t, const std::vector<std::string>& all) {
            for (Text res : all) t.AddSceneResInfo(res);
        }>("AddSceneResInfo")
        .function<&T::DownloadSceneRes>("DownloadSceneRes")
        .function<&T::GetSceneResDownloadedSize>("GetSceneResDownloadedSize")
        .function<&T::GetSceneResTotalSize>("GetSceneResTotalSize")
        .function<&T::GetSceneResDownloadSpeed>("GetSceneResDownloadSpeed")
        .function<&T::StartDownloadResSilence>("StartDownloadResSilence")
        .function<&T::StopDownLoadResSilence>("StopDownLoadResSilence")
        .property<&T::NotifyProgressStage>("NotifyProgressStage")
        .property<&T::NotifyTipsStage>("NotifyTipsStage")
        .property<&T::PreLoadCallback>("PreLoadCallback")
        .property<&T::SceneResDownLoadCallback>("SceneResDownLoadCallback")
        .property<&T::LoadSceneOtherCompleteCallback>("LoadSceneOtherCompleteCallback")
        .property<&T::checkType>("checkType")
        .property<&T::MaxSceneLoadingWWWCnt>("MaxSceneLoadingWWWCnt")
        .property<&T::SceneRootTransform>("SceneRootTransform")
        .property<&T::showSafeArea>("showSafeArea")
        .property<&T::autoStopDownLoadResSilence>("autoStopDownLoadResSilence")
        .property<&T::openSceneStaticBatching>("openSceneStaticBatching");
}

}  // namespace client
