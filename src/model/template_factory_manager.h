// `TemplateFactoryManager`: all template factories by their keys, and the pool of spare copies:
// each model that ends leaves a new one for the next of its look.
//
// The engine ticks it: ready templates go to the models that wait, and factories that nobody has
// used for `CommonConst::TemplateFactoryCacheTime` are released with their pooled objects. Scripts
// run inside the tick; another one that is asked for meanwhile follows it.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>

#include "core/pools/scene_object_pool.h"
#include "engine/scene/component.h"
#include "model/template_factory.h"

namespace client {

class TemplateFactoryManager : public engine::Component {
public:
    using Factories = std::map<std::string, std::shared_ptr<TemplateFactory>, std::less<>>;

    // On an object of its own, which outlives every scene.
    static TemplateFactoryManager& GetInstance();
    TemplateFactoryManager();
    ~TemplateFactoryManager() override;

    // The factory of that key, made when there is none; null for an empty key.
    std::shared_ptr<TemplateFactory> CreateTemplateFactory(const std::string& name);
    // These give null without a factory.
    std::shared_ptr<TemplateFactory> GetTemplateFactory(std::string_view name) const;
    engine::SceneObject* GetTemplateSceneObject(std::string_view name) const;
    engine::SceneObject* ProduceFromFactory(std::string_view name) const;
    const Factories& GetAllTemplateFactory() const { return mTemplateFactoryMap; }
    static float GetFactoryMaxCacheTime();

    // Parks a new copy of that template; nothing without one.
    void AddInstaceToPool(const std::string& key);
    // Active, without a parent, at the world's origin; null when there is none.
    engine::SceneObject* GetInstaceFromPool(const std::string& templateKey);
    void ClearInstancePoolByKey(const std::string& key) { mModelInstacePool.ClearCacheByKey(key); }
    void AddAnimClipToAllPoolObject(const std::string& key, engine::AnimationClip* clip) {
        mModelInstacePool.AddAnimClipToAllPoolObject(key, clip);
    }
    void PoolUpdate() { mModelInstacePool.Update(); }
    const SceneObjectPool& GetModelInstancePool() const { return mModelInstacePool; }

    // Each with a tick of its own.
    void SubCacheTimeAfterChangeScene();
    void ImmediateReleaseAllUnUsedFactory();
    // Of looks with suspiciously many models, for after a change of scene.
    void PrintWarningInfo() const;

    void update() override { tick(GetFactoryMaxCacheTime()); }

    static void describe(engine::Describe<TemplateFactoryManager>& c);

private:
    void tick(float cache_time);
    void release_unused(float cache_time);

    Factories mTemplateFactoryMap;
    SceneObjectPool mModelInstacePool;
    bool mIsUpdating = false;
    std::optional<float> next_tick_;  // its cache time
};

}  // namespace client
