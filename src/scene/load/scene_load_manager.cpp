/*
 * Carries a map from preload to the point where its objects can be added. Each preload gets a
 * `Map` of its own, which its callbacks and routines hold; after every wait they compare it with
 * `preload_` and give up if another has taken its place. Once the bundles and shaders are there,
 * `wait_for_all` moves the map out of `preload_`, and `enter` makes it `scene_` and has the engine
 * load it. `LoadOther` then fills it, and its stage holds back the next map's bundles until that
 * has ended.
 */
#include "scene/load/scene_load_manager.h"

#include <algorithm>

#include "core/files/files.h"
#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "effects/shadow/projection_shadow_map.h"
#include "engine/content/bundle.h"
#include "engine/content/unused_assets.h"
#include "platform/zdevice.h"
#include "resources/loading/batch_manager.h"
#include "scene/load/scene_bundles.h"
#include "scene/load/switch_log.h"
#include "scene/load/terrain_helper.h"
#include "scene/load/walk_map.h"

namespace client {
namespace {

// Seconds: then the player had better choose another map than look at the loading screen.
constexpr double kBearsRefusalsFor = 20;

// Also when that has none.
void use_walk_map(const std::string& configID) {
    // Forgetting comes first, so that the previous map's obstacles don't stay in force when the
    // new one brings none.
    TerrainLoader::forget();
    TerrainLoader::LoadSceneObstacleConfig(configID);
}

void turn_shadow_to_light() {
    if (!ProjectionShadowMap::GetEnableShadow()) return;
    ProjectionShadowMap::instance()->UpdateSceneLightDirection();
}

}  // namespace

const engine::Reset SceneLoadManager::reset_{LateLoadShader};

// The map that a game begins in counts as preloaded, but can't be entered.
SceneLoadManager::SceneLoadManager() : preload_(std::make_shared<Map>()) {
    preload_->name = "701";
    // Without a manifest it is never outdated, so `PreLoadScene("701")` just calls its callback.
    // As `PreLoadSceneName` is still empty, `LoadScene` then answers false.
    preload_->stage = Map::kReady;
}
SceneLoadManager::~SceneLoadManager() = default;

// All at once: the next map mustn't get meshes from them that this one has used up.
void SceneLoadManager::Map::ReleaseAllBundles() {
    // The list is emptied before the release, so a repeated call finds no batch to release twice.
    for (WWWLoaderBatch& batch : std::exchange(batches, {})) {
        BatchManager::Instance().TryReleaseBatchImmediate(std::move(batch));
    }
    zClientProxy::UnloadUnusedAssets(1);
}

// Nobody will enter it: its assets go at once.
void SceneLoadManager::Map::drop() {
    if (batches.empty()) return;
    ReleaseAllBundles();
    engine::unload_unused_assets_over_frames();
}

bool SceneLoadManager::StopLoadingPrevScene() {
    if (scene_) scene_->stop = true;
    return !loadingOtherSceneObjects();
}

// ---- The preload ----

void SceneLoadManager::PreLoadScene(const std::string& sceneName, const std::string& configID,
                                    LuaFunction ready) {
    // An outdated preload of the same map doesn't count as present and is begun again below.
    if (preload_ && preload_->name == sceneName && !preload_->outdated()) {
        VLog::Log("Scene[{0}] is Allready  Preload return", sceneName);
        // Only while the bundles load does the new callback replace the waiting one. From
        // `kTelling` on nothing would call a stored one any more, so it is called here.
        if (preload_->stage == Map::kPreloading) return set_ready(std::move(ready));
        return ready.call();
    }
    // A waiting change belongs to the preload that is about to be replaced and ends with it. If
    // that preload has failed, `preload_` is null, and the change stays to enter the map begun
    // now.
    if (preload_) end_waiting_change();
    StopLoadingPrevScene();
    begin_preload(sceneName, configID, std::move(ready));
}

// The arguments come by value, because `begins_anew` passes the strings of the very map that is
// dropped first.
void SceneLoadManager::begin_preload(std::string name, std::string configID, LuaFunction ready) {
    drop_preload();
    raise_loading_settings();
    const SharedMap map = preload_ = std::make_shared<Map>();
    map->name = PreLoadSceneName = std::move(name);
    map->configID = std::move(configID);
    map->ready = std::move(ready);
    map->preloadStartTime = real_time();
    log_switch("Step 1/6 PreLoadScene: Begin Load manifest bundle, scene = {0}, time = {1}",
               map->name, real_time());
    load_alone("LoadManifest", in_map(map->name, map->name), false, DownloadPRI_FromFile,
               [this, map](WWWLoaderBatch batch) { manifest_loaded(map, std::move(batch)); },
               {.patient = [this, map] { return map == preload_; },
                .bears_refusals_for = kBearsRefusalsFor});
}

// After an update: the map's old files and the new ones don't fit together.
bool SceneLoadManager::begins_anew() {
    // The local reference keeps the old map alive while its replacement is built from its fields.
    // The callback moves along, so the script is still told. On true the caller must return or
    // wait again, as `preload_` is now another map.
    const SharedMap map = preload_;
    if (!map->outdated()) return false;
    begin_preload(map->name, map->configID, std::move(map->ready));
    return true;
}

void SceneLoadManager::manifest_loaded(SharedMap map, WWWLoaderBatch batch) {
    if (map != preload_) return;
    if (!keep_if_valid(batch)) {
        log_switch("Load Manifest Error {0}", map->name);
        return end_preload();
    }
    log_switch("End Load manifest bundle, scene = {0}, time = {1}", map->name, real_time());
    map->manifest = manifest_in(batch);
    log_switch("End Load resource from manifest bundle, scene = {0}, time = {1}", map->name,
               real_time());
    zClientProxy::StartRoutineFunc(load_depends(map));
}

// Step 2 opens nothing until the old map's step 6 has ended. Both the identity and the age of the
// map are checked after that wait, since either may have changed in the meantime.
engine::Routine SceneLoadManager::load_depends(SharedMap map) {
    while (map == preload_ && loadingOtherSceneObjects()) co_await engine::next_frame();
    if (map != preload_) co_return;
    if (begins_anew()) co_return;
    const std::string& name = map->name;
    log_switch("Step 2/6 Begin Load scene depend bundles, scene = {0}, time = {1}", name,
               real_time());
    // Each map name gets one try while this manager lives, even when there turns out to be no such
    // file.
    if (mWarmupMap.insert(name).second) {
        const std::string path = in_map(name, "svc_" + name + ".kessab");
        if (file_exists(Util::GetReadablePath(Util::GetAssetPath(path)))) {
            zClientProxy::StartRoutineFunc(LoadSceneSingleShaderVariantsCollection(path));
        }
    }

    // Lasts until `depends_loaded` or `drop_preload` resets it, so a failed or replaced preload
    // doesn't leave the raised limits behind.
    many_loaders_.emplace();
    WWWLoaderBatch batch = CreateBatch(
        "Load Scene Asset",
        [this, map](WWWLoaderBatch batch) { depends_loaded(map, std::move(batch)); },
        {.progress =
             [this, own = map.get()](float fraction) {
                 // The raw pointer is only compared, never followed.
                 if (own != preload_.get()) return;
                 const LuaFunction notify = TerrainHelper::GetInstance().NotifyProgressStage;
                 // The bundles account for the first half of the bar: a fraction of 0.5 gives 25,
                 // and 1 or more gives 50.
                 notify.call(int(std::min(fraction, 1.0f) * 100 * 0.5f));
             },
         .patient = [this, map] { return map == preload_; },
         .bears_refusals_for = kBearsRefusalsFor});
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
    // The batch came too late, but its bundles may be open. Giving it to its own map lets `drop`
    // release them without touching the present preload.
    if (map != preload_) {
        map->batches.push_back(std::move(batch));
        return map->drop();
    }
    if (begins_anew()) return;
    many_loaders_.reset();
    if (!keep_if_valid(batch)) {
        log_switch("Load scene depend bundles error: {0}", map->name);
        return end_preload();
    }
    map->batches.push_back(std::move(batch));
    log_switch("End Load scene depend bundles, scene = {0}, time = {1}", map->name, real_time());
    log_switch("End PreLoadScene. scene = {0}, time = {1}, preloadSceneUsedTime = {2}", map->name,
               real_time(), real_time() - map->preloadStartTime);
    log_switch("Step 3/6 Call preload scene complete lua callback");
    // During the call the map is neither preloading nor ready: a repeated `PreLoadScene` for it is
    // answered at once, while `wait_for_all` holds off until the callback has returned.
    map->stage = Map::kTelling;
    std::exchange(map->ready, nullptr).call();
    map->stage = Map::kReady;
}

void SceneLoadManager::set_ready(LuaFunction ready) {
    if (preload_) preload_->ready = std::move(ready);
}

void SceneLoadManager::drop_preload() {
    many_loaders_.reset();
    if (const SharedMap map = std::exchange(preload_, nullptr)) map->drop();
}

void SceneLoadManager::end_preload() {
    drop_preload();
    restore_loading_settings();
}

void SceneLoadManager::ClearPreLoadedScene() {
    // One that is being entered still fills.
    if (scene_) scene_->stop = scene_->stage == Map::kAddingGroups;
    // With the name gone, a later `LoadScene` answers false at once instead of waiting for a
    // preload that nobody has asked for.
    PreLoadSceneName.clear();
    end_waiting_change();
    end_preload();
}

// ---- The change ----

void SceneLoadManager::LoadScene(engine::Vector3 playerPosition, Once<void(bool)> changed) {
    // The walk map changes before the scene does. `end_waiting_change` and a failed `enter`
    // therefore have to put the present map's back.
    if (coming()) use_walk_map(coming()->configID);
    log_switch("Step 5/6 LoadScene just wait for all resource ready, scene ={0}, time = {1}",
               PreLoadSceneName, real_time());
    changed_ = std::move(changed);
    // At most one change waits. The earlier one is stopped, and its callback has just been
    // replaced.
    zClientProxy::StopRoutineFunc(std::exchange(change_, nullptr));
    // The engine already has the last preload, and `enter` will call the callback stored above
    // when it is done.
    if (is_entering()) return;
    if (PreLoadSceneName.empty()) {
        log_switch("LoadScene Scene Name is empty, can't load");
        return changed_(false);
    }
    change_ = zClientProxy::StartRoutineFunc(wait_for_all(playerPosition));
}

bool SceneLoadManager::is_changing() const {
    return (change_.running() && preload_) || (scene_ && scene_->stage == Map::kEntering);
}

// Does nothing unless a change is waiting; a map that the engine is already loading isn't
// affected.
void SceneLoadManager::end_waiting_change() {
    if (!change_.running()) return;
    zClientProxy::StopRoutineFunc(std::exchange(change_, nullptr));
    if (scene_) use_walk_map(scene_->configID);
    changed_(false);
}

// Each condition can turn false again while another is awaited, so all are tested together in
// every frame. If an update has made the files outdated, the preload starts over and the wait with
// it.
engine::Routine SceneLoadManager::wait_for_all(engine::Vector3 playerPosition) {
    do {
        while (loadingOtherSceneObjects() || !preload_ || preload_->stage != Map::kReady ||
               !sceneShaderLoaded) {
            co_await engine::next_frame();
        }
    } while (begins_anew());
    // Entering runs as a routine of its own, because a new change stops `change_`, and that
    // mustn't cut off a map which the engine is loading. Taking the map out of `preload_` frees
    // that place for the next preload.
    zClientProxy::StartRoutineFunc(enter(std::exchange(preload_, nullptr), playerPosition));
}

engine::Routine SceneLoadManager::enter(SharedMap map, engine::Vector3 playerPosition) {
    const float loadSceneStartTime = real_time();
    log_switch("All resource ready, Begin call kovra load scene api, Time = [{0}]",
               loadSceneStartTime);
    // The old map is kept until the result is known, so that a failed load can put it back.
    SharedMap before = std::exchange(scene_, map);
    map->stage = Map::kEntering;
    const auto loaded = std::make_shared<bool>(false);
    const auto loading = engine::load_scene_async(map->name, [loaded](bool is) { *loaded = is; });
    co_await engine::next_frame();
    do {
        co_await engine::next_frame();
    } while (!loading->done());
    map->stage = Map::kEntered;

    if (!*loaded) {
        VLog::LogError("[KeyPath] [SwitchScene] The scene {0} couldn't be loaded from {1}",
                       map->name, in_map(map->name, map->name + ".kessab"));
        map->ReleaseAllBundles();
        scene_ = std::move(before);
        // A change that began meanwhile has already set the walk map of its own target, which must
        // stay.
        if (!change_.running()) use_walk_map(scene_ ? scene_->configID : "");
    }
    before = nullptr;
    // What scripts have begun meanwhile goes on.
    if (!preload_) restore_loading_settings();
    // If another change is waiting, `changed_` is that one's callback and mustn't hear this
    // result.
    if (!change_.running()) changed_(*loaded);
    if (!*loaded) co_return;
    turn_shadow_to_light();
    log_switch(
        "End call kovra load scene api, scene = {0}, currentTime = [{1}], callLoadSceneApiTime = "
        "[{2}], switchSceneTotalUsedTime = [{3}], Used Memory = {4}",
        map->name, real_time(), real_time() - loadSceneStartTime,
        real_time() - map->preloadStartTime, ZDevice::Instance().GetUsedMemory());
    zClientProxy::StartRoutineFunc(LoadOther(map, playerPosition));
}

void SceneLoadManager::ChangeSceneSuccess() {
    // The preload's callback is discarded first, so a preload that finishes later no longer
    // reports to the script.
    set_ready(nullptr);
    restore_loading_settings();
    changed_(true);
    turn_shadow_to_light();
}

}  // namespace client
