/*
 * Owns no pool itself: each update is handed to the template factories and then to the effects,
 * whereas clearing, also on `Destroy`, reaches the effects alone.
 */
#include "effects/pool_manager.h"

#include "effects/manager/fx_manager.h"
#include "engine/object/describe.h"
#include "model/template_factory_manager.h"

namespace client {

void PoolManager::OnUpdate() {
    TemplateFactoryManager::GetInstance().PoolUpdate();
    FxManager::Instance().PoolUpdate();
}

void PoolManager::ClearAllCache(bool clearHighWeightResource) {
    FxManager::Instance().ClearAllCache(clearHighWeightResource);
}

void PoolManager::describe(engine::Describe<PoolManager>& c) {
    c.base<Singleton<PoolManager>>()
        .property<&shared>("instance")
        .function<&PoolManager::ClearAllCache>("ClearAllCache", "clearHighWeightResource");
}

}  // namespace client
