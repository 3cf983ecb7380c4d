// Weather with a host of the test's own: a kind's assets come when the test says so. To scripts,
// "weather" is the controller, and "eye" a camera.
#pragma once

#include "core/log/vlog.h"
#include "engine/content/asset.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/graphics/shading/shader.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene.h"
#include "scene/weather/weather_controller.h"
#include "script/lua_script_mgr.h"
#include "tests/support/client_fixture.h"

namespace client {

using namespace engine;

class WeatherTest : public ClientTest {
public:
    WeatherTest() {
        Layers::read(R"(["Default", "PostProcess", "ZWrite", "VeryFar", "Water", "UI"])");
        WeatherSystemGeneralInterface::LoadDelegate(
            VLog::Log<VLog::Args>, VLog::LogWarning<VLog::Args>, VLog::LogError<VLog::Args>,
            [this](WeatherAssets assets, const std::string& path, WeatherLoaded callback) {
                asked.push_back({std::move(assets), path, std::move(callback)});
            },
            [](std::string_view name) { return Shader::find(name); });
        eye = SceneObject::create("eye")->add_component<Camera>();
        eye->object().set_tag("MainCamera");
        expose("eye", eye.get());
        lua("weather = WeatherSystem.WeatherController.GetInstance()"
            "Kind = WeatherSystem.WeatherController.WeatherType");
        forget_log();  // of starting scripts without a game
    }

    struct Request {
        WeatherAssets assets;
        std::string path;
        WeatherLoaded callback;
    };
    std::vector<Request> asked;
    Ref<Camera> eye;

    // Answers all requests, with a new object for each asset.
    void bring_assets() {
        for (Request& request : std::exchange(asked, {})) {
            WeatherObjects objects;
            for (const WeatherAsset& asset : request.assets) {
                const bool picture = asset.type == &class_of<Texture2D>();
                objects.push_back(picture ? make<Texture2D>(1, 1) : asset.type->make_object());
            }
            request.callback(true, objects);
        }
    }

    // The lines of the log since the last time.
    static std::string heard() {
        std::string text;
        for (const std::string& line : log()) text += line + "\n";
        forget_log();
        return text;
    }
};

}  // namespace client
