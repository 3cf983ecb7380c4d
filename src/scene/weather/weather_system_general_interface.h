// `WeatherSystemGeneralInterface`: all that the weather asks of its host. The driver installs the
// client's log, loader and shaders once, before any script runs; another host could bring others.
//
//     WeatherSystemGeneralInterface::LoadDelegate(log, warn, fail, load, find);
//     WeatherSystemGeneralInterface::LogWarning("[WEATHER] Weather not available. {0}", name);
//
// A line without a function to write it is dropped. Main thread.
#pragma once

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/once.h"
#include "core/text/format.h"
#include "engine/reset.h"

namespace engine {
class Camera;
class ClassInfo;
class Object;
class Shader;
}  // namespace engine

namespace client {

// "Textures/RainDiffuse.png" is the asset "RainDiffuse" of the bundle that it is asked of.
struct WeatherAsset {
    std::string path;
    const engine::ClassInfo* type;
};
using WeatherAssets = std::vector<WeatherAsset>;

// One object for each asset, in their order. When it failed, those that are missing are null, or
// there are none at all.
using WeatherObjects = std::vector<engine::Object*>;
using WeatherLoaded = Once<void(bool success, WeatherObjects objects)>;

class WeatherSystemGeneralInterface {
public:
    using VLogFunc = std::function<void(std::string_view content, std::span<const FormatArg> args)>;
    using LoadWeatherResFunc = std::function<void(
        WeatherAssets assets, const std::string& streamingResPath, WeatherLoaded callback)>;
    using FindShaderFunc = std::function<engine::Shader*(std::string_view name)>;

    static void LoadDelegate(VLogFunc info, VLogFunc warning, VLogFunc error,
                             LoadWeatherResFunc load, FindShaderFunc find);

    template <typename... Values>
    static void Log(std::string_view content, const Values&... values) {
        write(vlogInfo, content, {FormatArg(values)...});
    }
    template <typename... Values>
    static void LogWarning(std::string_view content, const Values&... values) {
        write(vlogWarning, content, {FormatArg(values)...});
    }
    template <typename... Values>
    static void LogError(std::string_view content, const Values&... values) {
        write(vlogError, content, {FormatArg(values)...});
    }

    static void LoadFromStreamingAssets(WeatherAssets assets, const std::string& streamingResPath,
                                        WeatherLoaded callback);

    // Null, and -1, with an error that names what the game lacks.
    static engine::Shader* LoadShader(std::string_view name);
    static int FindLayer(std::string_view name);

    // Whether the device draws with OpenGL or Vulkan.
    static bool IsOGLLikeGPU();

    // A camera that captures depth clears to what reads as the far end there.
    static void SetDepthCaptureCamClearColor(engine::Camera& camera);

    static bool IsRunningMainScene();

private:
    static void write(const VLogFunc& log, std::string_view content,
                      std::initializer_list<FormatArg> args) {
        if (log) log(content, {args.begin(), args.size()});
    }

    static inline VLogFunc vlogInfo, vlogWarning, vlogError;
    static inline LoadWeatherResFunc loadWeatherRes;
    static inline FindShaderFunc findShader;
    static const engine::Reset reset_;
};

}  // namespace client
