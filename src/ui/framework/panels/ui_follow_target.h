// `UIFollowTarget`: keeps an object of the UI at the place on the screen where something in the
// world is seen, and far out of sight while that is behind the camera.
//
//     UIFollowTarget.Create(name_plate.transform, head)
//
// One whose target is gone waits for `delayTime`, and then destroys its own object.
#pragma once

#include <optional>
#include <string>

#include "engine/scene/component.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UIFollowTarget : public engine::Component {
public:
    Ref<Transform> target;
    Ref<Camera> gameCamera;  // the main camera, unless one is set
    Ref<Camera> uiCamera;    // the window manager's, likewise; it then takes that one's layer
    float delayTime = 0;
    float deleteTime = -1;  // the real time at which it first missed a target

    // Only kept for scripts.
    bool disableIfInvisible = true;
    std::string hudResname;

    // A widget follows by itself, and gets no component.
    static void Create(Transform* src, Transform* tar, std::optional<bool> threeDMode = {});

    void start() override;
    void update() override;

    static void describe(engine::Describe<UIFollowTarget>& c);

private:
    void take_ui_camera();
    void wait_for_end();

    Vector3 lastPos{0};
};

}  // namespace client
