// Rain: what its roofs cost, and what drawing it smaller saves.
#include <GLES3/gl3.h>

#include "bench/ratio.h"
#include "bench/sample_shaders.h"
#include "engine/application/device.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/gles/gles_device.h"
#include "engine/graphics/graphics.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene.h"
#include "engine/scene/scene_object.h"
#include "scene/weather/rain/rain_look.h"
#include "scene/weather/rain/rain_occluder.h"
#include "scene/weather/rain/rain_occlusion.h"
#include "scene/weather/weather_controller.h"
#include "tools/files.h"

namespace client {
namespace {

using namespace engine;

const bench::Group occluders([] {
    // The second name is layer 1, the number that the yardstick's loop uses too.
    Layers::read(R"(["Default", "ZWrite"])");
    Transform& home = SceneObject::create("home")->transform();
    std::vector<Ref<SceneObject>> all;
    // 1,001 objects: the first carries the occluder component and stays out of `all`, the other
    // 1,000 have only a renderer and are what the yardstick moves.
    for (int i = 0; i <= 1000; ++i) {
        SceneObject* const object = SceneObject::create();
        object->transform().set_parent(&home);
        if (i == 0) {
            object->add_component<RainOccluder>();
        } else {
            object->add_component<MeshRenderer>();
            all.emplace_back(object);
        }
    }
    RainOcclusion occlusion(home);
    occlusion.SetCapturing(true);
    occlusion.Update(*SceneObject::create("eye")->add_component<Camera>(),
                     *make<Material>(static_cast<Shader*>(nullptr)));  // finds them
    // Nothing in this bench makes this camera. It is under `home` only once the occlusion has been
    // set up, so the search has to come after that.
    Camera& above = *home.find("RainCollisionCamera")->object().component<Camera>();

    std::vector<int> own(all.size());
    bench::ratio(
        "moving 1,000 occluders of the rain there and back, against a loop", 1.5,
        [&] {
            // Calls the hooks around a camera's rendering directly. The move there and back is
            // timed without any drawing between.
            Camera::on_before_cull()(above);
            Camera::on_after_render()(above);
        },
        [&] {
            // Remembers each object's own layer before changing it, then puts them all back in a
            // second pass, so each call starts from the same state.
            for (std::size_t i = 0; i < all.size(); ++i) {
                own[i] = all[i]->layer();
                all[i]->set_layer(1);
            }
            for (std::size_t i = 0; i < all.size(); ++i) all[i]->set_layer(own[i]);
        });
});

// The sample's shaders and its bundle, from their sources.
void install_host() {
    bench::load_sample_shaders("weather_");
    // Answers at once, within the call, whatever assets are asked for, so the rain needs no frames
    // to wait for its loading.
    const auto load = [](WeatherAssets, const std::string&, WeatherLoaded loaded) {
        const auto file = [](const std::string& name) {
            const std::string text =
                tools::read_file("sample/bundles/model/weather/weather_rainy/" + name);
            // Copies the text byte by byte into the unsigned bytes that the mesh and image readers
            // are given.
            return std::vector<std::uint8_t>(text.begin(), text.end());
        };
        MeshData cone = MeshKind::read(file("DoubleCone.mesh.json"));
        loaded(true,
               {make<Texture2D>(*decode_image(file("RainDiffuse.png"))), MeshKind::make(cone)});
    };
    // Shaders are looked up by name, so the sample's have to be loaded before anything asks for
    // one; that is why they come first above.
    WeatherSystemGeneralInterface::LoadDelegate(
        nullptr, nullptr, nullptr, load, [](std::string_view name) { return Shader::find(name); });
}

const bench::Group smaller([] {
    // The device comes before the shaders, textures and meshes that are made for it.
    Graphics::set_device(std::make_unique<gles::GlesDevice>(gles::open_offscreen()));
    Screen::set_size(1280, 720);
    Layers::read(R"(["Default", "ZWrite", "PostProcess"])");
    install_host();
    auto* const eye = SceneObject::create("eye")->add_component<Camera>();
    auto* const direct = SceneObject::create("direct")->add_component<Camera>();

    WeatherController& weather = WeatherController::GetInstance();
    // Registering, configuring and beginning follow in this order, after `install_host` has set
    // the delegates that supply the assets.
    weather.RegistRain("");
    RainLook look;
    look.rainColor = {0.76f, 0.8f, 0.91f, 0.22f};
    look.layer1SpeedY = look.layer2SpeedY = look.layer3SpeedY = look.layer4SpeedY = 0.2f;
    look.layer1TilingU = look.layer1TilingV = 12;
    look.layer2TilingU = look.layer2TilingV = look.layer3TilingU = look.layer3TilingV = 40;
    look.layer4TilingU = look.layer4TilingV = 60;
    look.layer1Brightness = look.layer2Brightness = look.layer3Brightness = 1;
    look.layer4Brightness = 1;
    weather.ConfigRainEffect(look);
    // Only `eye` is given to the controller, with down-sampling; `direct` is left as a plain
    // camera for the yardstick.
    weather.BeginRaining(eye, nullptr, Weather::Quality::Low, {},
                         WeatherController::DownSampling{0.5f, 0.6f});
    // Not made by this bench, so it is looked up by name only after the rain has begun.
    Camera& small = *Scene::find("PostProcesCam")->component<Camera>();

    const auto draw = [](std::initializer_list<Camera*> cameras) {
        for (Camera* const camera : cameras) camera->render();
        // Waits until GL has done the work of all the cameras, so the measured time holds the
        // drawing and not just the handing over of commands.
        glFinish();
    };
    bench::ratio(
        "drawing rain smaller at 1280 x 720, against drawing it directly", 0.9,
        [&] {
            // The small camera goes first, so that what it draws is ready when `eye` renders.
            draw({&small, eye});
        },
        [&] { draw({direct}); });
});

}  // namespace
}  // namespace client
