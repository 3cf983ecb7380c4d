/*
 * Passes the weather's requests for logging, assets and shaders to functions that the host
 * installs through `LoadDelegate`, and answers questions about layers, graphics and the scene from
 * the engine itself. A missing loader or shader function leads to an error line and a failed
 * result, not a call on an empty function.
 */
#include "scene/weather/weather_system_general_interface.h"

#include "engine/application/device.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene.h"

namespace client {

const engine::Reset WeatherSystemGeneralInterface::reset_{vlogInfo, vlogWarning, vlogError,
                                                          loadWeatherRes, findShader};

void WeatherSystemGeneralInterface::LoadDelegate(VLogFunc info, VLogFunc warning, VLogFunc error,
                                                 LoadWeatherResFunc load, FindShaderFunc find) {
    vlogInfo = std::move(info);
    vlogWarning = std::move(warning);
    vlogError = std::move(error);
    loadWeatherRes = std::move(load);
    findShader = std::move(find);
}

void WeatherSystemGeneralInterface::LoadFromStreamingAssets(WeatherAssets assets,
                                                            const std::string& streamingResPath,
                                                            WeatherLoaded callback) {
    // The callback moves into the loader, which then has to answer it. Without a loader it is
    // called at once with failure and no objects, so the caller isn't left waiting.
    if (loadWeatherRes)
        return loadWeatherRes(std::move(assets), streamingResPath, std::move(callback));
    LogError("[WEATHER] Fail to load resources.Reason: Delegate:loadWeatherResFunc is not set.");
    callback(false, {});
}

engine::Shader* WeatherSystemGeneralInterface::LoadShader(std::string_view name) {
    engine::Shader* const shader = findShader ? findShader(name) : nullptr;
    if (!shader) LogError("[WEATHER] There is no shader \"{0}\"", name);
    return shader;
}

int WeatherSystemGeneralInterface::FindLayer(std::string_view name) {
    const int layer = engine::Layers::find(name);
    if (layer < 0) LogError("[WEATHER] There is no layer \"{0}\"", name);
    return layer;
}

bool WeatherSystemGeneralInterface::IsOGLLikeGPU() {
    // Looks for the names anywhere in the version text, with case mattering: "OpenGL ES 3.2"
    // counts, "Metal" doesn't.
    const std::string_view version = engine::Device::current().graphics.version;
    return version.find("OpenGL") != version.npos || version.find("Vulkan") != version.npos;
}

void WeatherSystemGeneralInterface::SetDepthCaptureCamClearColor(engine::Camera& camera) {
    // White for OpenGL and Vulkan, and zero in all four channels, alpha included, for the rest.
    camera.set_background(IsOGLLikeGPU() ? engine::Color{1, 1, 1, 1} : engine::Color{0, 0, 0, 0});
}

bool WeatherSystemGeneralInterface::IsRunningMainScene() { return engine::Scene::name == "Main"; }

}  // namespace client
