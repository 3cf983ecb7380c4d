// `WeatherController`: how scripts make the weather.
//
//     local weather = WeatherSystem.WeatherController.GetInstance()
//     weather:RegistRain("model/weather/weather_rainy.kessab")
//     ... once weather:QueryWeatherInitStatus(WeatherController.WeatherType.RainStreak) is 1 ...
//     weather:ConfigRainEffect(color, 9, ...)                  -- the values of a `RainLook`
//     weather:BeginRaining(camera, hero:GetTransform(), 3)          -- 1 Low, 2 Medium, 3 High
//     weather:StopRaining()
//
// There is one weather of each kind. It is made when it is registered, on a child of the object
// "WeatherController", which outlives every scene. Each map may register it again: that only asks
// anew for a bundle that couldn't be had. A call for a kind that isn't registered, or has not got
// its assets, is logged and does nothing. Main thread.
//
// A new kind is a class derived from `Weather`, its `WeatherType` in `kind_type` and, for scripts,
// in `describe`, and a line or two for each of its operations here: `regist`, `to_configure`,
// `begin` and `stop` do what all share.
#pragma once

#include <map>
#include <memory>
#include <optional>

#include "scene/weather/rain/color_fade.h"
#include "scene/weather/weather.h"

namespace engine {
class Camera;
}

namespace client {

class Rain;
class RainDownSampledAdapter;
class RainOcclusion;
struct LightningLook;
struct RainLook;
struct RainSplashesLook;
struct SnowLook;

class WeatherController : public std::enable_shared_from_this<WeatherController> {
public:
    enum class WeatherType : int {
        RainStreak = 1,
        RainSplashes,
        RainRipples,  // a keyword for shaders, never registered
        LightningStrike,
        LightningFlash,  // the scripts' own
        Snow,
    };
    using Camera = engine::Camera;
    using Transform = engine::Transform;
    using Quality = Weather::Quality;

    // The least and the greatest share of the display's width and height; a larger one gets more.
    struct DownSampling {
        float minP, maxP;
    };

    // Scripts may let go of it: the next `GetInstance` makes another, with weathers of its own.
    static std::shared_ptr<WeatherController>& Instance;
    static WeatherController& GetInstance();
    ~WeatherController();

    engine::SceneObject* object() const;

    // 0 for one that isn't registered, else a `Weather::Status`.
    int QueryWeatherInitStatus(WeatherType type) const;

    // ---- Rain. It stays around the camera, and answers its motion while there is a `ref` ----

    void RegistRain(const std::string& resPath);
    void ConfigRainEffect(const RainLook& look);
    // Scripts ask for `smaller` by "BeginRaining_DownSample".
    void BeginRaining(Camera* cam, Transform* ref, Quality quality,
                      std::optional<ColorFade> fade = {}, std::optional<DownSampling> smaller = {});
    void StopRaining();
    void StopRaining(const ColorFade& fade);  // at its end
    Rain* rain() const;
    const RainOcclusion* rain_occlusion() const;  // null without rain

    // ---- Splashes ----

    void RegistRainSplashes(const std::string& resPath);
    void ConfigRainSplashesEffect(const RainSplashesLook& look);
    void BeginRainSplashing(Transform* target, Quality quality);
    void StopRainSplashing();

    // ---- Ripples, in every shader that has them ----

    void BeginRainRipples();
    void StopRainRipples();

    // ---- Lightning ----

    void RegistLightning(const std::string& resPath);
    void ConfigLightningEffect(const LightningLook& look);
    void BeginLightning(engine::Vector2 center, float from, float to, float duration,
                        TweenType tweenType, Quality quality);
    void StopLightning(bool bReleasePool);

    // ---- Snow ----

    void RegistSnow(const std::string& resPath);
    void ConfigSnowEffect(const SnowLook& look);
    void BeginSnowing(Transform* heightRef, Transform* movingRef, Quality quality);
    void StopSnowing();

    static void describe(engine::Describe<WeatherController>& c);

private:
    WeatherController();
    void make_home();

    Weather* find(WeatherType type) const;

    // Whether it is ready; `check` names the caller in the warning.
    Weather* available(WeatherType type, std::string_view check) const;

    // What all kinds share. `Kind` is the component's class.
    template <typename Kind>
    void regist(const std::string& resPath);
    template <typename Kind>
    Kind* registered() const;
    template <typename Kind>
    Kind* to_configure() const;
    // `prepare` gives it what it follows, before it is switched on. Null when it isn't ready.
    template <typename Kind, typename Prepare>
    Kind* begin(Quality quality, Prepare prepare) const;
    template <typename Kind>
    void stop() const;

    void down_sample(Rain& rain, Camera& cam, DownSampling share);

    engine::Ref<engine::SceneObject> object_;
    engine::Ref<RainDownSampledAdapter> dsAdapter;  // the last one
    std::map<WeatherType, engine::Ref<Weather>> WeatherDict;
};

}  // namespace client
