/*
 * Gets a model its ground shadow, from the shared pool or from a template that is loaded on first
 * use, and moves, hides and scales it. `open` comes first: the other calls reach the object
 * through `transform()`, which answers null until then, so they do nothing. `end` gives the object
 * up and tells the pool.
 */
#include "model/state/circle_shadow.h"

#include "core/content_age.h"
#include "core/text/format.h"
#include "engine/scene/scene_object.h"
#include "model/model_hierarchy_manager.h"
#include "model/spawn/object_spawn.h"
#include "model/template_factory_manager.h"
#include "resources/loading/sync_res_loader.h"

namespace client {
namespace {

using engine::SceneObject;
using engine::Vector3;

// Also for one whose template is older: its spare is for the next.
std::string key() { return ContentAge::keyed(ObjectSpawn::CircleShadowResPath); }

// A spare is cheapest, then a copy of the template; the bundle is read only while there is no
// template. The reference that is added then has no matching release here, and a factory with a
// reference is never due for destruction.
SceneObject* take_shadow() {
    TemplateFactoryManager& factories = TemplateFactoryManager::GetInstance();
    if (SceneObject* pooled = factories.GetInstaceFromPool(key())) return pooled;
    if (!factories.GetTemplateSceneObject(key())) {
        const SceneObject* const original =
            SyncResLoader::LoadSceneObjectFromBundle(ObjectSpawn::CircleShadowResPath);
        if (!original) return nullptr;
        const auto factory = factories.CreateTemplateFactory(key());
        factory->SetTemplateSceneObject(copy(original));
        factory->AddRefCount(1);  // for good
    }
    return factories.ProduceFromFactory(key());
}

}  // namespace

// When the shadow can't be loaded the flag stays set without an object, and the next `open` tries
// again. The flag also has to be set before `follow`, which does nothing while closed.
void CircleShadow::open(int sceneKey, Vector3 model_position) {
    mIsOpenCircleShadow = true;
    if (!mCircleShadowObject) {
        mCircleShadowObject = take_shadow();
        if (!mCircleShadowObject) return;
        mCircleShadowObject->set_name(format("circleShadow_{0}", sceneKey));
        ModelHierarchyManager::Instance().AddToInstanceRoot(mCircleShadowObject.get());
    }
    mCircleShadowObject->set_active(!hidden_);
    follow(model_position);
}

void CircleShadow::close() {
    mIsOpenCircleShadow = false;
    if (mCircleShadowObject) mCircleShadowObject->set_active(false);
}

void CircleShadow::hide(bool hidden) {
    hidden_ = hidden;
    if (transform()) mCircleShadowObject->set_active(!hidden);
}

engine::Transform* CircleShadow::transform() const {
    return mIsOpenCircleShadow && mCircleShadowObject ? &mCircleShadowObject->transform() : nullptr;
}

void CircleShadow::follow(Vector3 model_position) {
    if (!transform()) return;
    transform()->set_position(model_position + mOffsetPosition + Vector3(0, 0.15f, 0));
}

// Only x decides: a scale of 0.5 is taken over whole, one of 1 or more leaves the shadow as it is.
void CircleShadow::shrink_to(Vector3 model_scale) {
    if (transform() && model_scale.x < 1) transform()->set_local_scale(model_scale);
}

void CircleShadow::end() {
    SceneObject* const object = std::exchange(mCircleShadowObject, nullptr).get();
    if (!object) return;
    object->set_active(false);
    destroy(object);
    TemplateFactoryManager::GetInstance().AddInstaceToPool(key());
}

}  // namespace client
