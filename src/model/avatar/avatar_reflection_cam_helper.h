// `AvatarReflectionCamHelper`: while the camera of its object draws, the other side of each
// triangle is drawn, as a mirrored view needs it.
#pragma once

#include "engine/scene/component.h"

namespace client {

class AvatarReflectionCamHelper : public engine::Component {
public:
    void before_render() override;
    void after_render() override { restore(); }
    void disable() override { restore(); }
    static void describe(engine::Describe<AvatarReflectionCamHelper>& c);

private:
    void restore();

    bool oldCulling = false;
    bool inverting_ = false;
};

}  // namespace client
