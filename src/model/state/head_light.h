// `HeadLight`: the pool of light that goes with a model: a flat picture at the height of the map's
// water, or a projector that looks down, as `CommonConst::Use2DHeadLight` says. It is an object of
// its own, which doesn't turn with the model, and goes from map to map with it.
#pragma once

#include <string_view>

#include "engine/math.h"
#include "engine/object/ref.h"

namespace engine {
class Material;
class SceneObject;
}  // namespace engine

namespace client {

class HeadLight {
public:
    struct Settings {
        float size, intensity, farClip;
        int ignoreLayers;
        engine::Color color;
        float aspect;
        engine::Vector3 offset;
    };

    // A light that is there already keeps its size, its layers and its place.
    void open(const Settings& settings, engine::Vector3 model_position);
    void close();
    void hide(bool hidden);  // with its model, also one that is opened meanwhile
    void follow(engine::Vector3 model_position);
    void end();

private:
    void OpenHeadLight2D(const Settings& settings);
    void OpenHeadLight3D(const Settings& settings);
    void create(std::string_view name, std::string_view shader);
    void show();

    engine::Ref<engine::SceneObject> mHeadLight;
    engine::Ref<engine::Material> material_;
    engine::Vector3 mHeadLightOffset{0};
    bool is_open_ = false, hidden_ = false;
};

}  // namespace client
