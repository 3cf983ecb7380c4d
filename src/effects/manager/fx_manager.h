// `FxManager`: turns the name of an effect into objects that show it. Scripts ask through a
// `SceneFx` or a model's `AttachFx`; they only preload here.
//
// The first request for a name loads its bundles (`effect_bundles.h`) and makes its template, which
// takes some frames. Until then, and for good while effects are hidden or too many particle systems
// play, an instance has an empty, switched-off object. The effect moves into that one, so scripts
// keep what they hold of it. After a load that failed, the next request or preload tries again, and
// serves all that still wait. Those that an outage has cost needn't ask: they show as soon as their
// bundles can be downloaded.
//
// An instance's object is the main role's reserved copy of the template, else a spare one from the
// pool, else a new one. It ends with the instance, which leaves a new copy in its place; a reserved
// one has its successor before it is used, so that the reserve outlasts the template. Spares that
// are shed wait in a queue, of which one ends in each frame. Templates that nobody has used for a
// while expire. Main thread.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/content_age.h"
#include "core/pools/scene_object_pool.h"
#include "core/singleton.h"
#include "effects/fx_options.h"
#include "effects/fx_pass.h"
#include "effects/manager/effect_depend_info.h"
#include "effects/record_pool.h"
#include "engine/lua/values.h"
#include "engine/reset.h"

namespace engine {
class Routine;
class Texture;
class Transform;
}  // namespace engine

namespace client {

class ParticleInstance;
class SceneFx;
class WWWLoaderBatch;

class FxManager : public Singleton<FxManager> {
public:
    using SceneObject = engine::SceneObject;
    using Vector3 = engine::Vector3;
    using LuaFunction = engine::LuaFunction;
    using Names = std::vector<std::string>;

    int use_ASTC_packaging_effects = 0;  // 1: every effect is loaded directly
    std::string FakeSceneObjectName = "_tempFxObj";
    std::string HighLevelEffectPostFixName = "_gj", MidLevelEffectPostFixName = "_zj";
    std::string HighLevelEffectPoolName = "_gjpool", MidLevelEffectPoolName = "_zjpool";
    static inline bool mIsOnlyChangeSceneRelease = false;  // templates never expire
    static inline bool hide_all_effects = false;  // for those that are asked for from now on

    ~FxManager();

    // ---- The driver's (fx_manager.cpp) ----

    void OnUpdate();
    void PoolUpdate();
    void leave_map();  // before another one
    // Without the flag, the reserve and the templates of the weight `DontDestroyOnLoad` stay.
    void ClearAllCache(bool clearHighWeightResource);

    void AddSceneFx(std::shared_ptr<SceneFx> sfx);  // is updated in every frame
    bool RemoveSceneFx(const SceneFx* sfx);
    const std::vector<std::shared_ptr<SceneFx>>& GetSceneFxList() const { return mSceneFxList; }

    // ---- Templates (fx_templates.cpp) ----

    void ReadEffectDependencyConfig();
    std::optional<Names> GetShaderDependencyConfig() const;
    Names GetAllDepenciesByPrefabName(const std::string& bundle) const;

    // False, and the callback is never called, when the template is there or being preloaded
    // already. Else it is called once, also when the load fails. The main role gets one copy
    // reserved, for requests with that strategy.
    bool PreLoadCommonFxTemplate(const std::string& name, LuaFunction sucCallBack,
                                 FxWeight createWeight);
    bool PreLoadMainRoleFxTemplate(const std::string& name, LuaFunction sucCallBack,
                                   FxWeight createWeight,
                                   FxHideStrategy strategy = FxHideStrategy::NotHide);

    bool IsLoading(const std::string& name) const;
    SceneObject* CloneFromTemplate(const std::string& name);  // switched off; null until it's ready
    bool IsDecodedEnd(const std::string& name) const;

    // Effects share their textures by name. One that ends in "_clamp" is clamped.
    engine::Texture* TryGetCacheTexture(const std::string& key) const;
    void AddTextureToCache(const std::string& key, engine::Texture* tex);
    void ReleaseAllCacheEffectTexture();

    // ---- Instances and their objects (fx_instances.cpp) ----

    // Null only without a name. The caller ends it with `DestroyOrCacheObject`.
    std::shared_ptr<ParticleInstance> CreateParticleInstance(
        const std::string& name, Vector3 pos, FxWeight createrWeight, LuaFunction sucCallBack,
        bool forceCreate, FxHideStrategy strategy, bool fixScale);
    bool IsSystemLeisure() const;  // the particle systems that play are within the budget
    std::string GetFxPoolName(const std::string& name, FxHideStrategy strategy) const;

    // Of the instances that no longer wait for their template.
    int GetTotalEffectCount() const { return static_cast<int>(mAllParticleInstance.size()); }
    int GetTotalNonFakeEffectCount() const { return mTotalNonFakeEffectCount; }
    int GetTotalActiveParticleSystemCount() const;
    const std::unordered_map<int, ParticleInstance*>& GetAllParticleInstance() const {
        return mAllParticleInstance;
    }
    int instances_in_use() const { return mParticleInstancePool.in_use(); }

