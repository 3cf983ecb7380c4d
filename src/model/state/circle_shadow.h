// `CircleShadow`: the dark spot below a model. It is an object of its own, from a pool that all
// models share. It shrinks with its model, and never grows.
#pragma once

#include "engine/math.h"
#include "engine/object/ref.h"

namespace engine {
class SceneObject;
class Transform;
}  // namespace engine

namespace client {

class CircleShadow {
public:
    engine::Vector3 mOffsetPosition{0};

    void open(int sceneKey, engine::Vector3 model_position);
    void close();
    void follow(engine::Vector3 model_position);
    void shrink_to(engine::Vector3 model_scale);
    void end();  // it goes back to the pool as it came

    engine::Transform* transform() const;  // null while it is closed

private:
    engine::Ref<engine::SceneObject> mCircleShadowObject;
    engine::Vector3 own_scale_{1};
    bool mIsOpenCircleShadow = false;
};

}  // namespace client
