#include "scene/weather/weather.h"

#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {

void Weather::set_quality(Quality quality) {
    if (quality == _quality) return;
    _quality = quality;
    OnQualityChanged(quality);
}

void Weather::Init(const std::string& resPath) {
    if (status_ != Status::NotInit) return;
    status_ = Status::Initializing;
    WeatherAssets assets = InternalInit();
    if (resPath.empty() && assets.empty()) {
        status_ = Status::Complete;
        return;
    }
    WeatherSystemGeneralInterface::LoadFromStreamingAssets(
        std::move(assets), resPath,
        [self = engine::Ref<Weather>(this)](bool success, const WeatherObjects& objects) {
            if (self) self->finish(success, objects);
        });
}

void Weather::finish(bool success, const WeatherObjects& objects) {
    if (success) {
        status_ = Status::Complete;
        OnLoaded(objects);
        return;
    }
    WeatherSystemGeneralInterface::LogError("[WEATHER] Failed to do initiation!" +
                                            class_info().name() + " terminated.");
    status_ = Status::Incomplete;
    object().set_active(false);
}

void Weather::describe(engine::Describe<Weather>& c) { c.base<Component>(); }

}  // namespace client
