// `TemplateFactory`: the one template that all models of a look are copies of, and who uses it or
// waits for it.
//
//     EMPTY     nobody is loading: the next model that joins does
//     LOADING   the spawner of the first waiting model builds the template
//     READY     its assets and textures are all there
//     Created   that model has combined it, and all take copies
//
// Waiting models are served in the manager's tick. Should the first be gone before the template is
// combined, the next one loads anew. The factory owns the template, and a reference to each cache
// entry that it is made of. It is shared by `shared_ptr`, since spawners can outlive its release.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/object/ref.h"
#include "model/load_progress.h"

namespace engine {
class AnimationClip;
class SceneObject;
}  // namespace engine

namespace client {

struct ResKey;
class ResValue;

class TemplateFactory : public std::enable_shared_from_this<TemplateFactory> {
public:
    enum class FactoryStatus : int { EMPTY, LOADING, READY, Created };

    explicit TemplateFactory(std::string key);
    ~TemplateFactory();

    const std::string& GetTemplateKey() const { return mTemplateKey; }

    FactoryStatus GetFactoryStatus() const { return mStatus; }
    void SetFactoryStatus(FactoryStatus status) { mStatus = status; }
    bool IsEmpty() const { return mStatus == FactoryStatus::EMPTY; }
    bool IsLoading() const { return mStatus == FactoryStatus::LOADING; }
    bool IsReady() const { return mStatus == FactoryStatus::READY; }
    bool IsCreated() const { return mStatus == FactoryStatus::Created; }
    bool IsReadyOrCreated() const { return IsReady() || IsCreated(); }
    bool IsInvalidStatus() const { return IsReadyOrCreated() && !mSceneObject; }

    // ---- Models, by their ids ----

    // The model uses this look from now on, and waits for its object. True when it is the one to
    // load: it heads the list then, and whatever an earlier load has left is gone.
    bool join(int id);
    void AddRefCount(int id);
    void SubRefCount(int id);
    int GetRefCount() const { return static_cast<int>(mRefEntityIdList.size()); }

    // What a load lacked has come. Unless somebody loads already, those who wait do so anew.
    void load_again();

    // Serves those who wait now, once the template is ready; false when nobody was. Runs scripts.
    bool UpdateWaitingList();

    // ---- For the spawner that loads ----

    LoadProgress progress;
    bool TrySetFactoryReady();  // once all is there

    // Takes the object and parks it. False, and logged, while models use another one.
    bool SetTemplateSceneObject(engine::SceneObject* go);
    engine::SceneObject* GetTemplateSceneObject() const;
    // An active copy at the world's origin. Without a template an empty object, which is logged.
    engine::SceneObject* Produce() const;

    void AddDependResKey(const ResKey& key);  // takes over one reference

    // ---- Clips of a split set, which come late ----

    void SetDependAnimation(std::shared_ptr<ResValue> set) { mDependAnimation = std::move(set); }
    bool GetAllAnimationLoadCompleted() const;
    bool TryLoadAnimAssetBeforePlay(const std::string& animName);
    bool lacks_clip(const std::string& animName) const;  // one of its set
    // To the template and all its copies; false without a template.
    bool AddAnimClipToAllSceneObject(engine::AnimationClip* clip);
    bool CheckNeedRebind();  // true once after that

    // ---- Release ----

    double GetLastUseTime() const { return mLastUseTime; }
    // Has a template that nobody has used for so many seconds.
    bool CheckNeedDestroy(float cache_time) const;
    void SubCacheTimeAfterChangeScene();
    void Destroy();      // the template, then the references
    void ResetStatus();  // the same, and no assets count as loaded

private:
    void begin_load();
    void pass_load_on();
    void DestoyTemplateSceneObject();
    void ClearDependResKey();

    const std::string mTemplateKey;
    FactoryStatus mStatus = FactoryStatus::EMPTY;
    engine::Ref<engine::SceneObject> mSceneObject;
    std::vector<int> mRefEntityIdList, mWaitingEntityIdList;
    std::vector<ResKey> mDependResKeyList;
    std::shared_ptr<ResValue> mDependAnimation;
    double mLastUseTime;
    int loads_ = 0;  // begun so far
    bool mNeedReBind = false;
};

}  // namespace client
