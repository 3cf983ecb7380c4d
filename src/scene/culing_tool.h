// `CulingTool`: tells the main camera how far it sees each kind of a map's things, by their layers
// "Building", "SeneItem", "Plants", "Terrain" and "Mountain". All other layers reach to the far
// plane. It acts as soon as there is a main camera, and again whenever a distance changes. With it
// all of that ends: the camera may stay for the next map.
#pragma once

#include <array>
#include <optional>

#include "engine/scene/component.h"

namespace engine {
class Camera;
}

namespace client {

class CulingTool : public engine::Component {
public:
    float building_cut = 120;
    float sceneItem_cut = 80;
    float plants_cut = 70;
    float Terrain_cut = 300;
    float Mountain_cut = 300;

    void start() override { update(); }
    void update() override;
    void end() override;
    static void describe(engine::Describe<CulingTool>& c);

private:
    std::optional<std::array<float, 5>> applied_;
    engine::Ref<engine::Camera> camera_;  // has them
};

}  // namespace client
