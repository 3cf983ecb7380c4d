// `ModelRotateHelp`: a turntable. It spins an object about its own up axis, and the player turns it
// by dragging anywhere on the screen, a degree for a pixel.
//
//     hero:AddComponent("ModelRotateHelp", false):SetRotateSpeed(0.5)
#pragma once

#include "engine/scene/component.h"

namespace client {

class ModelRotateHelp : public engine::Component {
public:
    float mRotateSpeed = 2;                       // degrees a frame
    bool mSwitch = true;                          // whether it spins by itself
    engine::Ref<engine::SceneObject> mRotateObj;  // without one, its own object

    void SetRotateSpeed(float speed) { mRotateSpeed = speed; }
    void EnableRotate(bool flag) { mSwitch = flag; }
    void SetRotateObject(engine::SceneObject* obj);

    void update() override;
    static void describe(engine::Describe<ModelRotateHelp>& c);

private:
    float mLastMouseLocationX = 0;  // kept from one press to the next; 0: none yet
};

}  // namespace client
