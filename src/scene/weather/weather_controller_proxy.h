// `WeatherControllerProxy`: sets up the weather of a scene, and tries it out without the game's
// scripts.
//
//     {"class": "WeatherControllerProxy", "quality": 3}
//
// When it starts it registers every kind of weather, with the bundles that they usually have, and
// applies its lightning. The rest are message handlers, for whoever edits the scene:
//
//     proxy.object:SendMessage("LoadRainConfigPreset", 2)
//     proxy.object:SendMessage("ApplyRainConfig")
//     proxy.object:SendMessage("BeginStrikeTest")
//
// The two tests hand their steps to the scripts' "scene.weather_ctrl" while a game runs. When the
// application quits, it ends all weather.
#pragma once

#include <memory>
#include <optional>

#include "engine/scene/component.h"
#include "scene/weather/weather.h"
#include "scene/weather/weather_presets.h"

namespace engine {
class Camera;
class Material;
}  // namespace engine

namespace client {

class WeatherController;

class WeatherControllerProxy : public engine::Component {
public:
    std::shared_ptr<WeatherController> controller;  // from the start on
    Weather::Quality quality = Weather::Quality::Low;

    std::optional<RainConfig> rainConfig;
    std::optional<LightningConfig> lightningConfig;
    std::optional<SnowConfig> snowConfig;

    // The steps of the two tests. They take the place of the lightning's own if they are set.
    std::optional<std::vector<FlashTweenData>> flashTweenData;
    std::optional<std::vector<StrikeTweenData>> strikeTweenData;

    // Parts of the main character, whose materials get the masks.
    engine::Ref<engine::SceneObject> cachedMainRoleTF, cachedMainRoleF, cachedMainRoleB,
        cachedMainRoleS;

    // Only stored.
    engine::Ref<engine::Transform> ref, heightRef, movingRef;
    engine::Ref<engine::Camera> mainCam;
    int downsamplePercent = 100;
    std::string comment;
    bool lightningAreaVisualizable = false;
    float lightningCenterRadius = 1;

    // What the start has found: scripts, and a running game in this scene.
    bool hasLuaScriptMgr = false, isMainStartRunning = false;

    const RainConfig& LoadRainConfigPreset(int selector);
    const LightningConfig& LoadLightningConfigPreset(int);
    const SnowConfig& LoadSnowConfigPreset(int);

    // These do nothing without a configuration, or before the start.
    void ApplyRainConfig();
    void ApplyLightningConfig();
    void ApplySnowConfig();

    void BeginFlashTest();
    void BeginStrikeTest();

    // The first material on or below the object whose name begins like that; null when there is
    // none.
    static engine::Material* GetTargetMat(const engine::SceneObject* g, std::string_view prefix);

    void awake() override;
    void start() override;
    void end() override;
    static void describe(engine::Describe<WeatherControllerProxy>& c);

private:
    void stop_all();

    int quitting_ = 0;  // the listener
};

}  // namespace client
