#include "diag/records/my_scene_object.h"

#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {

MySceneObject::MySceneObject(engine::SceneObject* object) : object_(object) {}

void MySceneObject::mySetActive1(bool /*value*/) {
    if (object_) object_->set_active(true);
}

void MySceneObject::describe(engine::Describe<MySceneObject>&) {}

}  // namespace client
