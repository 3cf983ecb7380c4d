// Step 6 of the switch: the map fills from near to far, and its meshes are combined.

#include "core/settings/common_const.h"
#include "core/text/text.h"
#include "core/z_client_proxy.h"
#include "engine/graphics/meshes/static_combining.h"
#include "engine/scene/scene.h"
#include "resources/loading/batch_manager.h"
#include "scene/load/scene_bundles.h"
#include "scene/load/scene_load_manager.h"
#include "scene/load/scene_meshes.h"
#include "scene/load/switch_log.h"
#include "scene/load/terrain_helper.h"

namespace client {
namespace {

using engine::next_frame;
using engine::Ref;
using engine::SceneObject;

// Each of these is combined by itself, and a map may lack any of them.
constexpr const char* kTerrainNodes[]{"Terrain/tangent", "Terrain/common", "Terrain/color"};

// Scripts may change it at any time.
bool combines() { return TerrainHelper::GetInstance().openSceneStaticBatching; }

// Works through one owner at a time and lets two frames pass after each, which spreads the cost.
// Objects can vanish during those frames, so the references are tested again after every wait.
engine::Routine combine_meshes(Ref<SceneObject> root, DependsObjects owners) {
    ReplacedMeshes replaced;
    for (const Ref<DependsObject>& owner : owners) {
        if (!owner) continue;
        if (combines()) {
            replaced.note(owner->object());
            engine::combine_static(owner->object());
        } else {
            make_meshes_unreadable(owner->object());
            log_switch("LoadOther: ios 1024 no combine scene mesh");
        }
        co_await next_frame();
        co_await next_frame();
    }
    // Read once for the rest of the routine, so that the terrain and the final clean-up follow the
    // same choice even if a script changes the setting between frames.
    const bool combining = combines();
    if (combining && root) {
        replaced.note(*root);
        for (const char* path : kTerrainNodes) {
            const engine::Transform* const node = root ? root->transform().find(path) : nullptr;
            if (!node) continue;
            engine::combine_static(node->object());
            co_await next_frame();
            co_await next_frame();
        }
    }
    if (root) {
        // Comes after all combining, because it takes away the readable data of whatever is left.
        make_meshes_unreadable(*root);
        strip_collider_meshes(*root);
    }
    if (combining) replaced.destroy();
}

void LoadOnePrefabDependsComplete(const WWWLoaderBatch& batch, engine::Transform& rootTrans) {
    const auto& loaders = batch.dependentLoaderQueue();
    if (CommonConst::LoadSceneOtherDirect) {
        // The last loader holds the group itself and is left out: of three loaders, 0 and 1 are
        // loaded here, and the object is then taken from 2.
        for (std::size_t i = 0; i + 1 < loaders.size(); ++i) loaders[i]->LoadAll();
    }
    if (const SceneObject* const original = first_object_in(*loaders.back())) {
        place_copy(*original, rootTrans);
    }
}

}  // namespace

// An update may have changed which bundles the groups need.
engine::Routine SceneLoadManager::renew_manifest(SharedMap map) {
    const auto done = std::make_shared<bool>(false);
    load_alone("LoadManifest", in_map(map->name, map->name), false, DownloadPRI_FromFile,
               [map, done](WWWLoaderBatch batch) {
                   if (keep_if_valid(batch)) map->manifest = manifest_in(batch);
                   // Set even when the load has failed. The remaining groups then go on with the
                   // old manifest, instead of asking for a new one before each of them.
                   map->age = ContentAge::now();
                   *done = true;
               });
    while (!*done) co_await next_frame();
}

// Returns when the batch has ended, well or badly, so a failed group doesn't keep the following
// ones from loading.
engine::Routine SceneLoadManager::load_group(SharedMap map, DependsObject::PrefabGroup group) {
    const auto done = std::make_shared<bool>(false);
    const Ref<engine::Transform> root = group.root;
    WWWLoaderBatch batch =
        CreateBatch("Load Other Scene Asset", [map, group, root, done](WWWLoaderBatch batch) {
            *done = true;
            // Registered before the validity check, so that a failed batch is followed too. If its
            // files come later, the group gets another try, as long as its root exists and the map
            // wasn't stopped.
            BatchManager::Instance().when_downloaded(
                batch.dependentLoaderQueue(), [map, root] { return root && !map->stop; },
                [map, group](bool came) {
                    if (came) zClientProxy::StartRoutineFunc(load_late_group(map, group));
                });
            if (!keep_if_valid(batch)) {
                return log_switch("LoadOther: Load Other Scene Object Error {0}", map->name);
            }
            // The root may have been destroyed during the load. The batch is still kept with the
            // map, which releases it later.
            if (root) LoadOnePrefabDependsComplete(batch, *root);
            map->batches.push_back(std::move(batch));
        });
    const std::string bundle = in_lower_case(group.prefabName) + ".kessab";
    std::vector<std::string> paths = paths_to_load(map->manifest.get(), map->name, bundle);
    // The group's own bundle must stay last, because the completion takes the object from the back
    // of the queue.
    paths.push_back(in_map(map->name, bundle));
    const bool direct = CommonConst::LoadSceneOtherDirect;
    for (const std::string& path : paths) {
        AddDependToBatch(batch, path, !direct, direct ? DownloadPRI_FromFile : DownloadPRI_Low);
    }
    batch.CmpInsertElementToBatch();
    while (!*done) co_await next_frame();
}

// What is combined before that uses up the meshes of open bundles.
engine::Routine SceneLoadManager::load_late_group(SharedMap map, DependsObject::PrefabGroup group) {
    while (map->stage < Map::kFilled) co_await next_frame();
    // Much may have happened since the files came, so both are checked again before loading.
    if (!group.root || map->stop) co_return;
    co_await load_group(map, group);
    // The map's regular release is already past at this point, so the late bundles have to be
    // released here.
    map->ReleaseAllBundles();
}

engine::Routine SceneLoadManager::LoadOther(SharedMap map, engine::Vector3 playerPosition) {
    // However it ends, the next map must get its turn.
    struct Turn {
        // Runs at every exit, including the early ones. `load_depends` and `wait_for_all` wait for
        // this stage and would otherwise never go on.
        ~Turn() { map.stage = Map::kFilled; }
        Map& map;
    } const turn{*map};

    co_await next_frame();
    const Ref<SceneObject> root = engine::Scene::find("SceneRoot");
    if (!root) {
        log_switch("LoadOther: Can't find SceneObject SceneRoot");
        map->ReleaseAllBundles();
        co_return;
    }
    co_await next_frame();
    const float start = real_time();
    log_switch("Step 6/6 LoadOther: Begin Load Other Scene Object from near to far, time = {0}",
               start);
    if (map->stop) {
        map->ReleaseAllBundles();
        co_return;
    }
    // The object was found two frames ago and may be gone by now. The list of groups is then
    // empty, but the step still runs to its end and tells the script.
    if (!root) VLog::LogError("Error ,in Scene {0} SceneRoot is null", map->name);
    map->stage = Map::kAddingGroups;
    const DependsObjects owners = root ? GetRootDependObjectList(*root) : DependsObjects();
    for (const auto& group : GetSortedLoadingPrefabList(owners, playerPosition)) {
        // Checked before each group, since an update can come between any two of them.
        if (map->outdated()) co_await renew_manifest(map);
        co_await load_group(map, group);
        // A stop takes effect only after the group in progress. What was placed stays, but nothing
        // is combined and the script isn't told.
        if (!map->stop) continue;
        map->ReleaseAllBundles();
        co_await next_frame();
        co_return;
    }
    log_switch("End Load Other Scene Object from near to far, time = {0}, usedTime = {1}",
               real_time(), real_time() - start);
    log_switch("Begin Batch Scene");
    map->stage = Map::kCombining;
    // Released before combining, which uses up meshes that the open bundles would otherwise hand
    // out again.
    map->ReleaseAllBundles();
    co_await combine_meshes(root, owners);
    // Set before the callback, so that a preload begun in it doesn't find this step still running.
    map->stage = Map::kFilled;
    // Else the callback may already be the next map's.
    if (!map->stop) {
        std::exchange(TerrainHelper::GetInstance().LoadSceneOtherCompleteCallback, nullptr).call();
    }
    log_switch("End Batch Scene, time = {0}", real_time());
}

}  // namespace client
