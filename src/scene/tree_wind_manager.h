// `TreeWindManager`: makes a tree sway. Every `changeWindPerTime` seconds it picks a gust along
// `direct`, mostly against it, and eases the vector "WindSpeed" of the tree's material there.
//
// It waits for a mesh renderer whose shader is "Scene/SpeedTree". The material is the shared one:
// one manager moves all trees that have it.
#pragma once

#include <random>

#include "engine/graphics/shading/material.h"
#include "engine/scene/component.h"

namespace client {

class TreeWindManager : public engine::Component {
public:
    bool valid = false;  // content has it; the wind blows either way
    engine::Ref<engine::Material> mat;
    engine::Vector2 direct{1, 1};
    float strength = 1;
    float changeWindPerTime = 4;

    void update() override;
    static void describe(engine::Describe<TreeWindManager>& c);

private:
    bool find_material();
    void pick_gust();

    float timeSinceLastThing = 0;  // until the next gust
    engine::Vector4 lastWindSpeed{0}, newWindSpeed{0}, currentWindSpeed{0};
    std::minstd_rand random;
};

}  // namespace client
