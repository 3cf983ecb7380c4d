// A yard in the sample's rain, with a pavilion. The camera stands before it; "weather" is the
// controller.
#pragma once

#include "core/log/vlog.h"
#include "engine/graphics/graphics.h"
#include "scene/weather/rain/rain_occluder.h"
#include "scene/weather/weather_controller.h"
#include "tests/scenery/yard.h"

namespace client {

// Sets up what the weather needs from its surroundings, in order: layer names, then the delegates
// for logging, loading and shaders, and only then the controller in Lua, which loads the rain
// through them. Derived fixtures call build() for the scenery.
class RainScene : public Yard {
public:
    explicit RainScene(int width = 0, int height = 0) {
        // A width of 0 leaves the drawing target alone, whatever the height.
        if (width) draw_off_screen(width, height);
        Layers::read(R"(["Default", "PostProcess", "ZWrite", "Water", "Terrain", "UI"])");
        WeatherSystemGeneralInterface::LoadDelegate(
            VLog::Log<VLog::Args>, VLog::LogWarning<VLog::Args>, VLog::LogError<VLog::Args>,
            [](const WeatherAssets& assets, const std::string& path, WeatherLoaded callback) {
                Bundle& bundle = *sample_bundle(path.substr(0, path.rfind('.')));
                WeatherObjects objects;
                for (const WeatherAsset& asset : assets) {
                    // Cuts the name out between the last slash and the last dot: "a/b/rain.prefab"
                    // gives "rain". Without a slash, npos + 1 wraps to 0 and the name starts at
                    // the beginning.
                    const std::size_t name = asset.path.rfind('/') + 1;
                    objects.push_back(bundle.load(
                        asset.path.substr(name, asset.path.rfind('.') - name), *asset.type));
                }
                // Answers before the load call returns, so the rain is there when the next Lua
                // line configures it.
                callback(true, objects);
            },
            [](std::string_view name) { return Shader::find(name); });
        // The tests count on some of these numbers: 9 is the rain's speed, 0.19 the nearest
        // layer's, and the last, 6.5, the camera speed beyond which the rain leans.
        lua(R"(
            weather = WeatherSystem.WeatherController.GetInstance()
            weather:RegistRain("model/weather/weather_rainy.kessab")
            weather:ConfigRainEffect(Color.New(0.757, 0.804, 0.914, 0.2235), 9, 0, 0,
                0.05, 0.19, 12.5, 10.5, 2, 1, 0.44,    0.2, 0.15, 40, 38, 1.69, 4, 0.26,
                0.05, 0.24, 38.5, 40.64, 1, 15, 0.21,  0.05, 0.23, 54.29, 100, 0.92, 15, 0.2, 6.5)
        )");
    }

    // May be called again once the pavilion is destroyed; it also puts the camera back to its
    // first view.
    void build() {
        eye->set_background({0.33f, 0.38f, 0.45f, 1});
        look({0, 1.7f, -9}, {0, 1.9f, 0});
        box({0, -0.5f, 0}, {80, 1, 80}, {0.24f, 0.3f, 0.2f, 1});
        SceneObject* const pavilion = SceneObject::create("pavilion");
        const Color wood{0.42f, 0.3f, 0.2f, 1}, tiles{0.36f, 0.16f, 0.12f, 1};
        for (const float x : {-2.0f, 2.0f}) {
            for (const float z : {-2.0f, 2.0f}) {
                put(*pavilion, *box({x, 1.4f, z}, {0.2f, 2.8f, 0.2f}, wood));
            }
        }
        put(*pavilion, *box({0, 0.05f, 0}, {5, 0.1f, 5}, {0.45f, 0.43f, 0.4f, 1}));
        // Spans heights 2.775 to 3.025, so the posts, which end at 2.8, reach into it, and it
        // stands out 0.2 beyond the floor on each side.
        put(*pavilion, *box({0, 2.9f, 0}, {5.4f, 0.25f, 5.4f}, tiles));
        put(*pavilion, *box({0, 3.3f, 0}, {3.4f, 0.7f, 3.4f}, tiles));
        // The occluder sits on a child of its own beside the roof, yet it is the pavilion's parts
        // that have to keep the rain out.
        SceneObject* const mark = SceneObject::create("mark");
        mark->add_component<RainOccluder>();
        mark->transform().set_parent(&pavilion->transform());
    }
    static void put(SceneObject& home, MeshRenderer& part) {
        part.transform().set_parent(&home.transform());
    }

    static testing::AssertionResult shows(const std::string& name) {
        return looks_like(Graphics::capture(), name, "weather/pictures");
    }
};

}  // namespace client