    SceneObject* GetFxInstanceRoot();
    void ClearMainRoleSceneObjectsPool();

    // ---- For the diagnostics ----

    // Copies every effect of the dependency list ten times, and posts how long that took to the
    // address (diag/checks/effect_timing.cpp).
    void SendEffectInitMessage(const std::string& url);

    // Templates and what was copied from them are switched off until they play. Whether that
    // effect's author had left its object switched on; true without a template.
    bool was_switched_on(const std::string& name) const;

    static void describe(engine::Describe<FxManager>& c);

private:
    friend class Singleton<FxManager>;
    friend class ParticleInstance;
    using Object = engine::Ref<SceneObject>;

    // A parent that outlasts scenes, and is made anew should a script destroy it.
    class Root {
    public:
        Root(const char* name, float position);
        engine::Transform& transform();

    private:
        const char* name_;
        float position_;
        Object object_;
    };

    enum class EffectDecodeLevel { ignore = -1, begin, end };
    struct TemplateEffectInfo {
        Object go;
        EffectDecodeLevel decodedLevel = EffectDecodeLevel::begin;
        std::string mainRoleInstanceKey;
        bool was_on = true;
    };
    struct LoadingEffectInfo {
        int hashCode;  // the instance's key in its pool
        int psKey;     // tells this use of the record from later ones
    };
    // All that is known of one name.
    struct Effect {
        FxWeight weight;
        TemplateEffectInfo made = {};
        bool loading = false;
        bool downloading_later = false;
        std::vector<LoadingEffectInfo> waiting = {};
        std::optional<LuaFunction> preload = {};
        double last_use = -1;
        bool used = false;  // since the last check for expiry

        void use();
        bool CanClearTemplate() const { return made.go && !loading && !preload; }
    };

    FxManager();

    Effect* find(const std::string& name);
    bool PreLoadFxTemplateInternal(const std::string& name, LuaFunction sucCallBack,
                                   FxWeight createWeight, const std::string& mainRoleInstanceKey);
    void wait_for_template(const std::string& name, ParticleInstance& instance);
    ParticleInstance* still_waiting(const LoadingEffectInfo& entry) const;
    void CreateLoaderBatch(const std::string& name, const std::string& mainRoleInstanceKey);
    void load_when_downloaded(const WWWLoaderBatch& failed);
    static engine::Routine RoutineDelegateAddTemplete(WWWLoaderBatch batch, Names dependencies,
                                                      std::string mainRoleInstanceKey);
    void AddTemplate(const std::string& name, SceneObject& object, std::string mainRoleInstanceKey);
    void DecodeCallBack(const std::string& name);
    void TryCallPreLoadCompleteCallBack(const std::string& name, const std::string& key);
    void reserve_copy(const std::string& name, const std::string& key);
    void TryClearOutDataTemplate();
    void forget_templates();

    void LoadBundleSuccess(ParticleInstance& instance);
    void DestroyParticleInstance(ParticleInstance& instance);
    void leave_spare(const ParticleInstance& instance);
    void AddActiveParticleCount(ParticleInstance& instance);
    void SubActiveParticleCount(const ParticleInstance& instance);
    void count_real(const ParticleInstance& instance, int change);
    SceneObject* GetMainRoleObjectFromPool(const std::string& key);
    bool AddMainRoleSceneObjectToPool(const std::string& key, SceneObject& go);
    SceneObject* GetSceneObjectFromPool(const std::string& key);
    void AddSceneObjectToPool(const std::string& key, SceneObject& obj);
    void RecoverSceneObject(SceneObject& go, Vector3 pos);
    void PushSceneObjectToDestroy(SceneObject* go);
    SceneObject* PopSceneObjectToDestroy();

    Root pool_root_{"FxInstancePool", -1000}, instance_root_{"SceneFxInstaceRoot", 0};
    Root template_root_{"FxTemplatePool", 0}, reserve_root_{"PreInstanceMainRoleEffectRoot", -1000};

    EffectDependInfo FxdependInfo;
    std::unordered_map<std::string, Effect> effects_;
    std::unordered_map<std::string, engine::Ref<engine::Texture>> mEffectShareTexture;
    double mLastClearTime;
    ContentAge age_;

    SceneObjectPool mFxObjectPool;
    std::unordered_map<std::string, Object> mMainRoleEffectSceneObjects;  // none after an update
    std::map<std::uint32_t, Object> mObjectToDestroy;

    RecordPool<ParticleInstance> mParticleInstancePool;
    std::unordered_map<int, ParticleInstance*> mAllParticleInstance;
    std::unordered_map<std::string, int> mNonFakeEffectDic;  // by pool key
    int mTotalNonFakeEffectCount = 0;

    std::vector<std::shared_ptr<SceneFx>> mSceneFxList;
    FxPass<SceneFx> pass_;

    static const engine::Reset reset_;
};

}  // namespace client
