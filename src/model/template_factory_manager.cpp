/*
 * Keeps one shared factory for each key in an ordered map and drives them all from a tick: a pass
 * first hands finished templates to waiting models, then erases the factories that have been idle
 * long enough, with their spare copies. Requests for an early release run through the same loop,
 * so one that a script makes during a pass can't erase entries under that pass. Lookups hand out
 * shared pointers, so a factory that a caller holds outlives its entry in the map.
 */
#include "model/template_factory_manager.h"

#include <algorithm>

#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "engine/object/describe.h"
#include "engine/scene/lasting.h"
#include "model/model_data_manager.h"
#include "model/model_hierarchy_manager.h"

namespace client {
namespace {

using engine::SceneObject;

constexpr int kMostPooled = 60;

}  // namespace

TemplateFactoryManager& TemplateFactoryManager::GetInstance() {
    return engine::lasting<TemplateFactoryManager>();
}

TemplateFactoryManager::TemplateFactoryManager()
    : mModelInstacePool([](SceneObject* object) { destroy(object); }, kMostPooled) {}

TemplateFactoryManager::~TemplateFactoryManager() = default;

std::shared_ptr<TemplateFactory> TemplateFactoryManager::CreateTemplateFactory(
    const std::string& name) {
    if (name.empty()) return nullptr;
    // A new key gets a null pointer here, which the next line fills at once: the loops below
    // dereference each entry without a check.
    std::shared_ptr<TemplateFactory>& factory = mTemplateFactoryMap[name];
    if (!factory) factory = std::make_shared<TemplateFactory>(name);
    return factory;
}

std::shared_ptr<TemplateFactory> TemplateFactoryManager::GetTemplateFactory(
    std::string_view name) const {
    // The map's transparent comparator lets a `string_view` be looked up without making a string
    // of it.
    const auto found = mTemplateFactoryMap.find(name);
    return found == mTemplateFactoryMap.end() ? nullptr : found->second;
}

SceneObject* TemplateFactoryManager::GetTemplateSceneObject(std::string_view name) const {
    const auto factory = GetTemplateFactory(name);
    return factory ? factory->GetTemplateSceneObject() : nullptr;
}

SceneObject* TemplateFactoryManager::ProduceFromFactory(std::string_view name) const {
    const auto factory = GetTemplateFactory(name);
    return factory ? factory->Produce() : nullptr;
}

float TemplateFactoryManager::GetFactoryMaxCacheTime() {
    return CommonConst::TemplateFactoryCacheTime;
}

void TemplateFactoryManager::AddInstaceToPool(const std::string& key) {
    SceneObject* const spare = copy(GetTemplateSceneObject(key));
    if (!spare) return;
    ModelHierarchyManager::Instance().AddToInstancePoolRoot(spare);
    mModelInstacePool.AddCache(key, spare);
}

SceneObject* TemplateFactoryManager::GetInstaceFromPool(const std::string& templateKey) {
    SceneObject* const object = mModelInstacePool.TryHitCache(templateKey);
    if (!object) return nullptr;
    // Undoes the parking under the pool's root. Activation comes last, when the object is already
    // detached and in place.
    object->transform().set_parent(nullptr, false);
    object->transform().set_local_position(engine::Vector3(0));
    object->set_active(true);
    return object;
}

void TemplateFactoryManager::SubCacheTimeAfterChangeScene() {
    for (const auto& [key, factory] : mTemplateFactoryMap) factory->SubCacheTimeAfterChangeScene();
    // Applies the changed times now instead of at the engine's next tick; inside a running tick it
    // only queues another pass.
    update();
}

void TemplateFactoryManager::ImmediateReleaseAllUnUsedFactory() { tick(0); }

void TemplateFactoryManager::tick(float cache_time) {
    // Requests that wait are merged into the strictest: 30 seconds and then 0 leave one pass with
    // 0, which releases whatever either would have.
    next_tick_ = std::min(cache_time, next_tick_.value_or(cache_time));
    // A nested call has left its time in `next_tick_` and returns; the loop of the outer call
    // picks it up.
    if (std::exchange(mIsUpdating, true)) return;
    while (next_tick_) {
        // Taken out before the pass, so that a value found afterwards is a request made meanwhile.
        // The optional tells no request from one with 0 seconds.
        const float seconds = *std::exchange(next_tick_, std::nullopt);
        // Scripts may add factories meanwhile, which the map's iterators bear.
        for (const auto& [key, factory] : mTemplateFactoryMap) factory->UpdateWaitingList();
        release_unused(seconds);
    }
    mIsUpdating = false;
}

void TemplateFactoryManager::release_unused(float cache_time) {
    std::erase_if(mTemplateFactoryMap, [&](const auto& entry) {
        const auto& [key, factory] = entry;
        if (!factory->CheckNeedDestroy(cache_time)) return false;
        ClearInstancePoolByKey(key);
        // Destroyed explicitly, since erasing the entry drops only the map's share: somebody may
        // still hold the factory, and the template goes all the same.
        factory->Destroy();
        return true;
    });
}

void TemplateFactoryManager::PrintWarningInfo() const {
    bool warned = false;
    for (const auto& [key, factory] : mTemplateFactoryMap) {
        // A count equal to the limit already warns.
        if (factory->GetRefCount() < CommonConst::TemplateFactoryWarningCount) continue;
        VLog::LogWarning(
            "TemplateFacotry reference count is too big, may be have object leak, check it!! "
            "refCount = {0}, templateKey = {1}",
            factory->GetRefCount(), key);
        warned = true;
    }
    if (warned) {
        VLog::LogWarning("Currently have {0} ModelData Instance in use.",
                         ModelDataManager::Instance().GetModelDataCount());
    }
}

void TemplateFactoryManager::describe(engine::Describe<TemplateFactoryManager>& c) {
    c.base<Component>().collection<&TemplateFactoryManager::mTemplateFactoryMap>(
        "mTemplateFactoryMap");
}

}  // namespace client
