// `AvatarShadowBlur`: blurs the texture that the camera of its object has just drawn into. Content
// puts it onto the camera of a preview's shadow.
#pragma once

#include "engine/scene/component.h"

namespace engine {
class Material;
}

namespace client {

class AvatarShadowBlur : public engine::Component {
public:
    AvatarShadowBlur();
    ~AvatarShadowBlur() override;

    int power = 1;       // divides the sides of the pictures that it works on
    int iterations = 0;  // each blurs across two directions, three times as far as the one before
    float radius = 0;    // the last one's reach, in 300ths of the picture's height

    void after_render() override;
    void end() override;
    static void describe(engine::Describe<AvatarShadowBlur>& c);

private:
    engine::Ref<engine::Material> material_;
};

}  // namespace client
