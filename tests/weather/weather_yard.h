// Weather with the sample's shaders and bundles, in a yard. Its assets come at once:
//
//     weather().RegistRainSplashes("weather_splashing");
#pragma once

#include "core/log/vlog.h"
#include "engine/graphics/particles/particle_system.h"
#include "scene/weather/weather_controller.h"
#include "tests/scenery/yard.h"

namespace client {

// Registering a kind is finished when the call returns, since the delegate loads from a bundle and
// answers before it returns. Tests can configure and begin a kind in the very next line.
class WeatherYard : public Yard {
public:
    WeatherYard() {
        // Names the layers first, so that tests and weather can find them by name, such as
        // "Terrain" for the ground below splashes.
        Layers::read(R"(["Default", "Water", "Terrain", "Plants", "Collider", "UI", "ZWrite"])");
        WeatherSystemGeneralInterface::LoadDelegate(
            VLog::Log<VLog::Args>, VLog::LogWarning<VLog::Args>, VLog::LogError<VLog::Args>,
            [](const WeatherAssets& assets, const std::string& path, WeatherLoaded callback) {
                Bundle* const bundle = sample_bundle("model/weather/" + path);
                WeatherObjects objects;
                for (const auto& [file, type] : assets) {
                    // Takes the bare name: "a/b/drop.png" gives "drop". Without a slash rfind()
                    // returns npos, and npos + 1 is 0, so the name starts at the front; without a
                    // dot it runs to the end.
                    const std::size_t name = file.rfind('/') + 1;
                    objects.push_back(
                        bundle->load(file.substr(name, file.rfind('.') - name), *type));
                }
                // The objects are in the order of the requested assets, which is how the receiver
                // can tell them apart.
                callback(true, objects);
            },
            [](std::string_view name) { return Shader::find(name); });
    }

    // A heavy fall, for scenes as large as a game's.
    void prepare_snow() {
        weather().RegistSnow("weather_snowy");
        // Goes through the script's interface, where the numbers count by position alone: adding
        // or dropping one shifts all that follow. Angles are in radians.
        lua(R"(
            WeatherSystem.WeatherController.GetInstance():ConfigSnowEffect(
                70, 0.3, 1.5, 2, 0.75, 0.01, -0.03, 1, 0.25, -0.01, -0.05,
                Vector4.New(0.89, 0.97, 1, 0.5),
                Vector4.New(1, 1, 1, 1),
                2.5, 8, 25, Vector3.New(20, 20, 1), Vector3.New(-3, -15, 0), Vector3.New(-1, -7, 0),
                1.5, 40, Vector3.New(28, 20, 1), Vector3.New(-10, -60, 1), Vector3.New(-20, -10, -1),
                25, 15, 0, math.rad(45),
                Vector4.New(2, 2, 2, 1),
                3, 150, Vector3.New(80, 28, 16), 7, 25, 25, 34, 0, math.rad(10))
        )");
    }

    // Some houses on a plain, and a player between them. Gives the place of his feet.
    Transform& village() {
        draw_off_screen(640, 360);
        // Particles get the same random numbers on each run, so that a picture can be compared
        // with a stored one. This must come before an effect begins.
        ParticleSystem::seed(1);
        box({0, -0.5f, 40}, {140, 1, 140}, {0.42f, 0.47f, 0.42f, 1});
        // The y of a house is its height, not its place: 8 puts the centre at 4, so the house
        // stands on the ground at 0.
        for (const Vector3 house : {Vector3(-9, 5, 14), {8, 7, 17}, {-17, 8, 31}, {2, 6, 38}}) {
            box({house.x, house.y / 2, house.z}, {6, house.y, 6}, {0.55f, 0.42f, 0.36f, 1});
        }
        box({0, 0.9f, 0}, {0.7f, 1.8f, 0.5f}, {0.75f, 0.25f, 0.2f, 1});
        return SceneObject::create("feet")->transform();
    }
    static testing::AssertionResult shows(const std::string& name) {
        return looks_like(Graphics::capture(), name, "weather/pictures");
    }

    static WeatherController& weather() { return WeatherController::GetInstance(); }

    // The kind itself, once it is registered.
    template <typename Kind>
    static Kind& kind() {
        // Searches below the controller's object at each call, so a kind that was made anew is
        // found too.
        return *weather().object()->component_in_children<Kind>(true);
    }
};

}  // namespace client
