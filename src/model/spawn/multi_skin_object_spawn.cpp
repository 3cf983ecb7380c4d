/*
 * Loads the parts, skeleton and animation set of a look, and joins the parts into one mesh on the
 * skeleton. A first load serves the template, while a change serves one living model; both queue
 * their parts in a `Load`, add the skeleton and animation set through `LoadBoneElement` and then
 * start it. A change first stores the present state in `mBeforeChange`, which `undo_change` puts
 * back when the load or the later `CombineSceneObject` fails. `fetch_missing` stands apart: it
 * downloads what a change would need without touching the model.
 */
#include "model/spawn/multi_skin_object_spawn.h"

#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "core/util/util.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/scene/scene_object.h"
#include "model/model_data.h"
#include "model/model_data_manager.h"
#include "model/spawn/combine_parts.h"
#include "model/spawn/model_resource_manager.h"
#include "model/spawn/visual_property_info.h"
#include "resources/loading/batch_manager.h"
#include "resources/store/res_service.h"

namespace client {
namespace {

constexpr const char* kChangeBatch = "ChangeElementSpawn";

void log_download(const std::string& url) {
    VLog::Log("ChangeElement Resource not found !!! Wait for download!! {0}, {1}", kChangeBatch,
              url);
}

}  // namespace

// A refused look leaves `mHaveCreatedRes` false and the factory empty. Otherwise everything is
// queued in one `Load` before it starts, so parts, skeleton and animation set come to an end
// together.
void MultiSkinObjectSpawn::LoadAsset(VisualPropertyInfo& vpi) {
    if (!vpi.CheckIsValidMultiSkin()) {
        return refuse("Create MultiSkinObjectSpawn failed :invalid VisualPropertyInfo");
    }
    mHaveCreatedRes = true;
    begin_with(vpi);
    Load load(*this, "MultiSkinObjectSpawn", batch_options());
    for (const auto& part : vpi.parts()) LoadElement(part.name, part.mesh, part.material, load);
    LoadBoneElement(load);
    load.start();
}

// A cached skeleton is used at once and adds no request; only an uncached one joins the load. The
// animation set is asked for in both cases, since a change may bring a new set for the same
// skeleton.
void MultiSkinObjectSpawn::LoadBoneElement(Load& load) {
    if (SceneObject* const cached =
            ModelResourceManager::GetInstance().TryGetCacheBone(kept_name(mBoneName))) {
        LoadBone(cached, true);
    } else {
        load.add(AssetType::BoneAsset, mBoneName);
    }
    request_animation_set(load);
}

void MultiSkinObjectSpawn::LoadBoneAsset(const WWWLoader& loader) {
    ModelResourceManager& cache = ModelResourceManager::GetInstance();
    // Asked again although `LoadBoneElement` found nothing: another load may have cached the same
    // skeleton while this one was under way.
    if (SceneObject* const cached = cache.TryGetCacheBone(kept_name(mBoneName)))
        return LoadBone(cached, true);
    const auto* const original = loader.Load<SceneObject>("characterbase");
    if (!original) {
        VLog::LogWarningOrError("MultiSkinObjectSpawn's bone is null, boneName={0}", mBoneName);
        // An empty object stands in, so that the load can go on. It isn't cached, so a later load
        // tries the bundle again.
        return LoadBone(SceneObject::create(), false);
    }
    // The cache gets a copy of its own, apart from the one that goes to `LoadBone`.
    cache.SetResCache(engine::copy(original), ResCacheType::SceneObjectType, kept_name(mBoneName),
                      mEntityType);
    LoadBone(engine::copy(original), true);
}

// Takes the snapshot, switches to change-element mode, then requests only what the change names.
// The result is true as soon as the load has started; a failure arrives later through
// `load_failed`.
bool MultiSkinObjectSpawn::ChangeElement(VisualPropertyInfo& vpi) {
    const auto self = shared_from_this();
    // Must come before the first assignment below, as `undo_change` can only restore what is
    // stored here. A further change replaces the snapshot.
    mBeforeChange = {mCurrentConfiguration, mBoneName,         mAnimName,      mSceneObject,
                     mTemplateSceneObject,  mChangedAnimation, mHaveCreatedRes};
    // Set before anything is requested, because `progress` and `AddDependResKey` go by it: from
    // here on they work for this spawner and not for the factory that other models share.
    mIsChangedElement = true;
    mUseAbsolutePath = vpi.getUseAbsolutePath();
    VisualPropertyInfo change = vpi;  // the script may have the same for other models
    const ModelData* const model = ModelDataManager::Instance().find(mId);
    // This spawner loaded nothing itself, so its part list is empty. It starts from the model's
    // whole look and merges that into the change; otherwise the combined mesh would consist of the
    // changed parts alone.
    if (!mHaveCreatedRes && model && model->GetVPI()) {
        begin_with(*model->GetVPI());
        VisualPropertyInfo::MergeVisualInfo(&change, model->GetVPI().get());
        mHaveCreatedRes = true;
    }

    // The callback holds `self`, so the spawner outlives its load, and a destroyed one stops
    // waiting for downloads.
    Load load(*this, kChangeBatch,
              {.not_found = log_download, .patient = [this, self] { return !mAlreadyDestroyed; }});
    for (const auto& part : change.parts()) {
        if (part.mesh.empty() && part.material.empty()) {
            mCurrentConfiguration.remove(part.name);
        } else {
            CreateElementAsset(part.name, part.mesh, part.material, load);
        }
    }
    // True only when a name is given and differs from the current one, which it then replaces.
    // With "a" as current, a wanted "b" stores "b" and gives true; "a" gives false; an empty name
    // leaves "a" and gives false.
    const auto take = [](std::string& current, const std::string& wanted) {
        return !wanted.empty() && std::exchange(current, wanted) != wanted;
    };
    const bool new_skeleton = take(mBoneName, change.boneName());
    // `take` stands first in the condition on purpose: after `new_skeleton ||` it would be skipped
    // for a new skeleton, and the new animation name would be lost.
    if (take(mAnimName, change.animName()) || new_skeleton) LoadBoneElement(load);
    load.start();
    return true;
}

// Each missing name goes through two batches: first its own bundle, then the pictures that this
// names. It is ticked off only after the second, so an empty set means that the pictures were
// dealt with too.
ObjectSpawn::Missing MultiSkinObjectSpawn::fetch_missing(const VisualPropertyInfo& change) {
    const auto missing = std::make_shared<std::set<std::string>>();
    if (!CommonProxy::bPlayResDownload) return missing;
    // The path mode comes from the change and not from `mUseAbsolutePath`, which still describes
    // the present look.
    const auto url_of = [self = shared(this),
                         is_path = change.getUseAbsolutePath()](const std::string& name) {
        return Util::GetAssetPath(is_path ? name : self->path_in_folder(name));
    };
    for (const std::string& name : change.resources()) {
        if (!ResService::Instance().CheckIsNeedUpdate(url_of(name))) continue;
        // Must precede `fetch`, since `is_wanted` looks for the name in the set.
        missing->insert(name);
        // The callbacks hold the set weakly. When the caller drops it, `lock` gives null, the name
        // no longer counts as wanted and the waiting can end.
        const auto is_wanted = [name, set = std::weak_ptr(missing)] {
            const auto left = set.lock();
            return left && left->contains(name);
        };
        const auto tick_off = [name, set = std::weak_ptr(missing)](const WWWLoaderBatch&) {
            if (const auto left = set.lock()) left->erase(name);
        };
        // Copies the name and the helpers into the callback, as they are gone from the loop by the
        // time it runs.
        fetch({url_of(name)}, is_wanted, [=, self = shared(this)](const WWWLoaderBatch& batch) {
            if (!is_wanted()) return;
            std::vector<std::string> pictures;
            const WWWLoader& loader = *batch.dependentLoaderQueue()[0];
            // A bundle that failed leaves `pictures` empty; the second fetch still runs, and its
            // callback removes the name.
            if (loader.loadedSuccess()) {
                for (const auto& [property, path] :
                     pictures_of(loader, name).value_or(TextsByName())) {
                    if (!is_left_out(property)) pictures.push_back(url_of(path));
                }
            }
            // A material does without those that can't be had now.
            self->fetch(pictures, nullptr, tick_off);
        });
    }
    return missing;
}

// Calls back when all of them have come or can't be had.
void MultiSkinObjectSpawn::fetch(const std::vector<std::string>& urls,
                                 std::function<bool()> patient, BatchComplete done) const {
    // All requests are added before the batch is inserted, so that it is complete when it starts.
    WWWLoaderBatch batch =
        BatchManager::Instance().CreateBatchLoader(kChangeBatch, std::move(done),
                                                   {.immediateCallBack = true,
                                                    .not_found = log_download,
                                                    .patient = std::move(patient),
                                                    .bears_refusals_for = kAsLongAsWanted});
    for (const std::string& url : urls) request(batch, url);
    batch.CmpInsertElementToBatch();
}

// A failed first load empties the factory. A failed change restores the old state before the model
// hears of it, and drops the part handler, which would otherwise wait for a change that no longer
// exists.
void MultiSkinObjectSpawn::load_failed() {
    if (!IsChangingElement()) {
        mHaveCreatedRes = false;  // another's load may still serve its model
        return give_up_template();
    }
    if (mAlreadyDestroyed || !mBeforeChange) return;
    undo_change();
    LoadPartCompleteEvent = nullptr;
    TrySetUseDummyRes();
    if (ModelData* const model = ModelDataManager::Instance().find(mId)) {
        model->OnChangeElementFailed();
    }
}

// Needs a stored snapshot. Emptying `mBeforeChange` first ensures that one change is undone only
// once.
void MultiSkinObjectSpawn::undo_change() {
    Outfit before = *std::exchange(mBeforeChange, std::nullopt);
    // Compared before the old values return: only a skeleton that the change brought is destroyed,
    // never the one that was there before.
    if (mTemplateSceneObject != before.skeleton) engine::destroy_now(mTemplateSceneObject.get());
    mCurrentConfiguration = std::move(before.parts);
    mBoneName = std::move(before.boneName);
    mAnimName = std::move(before.animName);
    mSceneObject = before.object;
    mTemplateSceneObject = before.skeleton;
    mChangedAnimation = before.animation;
    mHaveCreatedRes = before.haveCreatedRes;
}

// Runs for a template as well as for a change. The work on the renderer is passed to `combined`,
// whose null result means failure.
engine::SceneObject* MultiSkinObjectSpawn::CombineSceneObject(SceneObject* root,
                                                              bool changeElement) {
    SceneObject* const made = combined(root, [&] {
        auto* const skin = root->component<engine::SkinnedMeshRenderer>();
        if (!skin) return;
        CombinedParts whole = combine_parts(mCurrentConfiguration.in_order(), *root);
        // Only a newly built mesh is uploaded and named. For a root called "hero" the name becomes
        // "hero_newMesh", or "hero_changeElement" after a change.
        if (whole.is_new) {
            whole.mesh->upload(!CommonConst::ModelOpenUploadMeshDataTrue);
            whole.mesh->set_name(root->name() +
                                 std::string(changeElement ? ChangeElemetMeshName : NewMeshName));
        }
        engine::Mesh* const worn = skin->mesh();
        // The suffix tells who owns the worn mesh. One from an earlier change belongs to this
        // object alone and goes; one ending in "_newMesh" is shared with the template's other
        // copies and must stay.
        if (worn && worn->name().ends_with(ChangeElemetMeshName)) engine::destroy(worn);
        skin->set_mesh(whole.mesh);
        // Without new bones the renderer keeps those it has.
        if (whole.bones) skin->set_bones(std::move(*whole.bones));
        skin->set_shared_materials(std::move(whole.materials));
    });
    // With parts that don't fit, no later change would work either.
    if (!made && mBeforeChange) undo_change();
    // The change is settled either way, so a later `load_failed` finds nothing to undo.
    mBeforeChange.reset();
    return made;
}

}  // namespace client
