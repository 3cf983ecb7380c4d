// `MouseLook`: a free camera for testers and developers.
//
//     ImageEffectManager.GetMainCameraSceneObject():AddComponent("MouseLook")
//
// The mouse turns the main camera while its right button is held. W and S fly it forward and back,
// A and D to the left and right, E and Q up and down, but not while the player types into a field.
// It goes by real time, so also while the game stands still.
//
// From its first move on the camera stays where it was flown to, whatever the game does with it.
// The game has it back once this is switched off or ends, another camera is the main one, or
// another map has come.
#pragma once

#include <string>

#include "engine/math.h"
#include "engine/scene/component.h"

namespace engine {
class Camera;
}

namespace client {

class MouseLook : public engine::Component {
public:
    void enable() override;
    void disable() override;
    static void describe(engine::Describe<MouseLook>& c);

private:
    engine::Routine in_every_frame();
    void step();
    void land();

    engine::Vector2 pointer_{0};
    bool turning_ = false;
    engine::Ref<engine::Camera> flown_;
    std::string scene_;                     // in which it is flown
    engine::Vector3 place_{0}, angles_{0};  // of the one that is flown
};

}  // namespace client
