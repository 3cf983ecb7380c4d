// `MySceneObject`: stands for a scene object in tests of what a switch costs.
#pragma once

#include "engine/object/object.h"

namespace engine {
class SceneObject;
}

namespace client {

class MySceneObject : public engine::Object {
public:
    explicit MySceneObject(engine::SceneObject* object = nullptr);

    void mySetActive1(bool value);  // on, whatever the value
    void mySetActive2(bool /*value*/) {}
    void SetActiveProxy(bool /*value*/) {}

    static void describe(engine::Describe<MySceneObject>& c);

private:
    engine::Ref<engine::SceneObject> object_;
};

}  // namespace client
