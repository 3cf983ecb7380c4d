/*
 * Takes a weather from its first `Init` through loading to Complete or Incomplete. `load` sends
 * the request and `finish` receives the reply, while `answer_` records whether one is due.
 */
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
    if (status_ != Status::NotInit) {
        // Only a request whose callback was dropped without a reply is repeated. If none is due,
        // or one is still on its way, the call changes nothing.
        if (!answer_ || !answer_->expired()) return;
        if (status_ == Status::Initializing) res_path_ = resPath;
        return load();
    }
    status_ = Status::Initializing;
    assets_ = InternalInit();
    res_path_ = resPath;
    load();
}

void Weather::update() {
    if (age_.has_passed()) load();
    OnUpdate();
}

void Weather::load() {
    if (res_path_.empty() && assets_.empty()) {
        status_ = Status::Complete;
        return;
    }
    // Only the callback keeps this handle alive after the return, so `answer_` expires when the
    // callback is dropped, and a weather destroyed in the meantime isn't called.
    const auto answer = std::make_shared<engine::Ref<Weather>>(this);
    answer_ = answer;
    WeatherSystemGeneralInterface::LoadFromStreamingAssets(
        assets_, res_path_, [answer](bool success, const WeatherObjects& objects) {
            if (Weather* const self = answer->get()) self->finish(success, objects);
        });
}

void Weather::finish(bool success, const WeatherObjects& objects) {
    answer_.reset();
    if (success) {
        status_ = Status::Complete;
        OnLoaded(objects);
        return;
    }
    if (status_ == Status::Complete) return;  // it keeps those that it has
    WeatherSystemGeneralInterface::LogError("[WEATHER] Failed to do initiation!" +
                                            class_info().name() + " terminated.");
    status_ = Status::Incomplete;
    object().set_active(false);
}

void Weather::describe(engine::Describe<Weather>& c) { c.base<Component>(); }

}  // namespace client
