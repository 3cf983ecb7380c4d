/*
 * Gives scripts one lasting object through which they change maps, empty caches and place boxes
 * that block the way. The switch itself is left to `SceneLoadManager`: `ChangeScene` keeps the
 * progress callback, has the caches emptied and then hands over the player's position and a
 * callback. A static flag, shared by `ChangeScene` and `UnLoadResourceInPool`, is set while things
 * are unloaded, so that `IsLoadingScene` is true even if the manager reports no change. `describe`
 * sets the names that scripts use, many of which pass straight on to the manager, `TerrainLoader`
 * or the engine's loading settings.
 */
#include "scene/load/terrain_helper.h"

#include "effects/manager/fx_manager.h"
#include "effects/pool_manager.h"
#include "effects/shadow/projection_shadow_map.h"
#include "engine/content/loading.h"
#include "engine/navigation/nav_obstacle.h"
#include "engine/object/describe.h"
#include "engine/physics/collider.h"
#include "engine/scene/lasting.h"
#include "media/sound/sound_manager.h"
#include "model/spawn/model_resource_manager.h"
#include "model/template_factory_manager.h"
#include "platform/zdevice.h"
#include "resources/loading/scene_switch.h"
#include "scene/load/scene_load_manager.h"
#include "scene/load/switch_log.h"
#include "scene/load/walk_map.h"
#include "ui/framework/assets/ui_resource_manager.h"

