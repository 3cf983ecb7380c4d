/*
 * Drives the shared weather controller on behalf of one scene. The start registers four kinds of
 * weather and applies the lightning that the scene stored, while rain and snow wait for messages.
 * A Load handler only fills an optional configuration, and nothing reaches the controller until
 * the matching Apply handler runs. The tests write tween steps out as Lua source; the strike test
 * calls the controller directly when no game runs. A listener added in `awake` stops the weather
 * on quitting, and `end` takes it off again.
 */
#include "scene/weather/weather_controller_proxy.h"

#include <algorithm>

#include "core/text/format.h"
#include "engine/application/application.h"
#include "engine/application/log.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/object/describe.h"
#include "engine/scene/scene.h"
#include "scene/weather/weather_controller.h"
#include "script/lua_script_mgr.h"

namespace client {
namespace {

constexpr std::string_view kScript = "require(\"scene.weather_ctrl\");WeatherCtrl.GetInstance():";

// Matches part of a name, so a class with a namespace before its name is found too, and so would
// "MainStartup" be for "MainStart". The first in the registry's order wins.
const engine::ClassInfo* class_named_like(std::string_view part) {
    const auto classes = engine::Classes::all();
    const auto found = std::ranges::find_if(classes, [=](const engine::ClassInfo* info) {
        return info->name().find(part) != std::string::npos;
    });
    return found == classes.end() ? nullptr : *found;
}

}  // namespace

void WeatherControllerProxy::awake() {
    // The lambda holds a bare `this`, so the listener must not outlive the component: `end`
    // removes it by the number kept here.
    quitting_ = engine::Application::quitting.add([this] { stop_all(); });
}

void WeatherControllerProxy::start() {
    // Both flags are sampled once. A "MainStart" that appears later leaves `isMainStartRunning`
    // false, and the strike test keeps calling the controller directly.
    hasLuaScriptMgr = class_named_like("LuaScriptMgr");
    const engine::ClassInfo* const main_start = class_named_like("MainStart");
    isMainStartRunning = main_start && !engine::Scene::components(*main_start).empty();

    // This is a strong reference. If scripts let go of the instance, the component keeps the old
    // one, and a later `GetInstance` gives others a different one.
    controller = WeatherController::GetInstance().shared_from_this();
    controller->RegistRain("model/weather/weather_rainy.kessab");
    controller->RegistRainSplashes("model/weather/weather_splashing.kessab");
    controller->RegistLightning("");
    controller->RegistSnow("model/weather/weather_snowy.kessab");
    ApplyLightningConfig();
}

// Weather that is under way goes on after this; only the listener goes.
void WeatherControllerProxy::end() { engine::Application::quitting.remove(quitting_); }

void WeatherControllerProxy::stop_all() {
    if (!controller) return;
    controller->StopRaining();
    controller->StopRainSplashing();
    controller->StopRainRipples();
    controller->StopLightning(true);
    controller->StopSnowing();
}

// ---- Presets ----

const RainConfig& WeatherControllerProxy::LoadRainConfigPreset(int selector) {
    return rainConfig.emplace(RainConfig::preset(selector));
}

// The argument is ignored. The steps are copied into the test fields too, because the tests prefer
// those: steps set earlier would otherwise override the preset just loaded.
const LightningConfig& WeatherControllerProxy::LoadLightningConfigPreset(int) {
    lightningConfig = LightningConfig::preset();
    flashTweenData = lightningConfig->flashTweenData;
    strikeTweenData = lightningConfig->strikeTweenData;
    return *lightningConfig;
}

const SnowConfig& WeatherControllerProxy::LoadSnowConfigPreset(int) {
    return snowConfig.emplace(SnowConfig::preset());
}

// Without registered rain, the splashes and masks are skipped as well. One `RainConfig` serves
// both calls because it derives from both looks.
void WeatherControllerProxy::ApplyRainConfig() {
    if (!controller || !controller->rain() || !rainConfig) return;
    const RainConfig& config = *rainConfig;
    controller->ConfigRainEffect(config);
    controller->ConfigRainSplashesEffect(config);

    const struct {
        const engine::Ref<engine::SceneObject>& part;
        std::string_view prefix;
        engine::Vector4 coefficient, constant;
    } masks[]{{cachedMainRoleTF, "zjtf", config.tf_MaskCoefficient, config.tf_MaskConsttant},
              {cachedMainRoleF, "zjf", config.f_MaskCoefficient, config.f_MaskConsttant},
              {cachedMainRoleS, "zjs", config.s_MaskCoefficient, config.s_MaskConsttant},
              {cachedMainRoleB, "zjb", config.b_MaskCoefficient, config.b_MaskConsttant}};
    for (const auto& [part, prefix, coefficient, constant] : masks) {
        engine::Material* const material = GetTargetMat(part.get(), prefix);
        if (!material) continue;
        material->set(Weather::UNIFORM_PBR_ATTR_COEFFICIENT, coefficient);
        material->set(Weather::UNIFORM_PBR_ATTR_CONSTANT, constant);
    }
}

void WeatherControllerProxy::ApplyLightningConfig() {
    if (controller && lightningConfig) controller->ConfigLightningEffect(*lightningConfig);
}

void WeatherControllerProxy::ApplySnowConfig() {
    if (!controller || !snowConfig) return;
    // The conversion to radians works on a copy, so the stored angles stay in degrees and applying
    // twice doesn't convert twice. The preset's `tanStretchTheta` of 45 is passed on as about
    // 0.785.
    SnowLook look = *snowConfig;
    for (float* const angle : {&look.tanStretchPhi, &look.tanStretchTheta, &look.pieceDirectionPhi,
                               &look.pieceDirectionTheta}) {
        *angle = glm::radians(*angle);
    }
    controller->ConfigSnowEffect(look);
}

engine::Material* WeatherControllerProxy::GetTargetMat(const engine::SceneObject* g,
                                                       std::string_view prefix) {
    if (!g) return nullptr;
    for (const engine::Renderer* renderer : g->components_in_children<engine::Renderer>()) {
        for (const auto& material : renderer->shared_materials()) {
            if (material && material->name().starts_with(prefix)) return material.get();
        }
    }
    return nullptr;
}

// ---- Tests ----

void WeatherControllerProxy::BeginFlashTest() {
    if (!lightningConfig) return;
    // `steps` refers into the configuration, so test steps that are set overwrite the stored ones
    // for good. A list that is set but empty ends the test.
    std::vector<FlashTweenData>& steps = lightningConfig->flashTweenData;
    if (flashTweenData) steps = *flashTweenData;
    if (steps.empty()) return;
    std::string script = std::string(kScript) + "BeginFlash({ ";
    for (const auto& [from, to, duration, type] : steps) {
        // Braces are doubled here because `format` reads single ones as placeholders; the plain
        // strings around the loop need no doubling. Lua accepts the comma left after the last
        // step.
        script += format("{{ from={0},to={1},duration={2},tweentype=TweenType.{3} }},", from, to,
                         duration, name_of(type));
    }
    script += " })";
    if (auto* const scripts = LuaScriptMgr::Instance()) scripts->DoString(script);
}

void WeatherControllerProxy::BeginStrikeTest() {
    if (!lightningConfig) return;
    std::vector<StrikeTweenData>& steps = lightningConfig->strikeTweenData;
    if (strikeTweenData) steps = *strikeTweenData;
    if (steps.empty()) return;
    const engine::Vector2 center = lightningConfig->center;
    // Without a running game only the first step is played, and its delay isn't used: with the
    // preset, from 10 to 3 in 0.5 seconds. The script gets every step with its delay.
    if (!isMainStartRunning) {
        const StrikeTweenData& first = steps.front();
        if (!controller) return;
        return controller->BeginLightning(center, first.from, first.to, first.duration, first.type,
                                          quality);
    }
    std::string script =
        std::string(kScript) + format("BeginStrike(Vector2.New({0},{1}),{{ ", center.x, center.y);
    for (const StrikeTweenData& step : steps) {
        script += format("{{ from={0},to={1},duration={2},tweentype=TweenType.{3},delay={4} }},",
                         step.from, step.to, step.duration, name_of(step.type), step.delay);
    }
    script += format(" }},{0})", quality);
    engine::log_info("Strike Test: " + script);
    if (auto* const scripts = LuaScriptMgr::Instance()) scripts->DoString(script);
}

// Messages and scene data refer to these strings, so renaming one breaks content that uses it.
// `controller` and the two flags are left out, since `start` sets them anew.
void WeatherControllerProxy::describe(engine::Describe<WeatherControllerProxy>& c) {
    using T = WeatherControllerProxy;
    c.base<Component>()
        .handler<&T::LoadRainConfigPreset>("LoadRainConfigPreset")
        .handler<&T::LoadLightningConfigPreset>("LoadLightningConfigPreset")
        .handler<&T::LoadSnowConfigPreset>("LoadSnowConfigPreset")
        .handler<&T::ApplyRainConfig>("ApplyRainConfig")
        .handler<&T::ApplyLightningConfig>("ApplyLightningConfig")
        .handler<&T::ApplySnowConfig>("ApplySnowConfig")
        .handler<&T::BeginFlashTest>("BeginFlashTest")
        .handler<&T::BeginStrikeTest>("BeginStrikeTest")
        .stored<&T::ref>("ref")
        .stored<&T::mainCam>("mainCam")
        .stored<&T::cachedMainRoleTF>("cachedMainRoleTF")
        .stored<&T::cachedMainRoleF>("cachedMainRoleF")
        .stored<&T::cachedMainRoleB>("cachedMainRoleB")
        .stored<&T::cachedMainRoleS>("cachedMainRoleS")
        .stored<&T::downsamplePercent>("downsamplePercent")
        .stored<&T::quality>("quality")
        .stored<&T::heightRef>("heightRef")
        .stored<&T::movingRef>("movingRef")
        .stored<&T::comment>("comment")
        .stored<&T::flashTweenData>("flashTweenData")
        .stored<&T::strikeTweenData>("strikeTweenData")
        .stored<&T::lightningAreaVisualizable>("lightningAreaVisualizable")
        .stored<&T::lightningCenterRadius>("lightningCenterRadius")
        .stored<&T::lightningConfig>("lightningConfig")
        .stored<&T::rainConfig>("rainConfig")
        .stored<&T::snowConfig>("snowConfig");
}

}  // namespace client
