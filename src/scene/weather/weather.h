// `Weather`: the base of rain, splashes, snow and lightning. Each kind is a component on an object
// of its own below the controller's (`weather_controller.h`), which makes it, starts it and stops
// it.
//
//     class Fog : public Weather {
//     public:
//         void late_update() override;                        // for what follows a camera
//         static void describe(engine::Describe<Fog>& c) { c.base<Weather>(); }
//     private:
//         WeatherAssets InternalInit() override;              // its objects, and what it needs
//         void OnLoaded(const WeatherObjects& objects) override;
//         void OnUpdate() override;                           // in every frame while it's on
//         void OnQualityChanged(Quality q) override;
//     };
//
// `Init` ends in Complete when the assets have come. A kind whose assets are missing is Incomplete
// and switched off for good. One whose bundle can't be opened hears nothing and goes on
// initialising: the next `Init` asks for the one that it names, and any other does nothing. After
// an update of the running game, the assets come anew as soon as it's on, and `OnLoaded` is called
// again. A kind may switch itself off while it is built: `Begin` switches it on.
#pragma once

#include <memory>
#include <optional>

#include "core/content_age.h"
#include "engine/scene/component.h"
#include "scene/weather/weather_system_general_interface.h"

namespace client {

class Weather : public engine::Component {
public:
    enum class Quality : int { None = -1, Low = 1, Medium, High };
    enum class Status : int { NotInit, Complete, Initializing, Incomplete };

    // Of a character's materials: the masks that make it look wet.
    static constexpr const char* UNIFORM_PBR_ATTR_COEFFICIENT = "_PBRAttrCoefficient";
    static constexpr const char* UNIFORM_PBR_ATTR_CONSTANT = "_PBRAttrConstant";
    // For every shader of the ground.
    static constexpr const char* KEYWORD_RIPPLES_ENABLED = "_RIPPLES_ENABLED";

    Quality quality() const { return _quality; }
    void set_quality(Quality quality);
    Status GetStatus() const { return status_; }

    void Init(const std::string& resPath);
    void Begin() { set_enabled(true); }
    void Stop() { set_enabled(false); }

    void update() final;
    static void describe(engine::Describe<Weather>& c);

protected:
    // Makes whatever needs no bundle. With neither assets nor a bundle, the kind is complete at
    // once, and `OnLoaded` isn't called.
    virtual WeatherAssets InternalInit() = 0;
    virtual void OnLoaded(const WeatherObjects& /*objects*/) {}
    virtual void OnUpdate() {}
    virtual void OnQualityChanged(Quality q) = 0;

    Quality _quality = Quality::None;

private:
    void load();
    void finish(bool success, const WeatherObjects& objects);

    Status status_ = Status::NotInit;
    WeatherAssets assets_;
    std::string res_path_;
    // While one is due. Whoever has none to give drops the callback, which holds it.
    std::optional<std::weak_ptr<const void>> answer_;
    ContentAge age_;
};

}  // namespace client
