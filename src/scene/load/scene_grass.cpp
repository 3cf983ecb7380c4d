// A map's grass, which is loaded when a script asks for it.

#include "engine/scene/scene_object.h"
#include "scene/grass/grass_gpu_manager.h"
#include "scene/load/scene_bundles.h"
#include "scene/load/scene_load_manager.h"
#include "scene/load/switch_log.h"

namespace client {
namespace {

using engine::Ref;
using engine::SceneObject;

// Puts a copy of the bundle's object under the manager, then hands the manager the grass data
// stored in that copy's own `GrassGPUManager`. Each failure is only logged, and the map goes on
// without grass.
void plant(const WWWLoader& loader, const Ref<GrassGPUManager>& manager) {
    if (!loader.assetBundle()) {
        return VLog::LogError("LoadGrass error, assetbundle is null, url = {0}", loader.url());
    }
    const SceneObject* const original = first_object_in(loader);
    if (!original || !manager) {
        const auto name_of = [](const engine::Object* it) { return it ? it->name() : "null"; };
        return VLog::LogWarningOrError(
            "[KeyPath] Load Grass failed,  obj:{0}, grassGPUManager:{1}, "
            "grassGPUManager.gameObject:{2}",
            name_of(original), name_of(manager.get()), name_of(manager.get()));
    }
    SceneObject* const root = place_copy(*original, manager->transform());
    if (!root || !manager) {
        return VLog::LogWarningOrError(
            "[KeyPath] Load Grass failed, load prefabTrans object is null");
    }
    const auto* const stored = root->component<GrassGPUManager>();
    if (!stored) {
        VLog::LogWarningOrError("[KeyPath] Load Grass failed, load grassGpumanager script is null");
    } else if (!stored->mGrassData) {
        VLog::LogWarningOrError("[KeyPath] Load Grass failed, load grassdata is null");
    } else {
        // On success the copy stays, because the manager was given its transform along with the
        // data.
        return manager->InitData(&root->transform(), stored->mGrassData.get());
    }
    destroy_now(root);  // or the bare template would stand in the map
}

}  // namespace

void SceneLoadManager::LoadGrassRes(const std::string& sceneName, GrassGPUManager* manager) {
    // The present map comes first when both have that name.
    const SharedMap map = scene_ && scene_->name == sceneName ? scene_ : preload_;
    if (!map || map->name != sceneName) {
        return VLog::LogWarning("There is no grass for {0}: that map isn't loaded", sceneName);
    }
    if (map->grassLoaded) return;
    const std::string bundle = sceneName + "_grassres.kessab";
    // A grass bundle for which the manifest lists no dependencies is taken as absent. The map
    // isn't marked then.
    if (GetAllDependList(map->manifest.get(), bundle).empty()) return;
    // Marked before loading starts, so a second request during the load doesn't plant the grass
    // twice.
    map->grassLoaded = true;

    // Decides both whether the batch keeps waiting and whether its result is used. Holding the
    // shared map also keeps its address from being reused, so the comparison can't match a later
    // map.
    const auto is_wanted = [this, map] { return map == scene_ || map == preload_; };
    const auto loaded = [is_wanted, manager = Ref(manager)](WWWLoaderBatch batch) {
        if (!keep_if_valid(batch)) return log_switch("LoadOther: Load Scene grass Error ");
        if (is_wanted()) plant(*batch.dependentLoaderQueue().back(), manager);
    };
    WWWLoaderBatch batch = CreateBatch(
        "Load Grass", loaded, {.patient = is_wanted, .bears_refusals_for = kAsLongAsWanted});
    for (const std::string& path : paths_to_load(map->manifest.get(), sceneName, bundle)) {
        AddDependToBatch(batch, path, true, DownloadPRI_Low);
    }
    // This has to be added last: the callback takes the loader at the back of the queue for the
    // grass itself.
    AddDependToBatch(batch, in_map(sceneName, bundle), true, DownloadPRI_Low);
    batch.CmpInsertElementToBatch();
}

}  // namespace client
