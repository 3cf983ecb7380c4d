/*
 * Loads a model made of one mesh and one material together with its skeleton and animation set,
 * then puts the mesh onto the skeleton's root. The load queues what the cache lacks in one batch;
 * the base class takes the finished batch apart, hands the skeleton back here and keeps mesh and
 * material in `mCurrentConfiguration`, from which the combining step reads them. A change of
 * material runs beside that path, on the living object, and goes by `mWantedMaterial` to tell
 * which wish is the latest.
 */
#include "model/spawn/single_skin_object_spawn.h"

#include "core/log/vlog.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/scene/scene_object.h"
#include "model/model_data.h"
#include "model/model_data_manager.h"
#include "model/spawn/model_resource_manager.h"
#include "model/spawn/visual_property_info.h"
#include "resources/loading/batch_manager.h"

namespace client {

void SingleSkinObjectSpawn::LoadAsset(VisualPropertyInfo& vpi) {
    if (!vpi.CheckIsValidSingleSkin()) {
        return refuse("Create SingleSkinObjectSpawn failed:invalid VisualPropertyInfo");
    }
    begin_with(vpi);
    Load load(*this, "SingleSkinObjectSpawn", batch_options());
    // A cached mesh or material goes into the part at once and adds no request. The animation set
    // has to come after the skeleton, because its animator is put onto the template.
    LoadElement(MainPartName, vpi.parts()[0].mesh, vpi.parts()[0].material, load);
    load.add(AssetType::BoneAsset, mBoneName);
    request_animation_set(load);
    load.start();
}

void SingleSkinObjectSpawn::LoadBoneAsset(const WWWLoader& loader) {
    SceneObject* const skeleton = engine::copy(loader.Load<SceneObject>("characterbase"));
    if (!skeleton) {
        VLog::LogWarningOrError("SingleSkinObjectSpawn's characterBase is null, boneName={0}",
                                mBoneName);
    }
    // An empty object stands in for a missing skeleton, so that the rest of the batch can still be
    // worked through.
    LoadBone(skeleton ? skeleton : SceneObject::create(), false);
}

engine::SceneObject* SingleSkinObjectSpawn::CombineSceneObject(SceneObject* root, bool) {
    return combined(root, [&] {
        const PartElement& body = mCurrentConfiguration.add(MainPartName);
        engine::Mesh& mesh = body.mesh();
        auto* skin = root->component<engine::SkinnedMeshRenderer>();
        if (!skin) skin = root->add_component<engine::SkinnedMeshRenderer>();
        if (!body.meshHolder->BoneContent.empty())
            skin->set_bones(body.meshHolder->bones_in(*root));
        skin->set_mesh(&mesh);
        // Every sub-mesh gets the same material: a mesh with three sub-meshes gets a list of
        // three.
        skin->set_shared_materials(std::vector(mesh.sub_meshes().size(), body.material));
    });
}

bool SingleSkinObjectSpawn::ChangeMaterial(const std::string& materialAsset) {
    if (mIsUseDummyRes) return false;
    mIsChangedElement = true;
    // Set before the cache is asked, so that an earlier wish still loading is dropped: after A
    // (not cached) and then B (cached), B is put on at once, and A's callback finds another name
    // here.
    mWantedMaterial = materialAsset;
    if (auto* cached =
            ModelResourceManager::GetInstance().TryGetCacheMaterial(kept_name(materialAsset))) {
        ChangeMaterialInternal(cached, materialAsset);
        return true;
    }
    BatchManager& loads = BatchManager::Instance();
    WWWLoaderBatch batch = loads.CreateBatchLoader(
        "SingleSkinObject ChangeMaterial",
        [self = shared(this), materialAsset](WWWLoaderBatch batch) {
            // A later wish may have been granted first.
            if (self->mAlreadyDestroyed || self->mWantedMaterial != materialAsset) return;
            if (!batch.CheckBatchValid()) return;
            const WWWLoader& loader = *batch.dependentLoaderQueue()[0];
            self->ChangeMaterialInternal(self->take_material(loader, materialAsset), materialAsset);
        },
        {.patient =
             [self = shared(this), materialAsset] {
                 return !self->mAlreadyDestroyed && self->mWantedMaterial == materialAsset;
             },
         .bears_refusals_for = kAsLongAsWanted});
    loads.AddDependentLoaderToBatch(batch, GetResPath(materialAsset), DownloadPRI_Common);
    batch.CmpInsertElementToBatch();
    return true;
}

void SingleSkinObjectSpawn::ChangeMaterialInternal(engine::Material* material,
                                                   const std::string& name) {
    auto* const renderer = mSceneObject ? mSceneObject->component<engine::Renderer>() : nullptr;
    // Without a material or a renderer nothing changes, and no dependency is recorded for the
    // name.
    if (!material || !renderer) return;
    renderer->set_shared_materials(
        std::vector<engine::Ref<engine::Material>>(renderer->shared_materials().size(), material));
    if (ModelData* model = ModelDataManager::Instance().find(mId)) {
        model->ClearCurrentMats();  // or its next effect would go on with copies of the earlier one
        model->restore_own_look();
    }
    AddDependResKey(ResCacheType::MaterialType, name);
}

}  // namespace client
