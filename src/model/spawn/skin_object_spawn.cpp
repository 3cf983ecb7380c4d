/*
 * Gathers the bundles that an animated model needs into one batch and turns the finished batch
 * into a template or a changed model. Requests are recorded first and sent together; a routine
 * then walks the loaders and the requests side by side, filling the parts in
 * `mCurrentConfiguration` and recording each asset as a dependency. A load ends in the completion
 * step, which either announces the changed parts or makes the template factory ready, unless the
 * spawner was destroyed or the batch failed.
 */
#include "model/spawn/skin_object_spawn.h"

#include "core/log/vlog.h"
#include "core/z_client_proxy.h"
#include "engine/content/text_asset.h"
#include "engine/scene/scene_object.h"
#include "model/spawn/model_resource_manager.h"
#include "model/spawn/visual_property_info.h"
#include "resources/loading/batch_manager.h"

namespace client {

// ---- Requests ----

SkinObjectSpawn::Load::Load(SkinObjectSpawn& spawner, std::string name, BatchOptions options)
    : spawner_(spawner) {
    spawner.progress().mFinishedLoadAsset = false;
    // The batch is made before any request is known, so the callback shares the list that `add`
    // fills later. It also holds the spawner, which therefore outlives the wait.
    batch_ = BatchManager::Instance().CreateBatchLoader(
        std::move(name),
        [self = shared(&spawner), requests = requests_](WWWLoaderBatch batch) {
            zClientProxy::StartRoutineFunc(
                RoutineHandleLoadingComplete(self, std::move(batch), std::move(*requests)));
        },
        std::move(options));
}

void SkinObjectSpawn::Load::add(AssetType type, const std::string& resName,
                                const std::string& partName) {
    requests_->push_back({type, resName, partName});
}

// Only now are the bundles asked for: a missing one runs the dummy's callback.
void SkinObjectSpawn::Load::start() {
    if (requests_->empty()) return spawner_.AllAssetsLoadComplete();
    // The routine pairs loaders and requests by index, so the bundles are asked for in the order
    // of the list.
    for (const Request& wanted : *requests_) {
        spawner_.request(batch_, spawner_.GetResPath(wanted.resName));
    }
    batch_.CmpInsertElementToBatch();
}

void SkinObjectSpawn::begin_with(VisualPropertyInfo& vpi) {
    mCurrentConfiguration = {};
    // Emptied so that the new load records its animation set again, even when it has the same
    // name.
    mAlreadyAddAnimDependList.clear();
    mPreLoadAnims = vpi.getPreloadAnims();
    mBoneName = vpi.boneName();
    mAnimName = vpi.animName();
}

void SkinObjectSpawn::Destroy() {
    ObjectSpawn::Destroy();
    mCurrentConfiguration = {};
}

void SkinObjectSpawn::LoadElement(const std::string& partName, const std::string& meshName,
                                  const std::string& materialName, Load& load) {
    // A whole part needs both names. `CreateElementAsset` takes either one alone, and then leaves
    // the other half of the part as it is.
    if (meshName.empty() || materialName.empty()) {
        return VLog::LogWarningOrError(
            "SkinObjectSpawn Create element failed, mesh or material name is null. meshName={0}, "
            "materialName={1}, part={2}, boneName={3}",
            meshName, materialName, partName, mBoneName);
    }
    CreateElementAsset(partName, meshName, materialName, load);
}

void SkinObjectSpawn::CreateElementAsset(const std::string& partName, const std::string& meshName,
                                         const std::string& materialName, Load& load) {
    PartElement& part = mCurrentConfiguration.add(partName);
    if (!meshName.empty()) {
        // Cleared first, so that the check after `LoadMesh` tells whether the cache had the mesh.
        // Only a miss becomes a request. The material below goes the same way.
        part.meshHolder = nullptr;
        LoadMesh(partName, ModelResourceManager::GetInstance().TryGetCacheMesh(kept_name(meshName)),
                 meshName);
        if (!part.meshHolder) load.add(AssetType::MeshAsset, meshName, partName);
    }
    if (!materialName.empty()) {
        part.material = nullptr;
        LoadMaterial(partName, take_cached_material(materialName), materialName);
        if (!part.material) load.add(AssetType::TextureAsset, materialName, partName);
    }
}

// ---- What has come ----

bool SkinObjectSpawn::goes_on_with(const WWWLoaderBatch& batch) {
    if (CheckAlreadyDestroyed()) return false;
    if (batch.CheckBatchValid()) return true;
    load_failed();
    // A change of parts that failed is not handed on for another try; a first load is.
    if (!IsChangingElement()) load_again_when_downloaded(batch);
    return false;
}

// The spawner, the batch and the requests are taken by value, so they live in the routine's frame
// while it waits between frames.
engine::Routine SkinObjectSpawn::RoutineHandleLoadingComplete(Self self, WWWLoaderBatch batch,
                                                              Load::Requests requests) {
    if (!self->goes_on_with(batch)) co_return;
    for (std::size_t i = 0; i < requests.size(); ++i) {
        const auto& [type, name, part] = requests[i];
        const WWWLoader& loader = *batch.dependentLoaderQueue()[i];
        if (type == AssetType::BoneAsset) {
            self->LoadBoneAsset(loader);
            continue;
        }
        if (type == AssetType::AnimationAsset) {  // which is the last
            if (auto* const info = loader.Load<engine::TextAsset>("animinfo")) {
                // A bundle with "animinfo" holds a split set. Its clips may need a second batch,
                // so `LoadBreakUpAnimInfo` takes over the completion, and the call at the end of
                // this routine must not run as well.
                co_return self->LoadBreakUpAnimInfo(loader, *info);
            }
            co_await RoutineLoadAnimAsset(self, &loader);
            continue;
        }
        if (type == AssetType::MeshAsset) {
            self->LoadMesh(part, self->take_mesh(loader, name), name);
        } else {
            self->LoadMaterial(part, self->take_material(loader, name), name);
        }
        // Only a mesh or a material gets here; the other types go on with the loop above. A paced
        // load of one mesh, one material and a skeleton thus waits two frames in this loop.
        if (self->is_paced()) co_await engine::next_frame();
    }
    self->AllAssetsLoadComplete();
}

void SkinObjectSpawn::LoadMesh(const std::string& partName, MeshHolder* holder,
                               const std::string& meshName) {
    PartElement* const part = mCurrentConfiguration.find(partName);
    // A null holder, as on a cache miss, leaves the part as it was and records no dependency.
    if (!part || !holder) return;
    part->meshHolder = holder;
    AddDependResKey(ResCacheType::ObjectType, meshName);
}

void SkinObjectSpawn::LoadMaterial(const std::string& partName, engine::Material* material,
                                   const std::string& materialName) {
    PartElement* const part = mCurrentConfiguration.find(partName);
    if (!part || !material) return;
    part->material = material;
    AddDependResKey(ResCacheType::MaterialType, materialName);
}

void SkinObjectSpawn::LoadBone(SceneObject* skeleton, bool needCache) {
    // The routine may have waited some frames since the spawner was destroyed. Nobody else holds
    // this skeleton yet, so it has to end here.
    if (mAlreadyDestroyed) return engine::destroy_now(skeleton);
    if (!SetTemplateSceneObject(skeleton)) {
        skeleton->set_name(format("{0}_{1}", mBoneName, mSceneKey));
        skeleton->keep_across_scenes();
    }
    mTemplateSceneObject = skeleton;
    if (IsChangingElement()) mSceneObject = skeleton;
    if (needCache) AddDependResKey(ResCacheType::SceneObjectType, mBoneName);
    // A cached set is not in the batch, so this is where the template gets its animator. A set
    // that is still to come is added by the routine, after the skeleton.
    if (const auto set = ModelResourceManager::GetInstance().TryGetCacheAnim(kept_set_name())) {
        AddAnimClip(set);
    }
}

void SkinObjectSpawn::AllAssetsLoadComplete() {
    // Set before the calls below, so that whoever they reach finds the load finished.
    progress().mFinishedLoadAsset = true;
    IsChangingElement() ? CallLoadPartCompleteEvent() : SetTemplateFactoryReady();
}

engine::SceneObject* SkinObjectSpawn::combined(SceneObject* root,
                                               const std::function<void()>& combine) {
    try {
        // A null root comes back as null without a call. When `combine` throws, the root is not
        // destroyed here, and what was already put onto it stays.
        if (root) combine();
        return root;
    } catch (const std::exception& failure) {
        VLog::LogWarning(failure.what());
        return nullptr;
    }
}

}  // namespace client
