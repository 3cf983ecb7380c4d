/*
 * Holds one template object, the resources it depends on and the ids of the models that use it or
 * wait for it. The first model to `join` an empty factory loads, and the others queue behind it.
 * `UpdateWaitingList` tells them once the template is ready, or passes the load on if the loader
 * is gone. When the last reference goes the idle time starts to count, and `CheckNeedDestroy` says
 * when it has been long enough.
 */
#include "model/template_factory.h"

#include <algorithm>

#include "core/files/file_name.h"
#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "engine/application/time.h"
#include "engine/scene/scene_object.h"
#include "model/model_data.h"
#include "model/model_data_manager.h"
#include "model/model_hierarchy_manager.h"
#include "model/own_mesh.h"
#include "model/spawn/model_resource_manager.h"
#include "model/spawn/object_spawn.h"
#include "model/template_factory_manager.h"

namespace client {
namespace {

using engine::SceneObject;

ModelData* model_of(int id) { return ModelDataManager::Instance().find(id); }

}  // namespace

TemplateFactory::TemplateFactory(std::string key)
    : mTemplateKey(std::move(key)), mLastUseTime(engine::Time::real()) {}

TemplateFactory::~TemplateFactory() = default;

// True tells the caller to load; false means that it is queued and will be called. The reference
// is counted in both cases.
bool TemplateFactory::join(int id) {
    if (IsInvalidStatus()) {
        VLog::LogWarningOrError("templateFactory is Ready, but gameobject is null! check it!! {0}",
                                mTemplateKey);
        mStatus = FactoryStatus::EMPTY;
    }
    AddRefCount(id);
    if (!IsEmpty()) {
        mWaitingEntityIdList.push_back(id);
        return false;
    }
    std::erase_if(mWaitingEntityIdList,
                  [id](int other) { return other == id || !model_of(other); });
    // The front of the list is by rule the model that loads: `UpdateWaitingList` and
    // `pass_load_on` rely on that.
    mWaitingEntityIdList.insert(mWaitingEntityIdList.begin(), id);
    begin_load();
    return true;
}

// Spares of the former template go first, then the template and its resources. The raised count
// lets a running `UpdateWaitingList` notice the new load.
void TemplateFactory::begin_load() {
    TemplateFactoryManager::GetInstance().ClearInstancePoolByKey(mTemplateKey);
    ResetStatus();
    mStatus = FactoryStatus::LOADING;
    ++loads_;
}

// An id counts once, however often it is added, so a single `SubRefCount` releases it.
void TemplateFactory::AddRefCount(int id) {
    if (std::ranges::find(mRefEntityIdList, id) == mRefEntityIdList.end()) {
        mRefEntityIdList.push_back(id);
    }
}

void TemplateFactory::SubRefCount(int id) {
    // The time is taken only when the last id is really removed. A release of an unknown id
    // doesn't prolong the life of an idle template.
    if (std::erase(mRefEntityIdList, id) && mRefEntityIdList.empty()) {
        mLastUseTime = engine::Time::real();
    }
}

bool TemplateFactory::UpdateWaitingList() {
    if (IsEmpty() && mRefEntityIdList.empty()) {
        // An empty factory is never released: so it keeps nothing of a load that has failed.
        mWaitingEntityIdList.clear();
        ResetStatus();
    }
    if (mWaitingEntityIdList.empty() || !IsReadyOrCreated()) return false;
    // Ready means that the parts are there but not yet combined, which is the front model's work.
    // If that model is gone, the next has to load them itself.
    if (IsReady() && !model_of(mWaitingEntityIdList.front())) {
        pass_load_on();
        return false;
    }

    // The list is emptied before the calls, because a model that is called may join again and add
    // to it.
    const std::vector<int> waiting = std::exchange(mWaitingEntityIdList, {});
    const int load = loads_;
    for (const int id : waiting) {
        const ModelData* const model = model_of(id);
        if (!model) continue;
        // The models not yet called wait for the new load instead, behind the one that started it.
        if (loads_ != load) {  // a script has made somebody load anew
            mWaitingEntityIdList.push_back(id);
            continue;
        }
        model->spawner()->CallLoadCompleteEvent();
    }
    return true;
}

void TemplateFactory::load_again() {
    if (IsEmpty()) pass_load_on();
}

// Only the spawner that has loaded the parts can combine them.
void TemplateFactory::pass_load_on() {
    // Models that are gone are dropped first, since the front one is used below without a check.
    std::erase_if(mWaitingEntityIdList, [](int id) { return !model_of(id); });
    if (mWaitingEntityIdList.empty()) {
        ResetStatus();
        mStatus = FactoryStatus::EMPTY;
        return;
    }
    begin_load();
    model_of(mWaitingEntityIdList.front())->CreateWithConfig();
}

// A factory whose template has been created doesn't fall back to ready.
bool TemplateFactory::TrySetFactoryReady() {
    if (!progress.AllDependAssetAreReady() || IsCreated()) return false;
    mStatus = FactoryStatus::READY;
    return true;
}

// A template that is in use isn't replaced. On success the factory owns the object and destroys it
// later; setting the same object again must not destroy it, hence the comparison.
bool TemplateFactory::SetTemplateSceneObject(SceneObject* go) {
    if (!go) return false;
    if (GetRefCount() > 0 && mSceneObject) {
        VLog::LogWarningOrError(
            "Try to set an already exit template to an another!! templateKey = {0}", mTemplateKey);
        return false;
    }
    if (mSceneObject.get() != go) DestoyTemplateSceneObject();
    mSceneObject = go;
    go->set_name(bare_file_name(mTemplateKey));
    ModelHierarchyManager::Instance().AddToObjectTemplateRoot(go);
    return true;
}

SceneObject* TemplateFactory::GetTemplateSceneObject() const { return mSceneObject.get(); }

// Without a template the caller still gets an object, an empty one, and needn't check for null.
SceneObject* TemplateFactory::Produce() const {
    if (!mSceneObject) {
        VLog::LogWarningOrError(
            "Template game object is still null when try to produce game object from template!!!");
        return SceneObject::create();
    }
    SceneObject* const object = copy(mSceneObject.get());
    object->transform().set_local_position(engine::Vector3(0));
    object->set_active(true);
    return object;
}

void TemplateFactory::AddDependResKey(const ResKey& key) { mDependResKeyList.push_back(key); }

// A factory without an animation set has nothing to wait for, so it counts as complete.
bool TemplateFactory::GetAllAnimationLoadCompleted() const {
    return !mDependAnimation || mDependAnimation->GetAnimationLoadCompleted();
}

bool TemplateFactory::TryLoadAnimAssetBeforePlay(const std::string& animName) {
    return !mDependAnimation || mDependAnimation->TryLoadAnimAssetBeforePlay(animName);
}

bool TemplateFactory::lacks_clip(const std::string& animName) const {
    return mDependAnimation && !mDependAnimation->GetOneAnimationLoadCompleted(animName);
}

// The clip has to reach the template for copies yet to come, the objects of the models that hold a
// reference, and the spares in the pool. A rebind is noted only when the template took the clip.
bool TemplateFactory::AddAnimClipToAllSceneObject(engine::AnimationClip* clip) {
    if (!mSceneObject || !clip) {
        VLog::LogError(
            "AddAnimClipToAllSceneObject failed, this.mSceneObject is null, mTemplateKey = {0}",
            mTemplateKey);
        return false;
    }
    if (SceneObjectPool::add_late_clip(*mSceneObject, *clip)) mNeedReBind = true;
    for (const int id : mRefEntityIdList) {
        const ModelData* const model = model_of(id);
        SceneObject* const object = model ? model->GetInstanceObjNoCheck() : nullptr;
        if (object) SceneObjectPool::add_late_clip(*object, *clip);
    }
    TemplateFactoryManager::GetInstance().AddAnimClipToAllPoolObject(mTemplateKey, clip);
    return true;
}

// Reading clears the mark, so only one caller gets to see it.
bool TemplateFactory::CheckNeedRebind() { return std::exchange(mNeedReBind, false); }

bool TemplateFactory::CheckNeedDestroy(float cache_time) const {
    return mRefEntityIdList.empty() && IsReadyOrCreated() &&
           engine::Time::real() - mLastUseTime >= cache_time;
}

// Moving the last use back makes an idle template look older: if the constant were 60, one unused
// for 10 seconds would count as 70. Those in use are left alone, as their time is taken on
// release.
void TemplateFactory::SubCacheTimeAfterChangeScene() {
    if (mRefEntityIdList.empty()) mLastUseTime -= CommonConst::FactorySubTimeAfterChangeScene;
}

void TemplateFactory::Destroy() {
    DestoyTemplateSceneObject();
    ClearDependResKey();
}

// The status itself stays as it was; callers that need another set it afterwards.
void TemplateFactory::ResetStatus() {
    Destroy();
    progress.mFinishedLoadAsset = false;
}

void TemplateFactory::DestoyTemplateSceneObject() {
    SceneObject* const object = std::exchange(mSceneObject, nullptr).get();
    if (!object) return;
    // The template's own mesh is reached through its renderer, so it has to go before the object
    // does.
    destroy(own_mesh(object->component<engine::SkinnedMeshRenderer>(), kTemplateMeshEnding));
    destroy(object);
}

// Each key that was added gives back one reference, also when it is listed twice. Both members are
// emptied first, so a second call releases nothing again.
void TemplateFactory::ClearDependResKey() {
    if (const auto set = std::exchange(mDependAnimation, nullptr)) set->RemoveReferenceFac(*this);
    for (const ResKey& key : std::exchange(mDependResKeyList, {})) {
        ModelResourceManager::GetInstance().SubResRefCount(key);
    }
}

}  // namespace client
