// `Decals`: gives the shader of the renderer beside it "__WorldToObject", anew in every frame, so
// that it can find where a point of the world lies in the decal's box.
#pragma once

#include "engine/graphics/meshes/renderer.h"

namespace client {

class Decals : public engine::Component {
public:
    void start() override;
    void update() override;
    static void describe(engine::Describe<Decals>& c);

private:
    engine::PropertyBlock props;
    engine::Ref<engine::Renderer> render;
};

}  // namespace client
