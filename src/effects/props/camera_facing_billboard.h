// `CameraFacingBillboard`: turns its object's forward to a camera, about the vertical axis only.
#pragma once

#include "engine/scene/component.h"

namespace engine {
class Camera;
}

namespace client {

class CameraFacingBillboard : public engine::Component {
public:
    engine::Ref<engine::Camera> cameraToLookAt;  // the main one at its start, and when it is gone

    void start() override;
    void update() override;
    static void describe(engine::Describe<CameraFacingBillboard>& c);
};

}  // namespace client
