#include "scene/sky/time_ctrl.h"

#include <utility>

#include "engine/graphics/lights/light.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {

std::optional<GameClock::Parts> TimeCtrl::parts() {
    if (!demands_.all_set(*this, {{"GameTime", GameTime},
                                  {"go", go},
                                  {"Sun", Sun},
                                  {"Moon", Moon},
                                  {"starsRotation", starsRotation}})) {
        return std::nullopt;
    }
    return Parts{*this, *GameTime, *go, Sun->transform(), Moon->transform(), *starsRotation};
}

void TimeCtrl::UpdateTime() {
    if (!step(Timeline, autuTime, TimeSpeed)) return;
    const bool dark = GameTime->solarTime < GameTime->dayNightSwitch;
    if (std::exchange(isNight, dark) == dark) return;
    engine::shader_globals().set("_GlobalSceneEmission", dark ? 1.0f : 0.0f);
}

void TimeCtrl::describe(engine::Describe<TimeCtrl>& c) {
    c.base<Component>()
        .stored<&TimeCtrl::autuTime>("autuTime")
        .stored<&TimeCtrl::TimeSpeed>("TimeSpeed")
        .stored<&TimeCtrl::Timeline>("Timeline")
        .stored<&TimeCtrl::GameTime>("GameTime")
        .stored<&TimeCtrl::go>("go")
        .stored<&TimeCtrl::Sun>("Sun")
        .stored<&TimeCtrl::Moon>("Moon")
        .stored<&TimeCtrl::starsRotation>("starsRotation")
        .stored<&TimeCtrl::DirectLight>("DirectLight")
        .stored<&TimeCtrl::MainLight>("MainLight")
        .stored<&TimeCtrl::dayNightSwitch>("dayNightSwitch");
}

}  // namespace client
