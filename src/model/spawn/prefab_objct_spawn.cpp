/*
 * Loads a model from a single bundle and makes its instantiated object the template. LoadAsset
 * refuses an invalid look and otherwise starts a batch with one loader, whose callback keeps the
 * spawner alive. AssetLoadingComplete then either gives the template up or hands over the object
 * and declares the factory ready.
 */
#include "model/spawn/prefab_objct_spawn.h"

#include "core/log/vlog.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/scene/scene_object.h"
#include "model/anim/gpu_skinning_player_component.h"
#include "model/spawn/visual_property_info.h"
#include "resources/loading/batch_manager.h"

namespace client {
namespace {

// A baked figure's renderer has none before its player begins.
engine::Material* material_of(const engine::SceneObject& object) {
    const auto* const renderer = object.component<engine::Renderer>();
    if (!renderer) return nullptr;
    if (renderer->shared_material()) return renderer->shared_material();
    const auto* const baked = object.component<GPUSkinningPlayerComponent>();
    return baked ? baked->mtrl.get() : nullptr;
}

}  // namespace

void PrefabObjctSpawn::LoadAsset(VisualPropertyInfo& vpi) {
    if (!vpi.CheckIsValidPrefab()) {
        return refuse("Create prefab object Spawn failed:invalid VisualPropertyInfo");
    }
    BatchOptions options = batch_options();
    options.immediateCallBack = false;
    BatchManager& loads = BatchManager::Instance();
    WWWLoaderBatch batch = loads.CreateBatchLoader(
        "ItemPrefabObjectSpawn",
        [self = shared(this)](WWWLoaderBatch batch) { self->AssetLoadingComplete(batch); },
        std::move(options));
    loads.AddDependentLoaderToBatch(batch, GetResPath(vpi.prefabName()), DownloadPRI_Common);
    batch.CmpInsertElementToBatch();
}

void PrefabObjctSpawn::AssetLoadingComplete(const WWWLoaderBatch& batch) {
    if (CheckAlreadyDestroyed()) return;
    if (!batch.CheckBatchValid()) {
        // A failed download is tried again later. A bundle that came without a main object, below,
        // is not, since loading it again would bring the same.
        give_up_template();
        return load_again_when_downloaded(batch);
    }
    const WWWLoader& loader = *batch.dependentLoaderQueue()[0];
    SceneObject* const object = loader.Instantiate();
    if (!object) {
        VLog::LogError("PrefabObjctSpawn: the bundle has no main object, url = {0}", loader.url());
        return give_up_template();
    }
    spread_render_queue(material_of(*object));
    progress().mFinishedLoadAsset = true;
    if (!SetTemplateSceneObject(object)) {
        // When the template doesn't take the object, the spawner keeps it. If the spawner has been
        // destroyed by then, the object is destroyed at once so that it doesn't stay in the scene.
        mTemplateSceneObject = object;
        if (mAlreadyDestroyed) engine::destroy_now(object);
    }
    SetTemplateFactoryReady();
}

}  // namespace client
