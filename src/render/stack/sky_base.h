// `SkyBase`: what the post-processing stack reads of a sky, to draw it and its light shafts. The
// scene's sky manager derives from it. The stack reads all of it anew in every frame.
#pragma once

#include <optional>

#include "render/stack/light_shaft_param.h"

namespace engine {
class Material;
class Mesh;
}  // namespace engine

namespace client {

class SkyBase : public engine::Component {
public:
    ~SkyBase() override;

    engine::Ref<engine::Mesh> skyMesh;
    engine::Ref<engine::Material> skyMat;
    engine::Ref<engine::Material> blitMat;  // stretches the small sky over the camera's picture
    engine::Ref<engine::Material> lightshaftMat, clearlightshaftMat;
    engine::Ref<engine::Transform> sun;

    struct Look {
        float skyboxScale;
        float solarTime;  // where the gradients of the shafts are read
        const LightShaftParam& lightShaftParam;
    };
    // None while it has no parameters: then neither sky nor shafts are drawn.
    virtual std::optional<Look> look() const = 0;

    static void describe(engine::Describe<SkyBase>& c);

protected:
    SkyBase();
};

}  // namespace client
