#include "scene/load/scene_load_manager.h"

#include <algorithm>

#include "core/files/files.h"
#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "engine/content/bundle.h"
#include "platform/zdevice.h"
#include "resources/loading/batch_manager.h"
#include "scene/load/scene_bundles.h"
#include "scene/load/switch_log.h"
#include "scene/load/terrain_helper.h"

namespace client {
namespace {

constexpr int kRaisedLoaderLimit = 20;

}  // namespace

const engine::Reset SceneLoadManager::reset_{LateLoadShader};

SceneLoadManager::SceneLoadManager() = default;
SceneLoadManager::~SceneLoadManager() = default;

// All at once: the next map mustn't get meshes from them that this one has used up.
void SceneLoadManager::Map::ReleaseAllBundles() {
    for (WWWLoaderBatch& batch : std::exchange(batches, {})) {
        BatchManager::Instance().TryReleaseBatchImmediate(std::move(batch));
    }
    zClientProxy::UnloadUnusedAssets(1);
}

bool SceneLoadManager::StopLoadingPrevScene() {
    if (scene_) scene_->stop = true;
    return !loadingOtherSceneObjects();
}

// ---- The preload ----

void SceneLoadManager::PreLoadScene(const std::string& sceneName) {
    TerrainHelper::raise_loading_settings();
    StopLoadingPrevScene();
    drop_preload();
    const auto map = preload_ = std::make_shared<Map>();
    map->name = PreLoadSceneName = sceneName;
    map->preloadStartTime = real_time();
    log_switch("Step 1/6 PreLoadScene: Begin Load manifest bundle, scene = {0}, time = {1}",
               sceneName, real_time());
    load_alone("LoadManifest", in_map(sceneName, sceneName), false, DownloadPRI_FromFile,
               [this, map](WWWLoaderBatch batch) { manifest_loaded(map, std::move(batch)); });
}

void SceneLoadManager::manifest_loaded(SharedMap map, WWWLoaderBatch batch) {
    if (map != preload_) return;
    if (!keep_if_valid(batch)) {
        log_switch("Load Manifest Error {0}", map->name);
        return fail_preload();
    }
    log_switch("End Load manifest bundle, scene = {0}, time = {1}", map->name, real_time());
    map->manifest = manifest_in(batch);
    log_switch("End Load resource from manifest bundle, scene = {0}, time = {1}", map->name,
               real_time());
    zClientProxy::StartRoutineFunc(load_depends(map));
}

engine::Routine SceneLoadManager::load_depends(SharedMap map) {
    while (map == preload_ && loadingOtherSceneObjects()) co_await engine::next_frame();
    if (map != preload_) co_return;
    const std::string& name = map->name;
    log_switch("Step 2/6 Begin Load scene depend bundles, scene = {0}, time = {1}", name,
               real_time());
    if (mWarmupMap.insert(name).second) {
        const std::string path = in_map(name, "svc_" + name + ".kessab");
        if (file_exists(Util::GetReadablePath(Util::GetAssetPath(path)))) {
            zClientProxy::StartRoutineFunc(LoadSceneSingleShaderVariantsCollection(path));
        }
    }
    usual_limits_ =
        LoaderLimits{std::exchange(CommonConst::MaxConcurrentWWWCnt, kRaisedLoaderLimit),
                     std::exchange(CommonConst::MaxOneFrameCompleteWWWCount, kRaisedLoaderLimit)};

    WWWLoaderBatch batch = CreateBatch(
        "Load Scene Asset",
        [this, map](WWWLoaderBatch batch) { depends_loaded(map, std::move(batch)); },
        [this, own = map.get()](float fraction) {
            if (own != preload_.get()) return;
            TerrainHelper::GetInstance().CallNotifyProgressStage(
                int(std::min(fraction, 1.0f) * 100 * 0.5f));
        });
    AddDependToBatch(batch, in_map(name, name + ".kessab"), false, DownloadPRI_Necessary);
    const bool direct = CommonConst::PreLoadSceneDirect;
    for (const std::string& path : paths_to_load(map->manifest.get(), name, name + ".kessab")) {
        // A material that is made before its shader is there would never find it.
        AddDependToBatch(batch, path, !direct && sceneShaderLoaded,
                         direct ? DownloadPRI_FromFile : DownloadPRI_High);
    }
    batch.CmpInsertElementToBatch();
}

void SceneLoadManager::depends_loaded(SharedMap map, WWWLoaderBatch batch) {
    if (map != preload_) return;
    restore_limits();
    if (!keep_if_valid(batch)) {
        log_switch("Load scene depend bundles error: {0}", map->name);
        return fail_preload();
    }
    map->batches.push_back(std::move(batch));
    log_switch("End Load scene depend bundles, scene = {0}, time = {1}", map->name, real_time());
    log_switch("End PreLoadScene. scene = {0}, time = {1}, preloadSceneUsedTime = {2}", map->name,
               real_time(), real_time() - map->preloadStartTime);
    log_switch("Step 3/6 Call preload scene complete lua callback");
    TerrainHelper::GetInstance().CallPreLoadBack();
    map->preloadSceneComplete = true;
}

void SceneLoadManager::restore_limits() {
    if (const auto usual = std::exchange(usual_limits_, std::nullopt)) {
        CommonConst::MaxConcurrentWWWCnt = usual->at_once;
        CommonConst::MaxOneFrameCompleteWWWCount = usual->per_frame;
    }
}

void SceneLoadManager::drop_preload() {
    restore_limits();
    preload_ = nullptr;
}

void SceneLoadManager::fail_preload() {
    drop_preload();
    TerrainHelper::GetInstance().end_preload();
}

void SceneLoadManager::ClearPreLoadedScene() {
    if (scene_) scene_->stop = scene_->adding_groups;  // one that is being entered still fills
    PreLoadSceneName.clear();
    fail_preload();
}

// ---- The change ----

void SceneLoadManager::LoadScene(engine::Vector3 playerPosition) {
    log_switch("Step 5/6 LoadScene just wait for all resource ready, scene ={0}, time = {1}",
               PreLoadSceneName, real_time());
    zClientProxy::StopRoutineFunc(std::exchange(change_, nullptr));
    if (is_entering()) return;
    if (PreLoadSceneName.empty()) {
        log_switch("LoadScene Scene Name is empty, can't load");
        return TerrainHelper::GetInstance().abandon_change();
    }
    change_ = zClientProxy::StartRoutineFunc(wait_for_all(playerPosition));
}

engine::Routine SceneLoadManager::wait_for_all(engine::Vector3 playerPosition) {
    while (loadingOtherSceneObjects() || !preload_ || !preload_->preloadSceneComplete ||
           !sceneShaderLoaded) {
        co_await engine::next_frame();
    }
    zClientProxy::StartRoutineFunc(enter(std::exchange(preload_, nullptr), playerPosition));
}

engine::Routine SceneLoadManager::enter(SharedMap map, engine::Vector3 playerPosition) {
    const float loadSceneStartTime = real_time();
    log_switch("All resource ready, Begin call kovra load scene api, Time = [{0}]",
               loadSceneStartTime);
    SharedMap before = std::exchange(scene_, map);
    map->entering = map->filling = true;
    const auto loaded = std::make_shared<bool>(false);
    const auto loading = engine::load_scene_async(map->name, [loaded](bool is) { *loaded = is; });
    co_await engine::next_frame();
    do {
        co_await engine::next_frame();
    } while (!loading->done());
    map->entering = false;

    const TerrainHelper::Later later{.preload = preload_ != nullptr, .change = change_.running()};
    if (!*loaded) {
        VLog::LogError("[KeyPath] [SwitchScene] The scene {0} couldn't be loaded from {1}",
                       map->name, in_map(map->name, map->name + ".kessab"));
        map->ReleaseAllBundles();
        scene_ = std::move(before);
        TerrainHelper::GetInstance().switch_failed(later);
        co_return;
    }
    before = nullptr;
    TerrainHelper::GetInstance().switch_succeeded(later);
    log_switch(
        "End call kovra load scene api, scene = {0}, currentTime = [{1}], callLoadSceneApiTime = "
        "[{2}], switchSceneTotalUsedTime = [{3}], Used Memory = {4}",
        map->name, real_time(), real_time() - loadSceneStartTime,
        real_time() - map->preloadStartTime, ZDevice::Instance().GetUsedMemory());
    zClientProxy::StartRoutineFunc(LoadOther(map, playerPosition));
}

}  // namespace client
