// `ModelHierarchyManager`: the five roots under which all objects of models stand. They outlive
// every scene. What waits in a pool is parked: switched off, and far away. Null is fine everywhere.
#pragma once

#include <array>

#include "core/singleton.h"
#include "engine/object/ref.h"

namespace engine {
class SceneObject;
class Transform;
}  // namespace engine

namespace client {

class ModelHierarchyManager : public Singleton<ModelHierarchyManager> {
public:
    ModelHierarchyManager();
    ~ModelHierarchyManager();

    // These two keep the object's place in the world.
    void AddToInstanceRoot(engine::SceneObject* object);
    void AddtoTempSceneObjectRoot(engine::SceneObject* object);

    void AddToInstancePoolRoot(engine::SceneObject* object) { park(object, kInstancePool); }
    void AddToObjectTemplateRoot(engine::SceneObject* object) { park(object, kTemplates); }
    void AddToBoneTemplateRoot(engine::SceneObject* object) { park(object, kSkeletons); }

    engine::Transform* GetModelInstanceRoot() { return &root(kInstances); }

    // To the debug log: a line for each object directly below that root.
    void GetModelRootNodeAllInfo();
    void GetModelTemplatePoolNodeAllInfo();

private:
    enum Root { kInstances, kInstancePool, kSkeletons, kTemplates, kTemporary, kRootCount };

    engine::Transform& root(Root which);  // made anew should a script have destroyed it
    void park(engine::SceneObject* object, Root which);
    void dump(Root which, const char* title);

    std::array<engine::Ref<engine::Transform>, kRootCount> roots_;
};

}  // namespace client