namespace client {
namespace {

using engine::Loading;

SceneLoadManager& scenes() { return SceneLoadManager::Instance(); }

// Runs between the script's own unloading and `LoadScene`, with `empties_caches_` set, so code
// called from here that asks `IsLoadingScene` gets true.
void UnLoadResourceInPoolInternal() {
    FxManager::Instance().leave_map();
    PoolManager::Instance().ClearAllCache(false);
    // The UI manager is asked for as a pointer and skipped when there is none.
    if (const auto ui = UIResourceManager::instance()) ui->TryUnloadUIResouce(true);
    TemplateFactoryManager::GetInstance().SubCacheTimeAfterChangeScene();
    ModelResourceManager::GetInstance().SubCacheTimeAfterChangeScene();
    ModelResourceManager::GetInstance().ReleaseAllIdleMeshHolder();
    FxManager::Instance().ReleaseAllCacheEffectTexture();
    soundManager::Instance().ClearSoundCache();
    TemplateFactoryManager::GetInstance().PrintWarningInfo();
}

}  // namespace

const engine::Reset TerrainHelper::reset_{empties_caches_};

bool TerrainHelper::IsLoadingScene() {
    // No manager counts as no change; the flag alone can still make the answer true.
    const SceneLoadManager* const switches = SceneLoadManager::GetInstance(0);
    return empties_caches_ || (switches && switches->is_changing());
}

bool is_loading_scene() { return TerrainHelper::IsLoadingScene(); }

TerrainHelper& TerrainHelper::GetInstance() { return engine::lasting<TerrainHelper>(); }

// ---- The switch ----

void TerrainHelper::ChangeScene(LuaFunction changeSceneSuccessCallBack, LuaFunction NotifyProgress,
                                LuaFunction UnloadResourceInLua, engine::Vector3 playerPosition) {
    log_switch("Step 4/6 Lua Called changeScene, scene = {0}, time = {1}, Used Memory = {2}",
               scenes().GetCurrentSceneId(), real_time(), ZDevice::Instance().GetUsedMemory());
    // Stored before `LoadScene` is called, so that progress told from then on reaches the new
    // function.
    NotifyProgressStage = std::move(NotifyProgress);
    // The former value is kept and put back instead of a plain false. If the script's function
    // calls `UnLoadResourceInPool`, that finds true and puts true back, so the flag holds until
    // the pools below are emptied too.
    const bool within_another = std::exchange(empties_caches_, true);
    // Scripts unload first, so that what they let go of here is no longer in use when the pools
    // and caches are gone through.
    UnloadResourceInLua.call();
    UnLoadResourceInPoolInternal();
    empties_caches_ = within_another;
    // The lambda holds its own copy of the function, as the answer may come after this call has
    // returned. When the map wasn't entered, the script's success callback isn't called.
    scenes().LoadScene(playerPosition, [changeSceneSuccessCallBack](bool entered) {
        if (entered) changeSceneSuccessCallBack.call();
    });
    // Drops only the entries whose object is already gone. Blocks that still exist keep their id
    // and can be removed with it.
    std::erase_if(dynamicBlocks, [](const auto& entry) { return !entry.second; });
    // The shadow map's instance is asked for only when shadows are on.
    if (ProjectionShadowMap::GetEnableShadow()) ProjectionShadowMap::instance()->Clear();
}

void TerrainHelper::UnLoadResourceInPool() {
    const bool within_a_change = std::exchange(empties_caches_, true);
    // Calls a copy, so a function that registers another one while it runs doesn't replace the
    // very object being called.
    LuaFunction(mUnLoadResCompleteCallBack).call();
    empties_caches_ = within_a_change;
}

void TerrainHelper::RegisterUnLoadResCompleteCallBack(LuaFunction callback) {
    // Only one function is held; a new one takes the place of the last.
    mUnLoadResCompleteCallBack = std::move(callback);
}

// ---- Blocks ----

int TerrainHelper::AddDynamicBlock(engine::Bounds bounds, float rot, int layer) {
    engine::SceneObject* const block = engine::SceneObject::create("Dynamic Block");
    block->transform().set_position(bounds.center);
    block->transform().set_euler_angles({0, rot, 0});
    // Extents are half sizes, so they are doubled for the obstacle and the collider alike: extents
    // of (1, 2, 3) make a box of 2 by 4 by 6. Both must get the same size, or paths and rays would
    // disagree about the block.
    block->add_component<engine::NavObstacle>()->size = bounds.extents * 2.0f;
    block->add_component<engine::BoxCollider>()->set_size(bounds.extents * 2.0f);
    block->set_layer(layer);
    // The object's own id is the key, and is what the script must keep for `RemoveDynamicBlock`.
    const auto id = static_cast<int>(block->id());
    dynamicBlocks[id] = block;
    return id;
}

void TerrainHelper::RemoveDynamicBlock(int id) {
    // Takes the entry out and destroys its object in one go. An unknown id, or one already
    // removed, finds no entry and does nothing.
    if (const auto block = dynamicBlocks.extract(id)) destroy_now(block.mapped().get());
}

void TerrainHelper::describe(engine::Describe<TerrainHelper>& c) {
    using T = TerrainHelper;
    using Text = const std::string&;
    // The strings are what scripts call, so renaming one breaks them, while the C++ side can
    // change freely. Lambdas with an unused `T&` make static functions and those of other classes
    // callable as methods of this object. The two forms of `PreLoadScene` differ in their
    // arguments: the short one uses the map's name as its config as well.
    c.base<Component>()
        .enumeration<ResCheckType>("ResCheckType",
                                   {{"None", None}, {"CheckUI", CheckUI}, {"CheckAll", CheckAll}})
        .property<[] { return &GetInstance(); }>("Instance")
        .function<[] { return &GetInstance(); }>("GetInstance")
        .function<[](T&, Text map, LuaFunction ready) { scenes().PreLoadScene(map, map, ready); }>(
            "PreLoadScene", "map, ready()")
        .function<[](T&, Text map, Text config, LuaFunction ready) {
            // Here the config is named apart from the map, so one map can be loaded with different
            // configs.
            scenes().PreLoadScene(map, config, ready);
        }>("PreLoadScene", "mapName, configID, callback()")
        .function<[](T&) { scenes().ClearPreLoadedScene(); }>("ClearPreLoadedScene")
        .function<&T::ChangeScene>("ChangeScene",
                                   "changeSceneSuccessCallBack(), NotifyProgress(percent: "
                                   "integer), UnloadResourceInLua(), playerPosition")
        .function<[](T&) { scenes().ChangeSceneSuccess(); }>("ChangeSceneSuccess")
        .function<[](T&) { return IsLoadingScene(); }>("IsLoadingScene")
        .function<&T::UnLoadResourceInPool>("UnLoadResourceInPool")
        .function<&T::RegisterUnLoadResCompleteCallBack>("RegisterUnLoadResCompleteCallBack",
                                                         "callback()")
        .function<[](T&) { scenes().LoadSceneShader(); }>("LoadSceneShader")
        .function<[](T&, Text id) { TerrainLoader::LoadSceneObstacleConfig(id); }>(
            "LoadSceneConfig", "id")
        .function<[](T&) { TerrainLoader::forget(); }>("ClearMapConfigData")
        .function<&T::AddDynamicBlock>("AddDynamicBlock", "bounds, rot, layer")
        .function<&T::RemoveDynamicBlock>("RemoveDynamicBlock", "id")
        .function<[](T&, int time) { Loading::time_slice = time; }>("SetAsyncUploadTimeSlice",
                                                                    "time")
        .function<[](T&, int size) { Loading::buffer_size = size; }>("SetAsyncUploadBufferSize",
                                                                     "size")
        .function<&T::GetSceneDependRes>("GetSceneDependRes",
                                         "sceneName, callback(paths: string[]?)")
        .function<&T::AddSceneResInfo>("AddSceneResInfo", "res")
        .function<[](T& t, const std::vector<std::string>& all) {
            // The list form adds its entries one by one through the single form, so both follow
            // the same rules; an empty list adds nothing.
            for (Text res : all) t.AddSceneResInfo(res);
        }>("AddSceneResInfo", "all")
        .function<&T::DownloadSceneRes>("DownloadSceneRes", "callback(success: boolean)")
        .function<&T::GetSceneResDownloadedSize>("GetSceneResDownloadedSize")
        .function<&T::GetSceneResTotalSize>("GetSceneResTotalSize")
        .function<&T::GetSceneResDownloadSpeed>("GetSceneResDownloadSpeed")
        .function<&T::StartDownloadResSilence>("StartDownloadResSilence", "threadNum")
        .function<&T::StopDownLoadResSilence>("StopDownLoadResSilence")
        .property<&T::NotifyProgressStage>("NotifyProgressStage", "percent: integer")
        .property<&T::NotifyTipsStage>("NotifyTipsStage", "")
        .property<[](T&) { return scenes().ready(); },
                  [](T&, LuaFunction ready) { scenes().set_ready(ready); }>("PreLoadCallback", "")
        .property<&T::SceneResDownLoadCallback>("SceneResDownLoadCallback", "success: boolean")
        .property<&T::LoadSceneOtherCompleteCallback>("LoadSceneOtherCompleteCallback", "")
        .property<&T::checkType>("checkType")
        .property<&T::MaxSceneLoadingWWWCnt>("MaxSceneLoadingWWWCnt")
        .property<&T::SceneRootTransform>("SceneRootTransform")
        .property<&T::showSafeArea>("showSafeArea")
        .property<&T::autoStopDownLoadResSilence>("autoStopDownLoadResSilence")
        .property<&T::openSceneStaticBatching>("openSceneStaticBatching");
}

}  // namespace client
