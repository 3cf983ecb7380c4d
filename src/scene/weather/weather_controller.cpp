/*
 * Gives scripts one shared object that holds the weathers by type and takes each through
 * registering, configuring, beginning and stopping. Registering makes a component on a child
 * object and starts its loading. Configuring and beginning pass through `available`, which logs a
 * warning and refuses while the status isn't Complete, so a look given too early is dropped and
 * must be given again. Ripples are the exception: they are just a global shader keyword. The last
 * part binds all this to scripts, and unrolls each look into single arguments.
 */
#include "scene/weather/weather_controller.h"

#include "core/log/vlog.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "scene/weather/lightning/lightning.h"
#include "scene/weather/rain/rain.h"
#include "scene/weather/rain/rain_down_sampled_adapter.h"
#include "scene/weather/rain/rain_look.h"
#include "scene/weather/rain/rain_splashes.h"
#include "scene/weather/snow.h"

namespace client {
namespace {

using WeatherType = WeatherController::WeatherType;

// Links a class to its key in `WeatherDict`. A kind without a line of its own below would get the
// value 0, so a new one has to be added here.
template <typename Kind>
constexpr WeatherType kind_type{};
template <>
constexpr WeatherType kind_type<Rain> = WeatherType::RainStreak;
template <>
constexpr WeatherType kind_type<Lightning> = WeatherType::LightningStrike;
template <>
constexpr WeatherType kind_type<RainSplashes> = WeatherType::RainSplashes;
template <>
constexpr WeatherType kind_type<Snow> = WeatherType::Snow;

// As scripts call it.
std::string_view name_of(WeatherType type) {
    // Searches the enumeration that `describe` registers, and relies on it being the first of this
    // class. A value that isn't listed there gives an empty name.
    for (const auto& [name, value] :
         engine::class_of<WeatherController>().enumerations().front().values) {
        if (WeatherType(value) == type) return name;
    }
    return "";
}

}  // namespace

// Not ended at exit, when others are gone already that its weathers need.
std::shared_ptr<WeatherController>& WeatherController::Instance =
    *new std::shared_ptr<WeatherController>;
static const engine::Reset reset{WeatherController::Instance};

WeatherController& WeatherController::GetInstance() {
    // Scripts can set `Instance` to nothing, after which the next call makes a new controller. It
    // has to be owned by a `shared_ptr`, because the fading `StopRaining` uses `weak_from_this`.
    if (!Instance) Instance.reset(new WeatherController);
    return *Instance;
}

WeatherController::WeatherController() { make_home(); }

// Apart from the constructor because `regist` needs it again when the object has been destroyed.
void WeatherController::make_home() {
    object_ = engine::SceneObject::create("WeatherController");
    object_->keep_across_scenes();
}

engine::SceneObject* WeatherController::object() const { return object_.get(); }

// The weathers sit on children of this object and go with it.
WeatherController::~WeatherController() { engine::destroy_now(object_.get()); }

// ---- What all kinds share ----

Weather* WeatherController::find(WeatherType type) const {
    const auto found = WeatherDict.find(type);
    // Null stands for a type that was never registered and also for one whose component has been
    // destroyed, so `regist` can make it anew.
    return found == WeatherDict.end() ? nullptr : found->second.get();
}

Weather* WeatherController::available(WeatherType type, std::string_view check) const {
    Weather* const weather = find(type);
    const std::string intro = "[WEATHER][" + std::string(check) + "] ";
    if (!weather) {
        WeatherSystemGeneralInterface::LogWarning(intro + "Weather not init.");
    } else if (weather->GetStatus() != Weather::Status::Complete) {
        // A weather that is still loading is refused here just like one that failed.
        WeatherSystemGeneralInterface::LogWarning(intro + "Weather not available. {0}",
                                                  name_of(type));
    } else {
        return weather;
    }
    return nullptr;
}

int WeatherController::QueryWeatherInitStatus(WeatherType type) const {
    const Weather* const weather = find(type);
    // The 0 equals `Status::NotInit`, so scripts can't tell an unregistered type from one not yet
    // initialised. Complete is 1, Initializing 2 and Incomplete 3.
    return weather ? int(weather->GetStatus()) : 0;
}

template <typename Kind>
void WeatherController::regist(const std::string& resPath) {
    // A second registration makes no second component: `Init` itself decides whether to ask for
    // the assets again.
    if (Kind* const known = registered<Kind>()) return known->Init(resPath);
    if (!object_) make_home();  // scripts have ended it, and all weathers with it
    engine::SceneObject* const home = engine::SceneObject::create(engine::class_of<Kind>().name());
    home->transform().set_parent(&object_->transform());
    auto* const weather = home->add_component<Kind>();
    weather->Init(resPath);
    WeatherDict[kind_type<Kind>] = weather;
}

template <typename Kind>
Kind* WeatherController::registered() const {
    // The cast holds because `regist` stores under `kind_type<Kind>` nothing but a `Kind`.
    return static_cast<Kind*>(find(kind_type<Kind>));
}

template <typename Kind>
Kind* WeatherController::to_configure() const {
    return static_cast<Kind*>(available(kind_type<Kind>, "ConfigCheck"));
}

template <typename Kind, typename Prepare>
Kind* WeatherController::begin(Quality quality, Prepare prepare) const {
    auto* const weather = static_cast<Kind*>(available(kind_type<Kind>, "BeginCheck"));
    if (!weather) return nullptr;
    // Quality and references are set while the object may still be off, so the first frame after
    // it's switched on already has them. Both the object and the component are switched on, since
    // `stop` switches off both.
    weather->set_quality(quality);
    prepare(*weather);
    weather->object().set_active(true);
    weather->Begin();
    return weather;
}

template <typename Kind>
void WeatherController::stop() const {
    // The status isn't asked for, so a weather that is still loading can be stopped too. It stays
    // registered with its assets, and a later `begin` needs no new loading.
    Weather* const weather = registered<Kind>();
    if (!weather) return;
    weather->Stop();
    weather->object().set_active(false);
}

// ---- Rain ----

void WeatherController::RegistRain(const std::string& resPath) { regist<Rain>(resPath); }

Rain* WeatherController::rain() const { return registered<Rain>(); }

const RainOcclusion* WeatherController::rain_occlusion() const {
    return rain() ? rain()->occlusion() : nullptr;
}

void WeatherController::ConfigRainEffect(const RainLook& look) {
    if (Rain* const rain = to_configure<Rain>()) rain->Apply(look);
}

void WeatherController::BeginRaining(Camera* cam, Transform* ref, Quality quality,
                                     std::optional<ColorFade> fade,
                                     std::optional<DownSampling> smaller) {
    Rain* const started = begin<Rain>(quality, [&](Rain& rain) {
        // An earlier `StopRaining` with a fade may still be running, and its end would stop the
        // rain that begins here.
        rain.StopFadeOut();
        rain.movingRef = ref;
        rain.SetRainCam(cam);
        // Without a camera there is nothing to carry the adapter, and the share is ignored.
        if (cam && smaller) down_sample(rain, *cam, *smaller);
    });
    // The fade starts after `begin`, when the rain is on, and is left out if the rain wasn't
    // available.
    if (started && fade) started->TweenRainColor(*fade);
}

void WeatherController::down_sample(Rain& rain, Camera& cam, DownSampling share) {
    auto* adapter = cam.object().component<RainDownSampledAdapter>();
    // The adapter stays on its camera and is used again. When rain moves to another camera, the
    // adapter of the former one is stopped first, so that one at most is at work.
    if (!adapter) adapter = cam.object().add_component<RainDownSampledAdapter>();
    if (dsAdapter && dsAdapter.get() != adapter) dsAdapter->OnStop();
    dsAdapter = adapter;
    // Both limits are set before `OnBegin`.
    adapter->minPercentage = share.minP;
    adapter->maxPercentage = share.maxP;
    adapter->OnBegin(rain, cam);
}

void WeatherController::StopRaining() {
    // The adapter is stopped even if the rain itself is gone.
    if (dsAdapter) dsAdapter->OnStop();
    stop<Rain>();
}

void WeatherController::StopRaining(const ColorFade& fade) {
    Rain* const fading = rain();
    // Rain that isn't on has nothing to fade, so it's stopped at once.
    if (!fading || !fading->active()) return StopRaining();
    // The fade outlasts this call and may outlast the controller. A weak reference neither keeps
    // the controller alive nor calls it once it's gone.
    fading->TweenRainColor(fade, [held = weak_from_this()] {
        if (const auto self = held.lock()) self->StopRaining();
    });
}

// ---- Splashes ----

void WeatherController::RegistRainSplashes(const std::string& resPath) {
    regist<RainSplashes>(resPath);
}

void WeatherController::ConfigRainSplashesEffect(const RainSplashesLook& look) {
    if (auto* const splashes = to_configure<RainSplashes>()) splashes->Apply(look);
}

void WeatherController::BeginRainSplashing(Transform* target, Quality quality) {
    // This is only a warning: the splashes begin all the same, with no target.
    if (!target) VLog::LogWarning("BeginRainSplashing: no transform is given to splash around");
    begin<RainSplashes>(quality, [=](RainSplashes& splashes) { splashes.target = target; });
}

void WeatherController::StopRainSplashing() { stop<RainSplashes>(); }

// ---- Ripples ----

void WeatherController::BeginRainRipples() {
    // There's no component behind this, hence no registering, quality or status:
    // `QueryWeatherInitStatus` gives 0 for RainRipples even while they are on.
    engine::shader_globals().keywords.set(Weather::KEYWORD_RIPPLES_ENABLED, true);
}
void WeatherController::StopRainRipples() {
    engine::shader_globals().keywords.set(Weather::KEYWORD_RIPPLES_ENABLED, false);
}

// ---- Lightning ----

void WeatherController::RegistLightning(const std::string& resPath) { regist<Lightning>(resPath); }

void WeatherController::ConfigLightningEffect(const LightningLook& look) {
    if (auto* const lightning = to_configure<Lightning>()) lightning->Apply(look);
}

void WeatherController::BeginLightning(engine::Vector2 center, float from, float to, float duration,
                                       TweenType tweenType, Quality quality) {
    // Nothing needs preparing, as the strike gets its values directly. It comes after `begin`, on
    // an object that is switched on, and each call strikes anew.
    auto* const lightning = begin<Lightning>(quality, [](Lightning&) {});
    if (lightning) lightning->Strike(center, from, to, duration, tweenType);
}

void WeatherController::StopLightning(bool bReleasePool) {
    auto* const lightning = registered<Lightning>();
    // The pool is released before the object is switched off, and only if the caller asks for it.
    if (lightning && bReleasePool) lightning->ReleaseMeshPool();
    stop<Lightning>();
}

// ---- Snow ----

void WeatherController::RegistSnow(const std::string& resPath) { regist<Snow>(resPath); }

void WeatherController::ConfigSnowEffect(const SnowLook& look) {
    if (Snow* const snow = to_configure<Snow>()) snow->Apply(look);
}

void WeatherController::BeginSnowing(Transform* heightRef, Transform* movingRef, Quality quality) {
    if (!heightRef || !movingRef) {
        // The snow still begins, but `Snow::late_update` returns early without both transforms and
        // leaves dome and emitters where they are.
        VLog::LogWarning("BeginSnowing: the snow needs two transforms, and falls nowhere without");
    }
    begin<Snow>(quality, [=](Snow& snow) {
        snow.heightRef = heightRef;
        snow.movingRef = movingRef;
    });
}

void WeatherController::StopSnowing() { stop<Snow>(); }

// ---- For scripts ----

namespace {

using Controller = WeatherController;
using Camera = engine::Camera;
using Color = engine::Color;
using Transform = engine::Transform;
using Quality = Weather::Quality;
using Smaller = WeatherController::DownSampling;

// They pass a look's values one by one, in the order of its `fields`.
template <auto Config, typename Look, typename... Value>
constexpr auto one_by_one(const std::tuple<engine::lua::ValueField<Value Look::*>...>&) {
    // The tuple is passed only so that its type yields the `Value` types. For `RainSplashesLook`
    // the result takes two ints, three floats and a `Vector4` after the controller.
    return [](Controller& controller, Value... values) {
        Look look;
        // Fields and values are unpacked in step, so the first argument goes to the first field
        // and so on. The configuring method is called once, when the look is full.
        std::apply([&](const auto&... field) { ((look.*field.field = values), ...); },
                   Look::fields);
        (controller.*Config)(look);
    };
}

// The names of those values, for scripts.
template <typename Look>
std::string_view names() {
    // Built once for each look and kept, because the returned view points into it. For
    // `RainSplashesLook` it begins "maxParticles, minParticles, sideLen".
    static const std::string text = [] {
        std::string list;
        const auto add = [&](const char* name) {
            list += (list.empty() ? "" : ", ") + std::string(name);
        };
        std::apply([&](const auto&... field) { (add(field.name), ...); }, Look::fields);
        return list;
    }();
    return text;
}

// What the arguments of an overloaded function come to when they fit none of its forms.
int refuse(Controller&, lua_State* L) {
    // The message takes the name from the running call, so one function serves all the overloaded
    // names.
    throw engine::lua::ArgumentError(
        0, "invalid arguments to method: WeatherSystem.WeatherController." +
               std::string(engine::lua::running_member(L)->name));
}

}  // namespace

// Where a name has several forms, `refuse` is registered after them as the last resort; a new form
// belongs before it. The lambdas turn the forms that scripts know into the optional arguments of
// the C++ methods.
void WeatherController::describe(engine::Describe<WeatherController>& c) {
    c.property<[] { return Instance; },
               [](std::shared_ptr<WeatherController> other) { Instance = std::move(other); }>(
         "Instance")
        .function<&WeatherController::GetInstance>("GetInstance")
        .property<&WeatherController::object>("object")
        .enumeration<WeatherType>("WeatherType", {{"RainStreak", WeatherType::RainStreak},
                                                  {"RainSplashes", WeatherType::RainSplashes},
                                                  {"RainRipples", WeatherType::RainRipples},
                                                  {"LightningStrike", WeatherType::LightningStrike},
                                                  {"LightningFlash", WeatherType::LightningFlash},
                                                  {"Snow", WeatherType::Snow}})

        .function<&WeatherController::RegistRain>("RegistRain", "resPath")
        .function<one_by_one<&WeatherController::ConfigRainEffect>(RainLook::fields)>(
            "ConfigRainEffect", names<RainLook>())
        .function<[](Controller& weather, Camera* cam, Transform* ref, Quality quality) {
            // Neither fade nor down-sampling: both optionals stay empty.
            weather.BeginRaining(cam, ref, quality);
        }>("BeginRaining", "cam, ref, quality")
        .function<[](Controller& weather, Camera* cam, Transform* ref, Color from, Color to,
                     float duration, TweenType tweenType, Quality quality) {
            weather.BeginRaining(cam, ref, quality, ColorFade{from, to, duration, tweenType});
        }>("BeginRaining", "cam, ref, from, to, duration, tweenType, quality")
        .function<&refuse>("BeginRaining")
        .function<[](Controller& weather, Camera* cam, Transform* ref, Quality quality, float minP,
                     float maxP) {
            // The empty braces stand for no fade, which has to be given because the share comes
            // after it.
            weather.BeginRaining(cam, ref, quality, {}, Smaller{minP, maxP});
        }>("BeginRaining_DownSample", "cam, ref, quality, minP, maxP")
        .function<[](Controller& weather, Camera* cam, Transform* ref, Color from, Color to,
                     float duration, TweenType tweenType, Quality quality, float minP, float maxP) {
            weather.BeginRaining(cam, ref, quality, ColorFade{from, to, duration, tweenType},
                                 Smaller{minP, maxP});
        }>("BeginRaining_DownSample",
           "cam, ref, from, to, duration, tweenType, quality, minP, maxP")
        .function<&refuse>("BeginRaining_DownSample")
        .function<[](Controller& weather) { weather.StopRaining(); }>("StopRaining")
        .function<[](Controller& weather, Color from, Color to, float duration,
                     TweenType tweenType) {
            // The braces make a `ColorFade`, which selects the overload that fades before it
            // stops.
            weather.StopRaining({from, to, duration, tweenType});
        }>("StopRaining", "from, to, duration, tweenType")
        .function<&refuse>("StopRaining")

        .function<&WeatherController::RegistRainSplashes>("RegistRainSplashes", "resPath")
        .function<one_by_one<&WeatherController::ConfigRainSplashesEffect>(
            RainSplashesLook::fields)>("ConfigRainSplashesEffect", names<RainSplashesLook>())
        .function<&WeatherController::BeginRainSplashing>("BeginRainSplashing", "target, quality")
        .function<&WeatherController::StopRainSplashing>("StopRainSplashing")

        .function<&WeatherController::BeginRainRipples>("BeginRainRipples")
        .function<&WeatherController::StopRainRipples>("StopRainRipples")

        .function<&WeatherController::RegistLightning>("RegistLightning", "resPath")
        .function<one_by_one<&WeatherController::ConfigLightningEffect>(LightningLook::fields)>(
            "ConfigLightningEffect", names<LightningLook>())
        .function<&WeatherController::BeginLightning>(
            "BeginLightning", "center, from, to, duration, tweenType, quality")
        .function<&WeatherController::StopLightning>("StopLightning", "bReleasePool")

        .function<&WeatherController::RegistSnow>("RegistSnow", "resPath")
        .function<one_by_one<&WeatherController::ConfigSnowEffect>(SnowLook::fields)>(
            "ConfigSnowEffect", names<SnowLook>())
        .function<&WeatherController::BeginSnowing>("BeginSnowing", "heightRef, movingRef, quality")
        .function<&WeatherController::StopSnowing>("StopSnowing")

        .function<&WeatherController::QueryWeatherInitStatus>("QueryWeatherInitStatus", "type");
}

}  // namespace client
