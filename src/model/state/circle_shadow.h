// `CircleShadow`: the dark spot below a model. It is an object of its own, of which all models
// share a pool of spares. It shrinks with its model, and never grows.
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
    void hide(bool hidden);  // with its model, also one that is opened meanwhile
    void follow(engine::Vector3 model_position);
    void shrink_to(engine::Vector3 model_scale);
    void end();

    engine::Transform* transform() const;  // null while it is closed

private:
    engine::Ref<engine::SceneObject> mCircleShadowObject;
    bool mIsOpenCircleShadow = false, hidden_ = false;
};

}  // namespace client
