/*
 * Builds the template of a one-part model from a mesh, an optional skeleton and a material.
 * `LoadAsset` takes what the cache has and requests the rest in one batch, whose callback starts a
 * coroutine that adds the pieces frame by frame. The skeleton needs the mesh object and its
 * holder, so the mesh comes first. Until `hand_over` gives the object to the factory or to this
 * spawner, it is inactive and held in `mMeshObj`.
 */
#include "model/spawn/no_skin_object_spawn.h"

#include "core/log/vlog.h"
#include "core/z_client_proxy.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/scene/scene_object.h"
#include "model/spawn/mesh_holder.h"
#include "model/spawn/model_resource_manager.h"
#include "model/spawn/visual_property_info.h"
#include "resources/loading/batch_manager.h"

namespace client {

// The base sets the destroyed flag and lets go of the factory and cache; what remains is an object
// still under construction. After `hand_over` `mMeshObj` is null, so a finished template isn't
// touched here.
void NoSkinObjectSpawn::Destroy() {
    ObjectSpawn::Destroy();
    engine::destroy_now(mMeshObj.get());
}

void NoSkinObjectSpawn::LoadAsset(VisualPropertyInfo& vpi) {
    if (!vpi.CheckIsValidNoSkin()) {
        return refuse("Create NoSkinObjectSpawn failed:invalid VisualPropertyInfo");
    }
    mMeshFileName = vpi.parts()[0].mesh;
    mMaterialFileName = vpi.parts()[0].material;
    const std::string boneName = vpi.boneName();
    // An empty mesh or material name is only logged. The load goes on without that piece.
    if (mMeshFileName.empty()) {
        VLog::LogWarningOrError(
            "NoSkinObjectSpawn LoadAsset, meshName is null. sceneKey={0}, materialName={1}, type= "
            "{2}",
            mSceneKey, mMaterialFileName, name_of(mEntityType));
    }
    if (mMaterialFileName.empty()) {
        VLog::LogWarningOrError(
            "NoSkinObjectSpawn LoadAsset, materialName is null. sceneKey={0}, meshName={1}, type= "
            "{2}",
            mSceneKey, mMeshFileName, name_of(mEntityType));
    }
    progress().mFinishedLoadAsset = false;
    // The cache is asked before the batch is made, because `mMeshHolder` and `mMaterialObj` decide
    // below what still has to be requested.
    LoadMesh(ModelResourceManager::GetInstance().TryGetCacheMesh(kept_name(mMeshFileName)));
    LoadMaterial(take_cached_material(mMaterialFileName));

    // Shared, because the callback is created before the requests exist: it sees the pointers that
    // are filled in further down.
    const auto loaders = std::make_shared<Loaders>();
    WWWLoaderBatch batch = BatchManager::Instance().CreateBatchLoader(
        "NoSkinObjectSpawn",
        [self = shared(this), loaders](WWWLoaderBatch batch) {
            zClientProxy::StartRoutineFunc(
                RoutineHandleLoadingComplete(self, std::move(batch), *loaders));
        },
        batch_options());
    // Gives null for a piece that is there already or has no name, and the coroutine skips it. The
    // skeleton passes `false`, as it isn't looked up in the cache here.
    const auto unless = [&](bool there, const std::string& name) {
        return there || name.empty() ? nullptr : &request(batch, GetResPath(name));
    };
    *loaders = {unless(bool(mMeshHolder), mMeshFileName), unless(false, boneName),
                unless(bool(mMaterialObj), mMaterialFileName)};
    // With mesh and material cached and no skeleton named, nothing was requested, so the template
    // is handed over at once.
    batch.dependentLoaderQueue().empty() ? hand_over() : batch.CmpInsertElementToBatch();
}

// Static, with its parameters by value: they live in the coroutine's frame, so the spawner and the
// batch last across the waits.
engine::Routine NoSkinObjectSpawn::RoutineHandleLoadingComplete(
    std::shared_ptr<NoSkinObjectSpawn> self, WWWLoaderBatch batch, Loaders loaders) {
    // Stops only when nobody else needs the result. If a factory is still loading, the coroutine
    // runs to its end even for a destroyed spawner, so that the factory hears of it.
    if (self->CheckAlreadyDestroyed()) co_return;
    // A cached mesh may already have been copied, so that goes first. The factory is emptied
    // before the retry is arranged, as the retry applies only to an empty factory.
    if (!batch.CheckBatchValid()) {
        engine::destroy_now(self->mMeshObj.get());
        self->give_up_template();
        self->load_again_when_downloaded(batch);
        co_return;
    }
    if (loaders.mesh) {
        self->LoadMesh(self->take_mesh(*loaders.mesh, self->mMeshFileName));
        co_await engine::next_frame();
    }
    if (loaders.skeleton) {
        self->AddBoneToSceneObject(loaders.skeleton->Load<SceneObject>("characterbase"));
        co_await engine::next_frame();
    }
    if (loaders.material) {
        const std::string& name = self->mMaterialFileName;
        // Asked before `take_material`, which caches the material itself. If another load has
        // cached it meanwhile, the step is cheap and needs no frame of its own.
        const bool cached =
            ModelResourceManager::GetInstance().TryGetCacheMaterial(self->kept_name(name));
        self->LoadMaterial(self->take_material(*loaders.material, name));
        if (!cached) co_await engine::next_frame();
    }
    self->hand_over();
}

// Works on a copy, since the holder is shared through the cache. For a destroyed spawner no object
// is made, which later hands over null.
void NoSkinObjectSpawn::LoadMesh(MeshHolder* holder) {
    mMeshHolder = holder;
    if (mAlreadyDestroyed || !holder || !holder->MeshContent) return;
    mMeshObj = engine::copy(holder->MeshContent.get());
    mMeshObj->keep_across_scenes();
    mMeshObj->set_active(false);  // nobody is to see it half built
    AddDependResKey(ResCacheType::ObjectType, mMeshFileName);
}

void NoSkinObjectSpawn::LoadMaterial(engine::Material* material) {
    mMaterialObj = material;
    if (material) AddDependResKey(ResCacheType::MaterialType, mMaterialFileName);
}

void NoSkinObjectSpawn::AddBoneToSceneObject(const SceneObject* original) {
    if (!mMeshObj || !mMeshHolder || !original) return;
    SceneObject* const skeleton = engine::copy(original, &mMeshObj->transform());
    // The copied skeleton serves only for its bones, so its own skinned renderer is removed.
    engine::destroy_now(skeleton->component<engine::SkinnedMeshRenderer>());
    if (auto* const skin = mMeshObj->component<engine::SkinnedMeshRenderer>()) {
        // The bones must be those of this copy; bones of the shared original would not move with
        // the model.
        skin->set_bones(mMeshHolder->bones_in(*skeleton));
    }
}

// Ends the load, with or without an object. Clearing `mMeshObj` passes on the ownership, so
// `Destroy` can't destroy the object a second time through it.
void NoSkinObjectSpawn::hand_over() {
    SceneObject* const object = std::exchange(mMeshObj, nullptr).get();
    if (object && mMaterialObj) {
        for (auto* renderer : object->components_in_children<engine::Renderer>()) {
            renderer->set_shared_material(mMaterialObj.get());
        }
    }
    // If the factory doesn't take the object, it becomes this spawner's own template, which the
    // base's `Destroy` destroys.
    if (!SetTemplateSceneObject(object)) mTemplateSceneObject = object;
    mMeshHolder = nullptr;
    mMaterialObj = nullptr;
    // Comes before `SetTemplateFactoryReady`, which reads this progress to decide whether the
    // dummy is still needed.
    progress().mFinishedLoadAsset = true;
    SetTemplateFactoryReady();
}

}  // namespace client
