/*
 * Moves the time of day on, tells day from night and shows the night to shaders through one global
 * value. The clocks that are on share the list `clocks`, whose last entry decides that value:
 * light_windows moves a clock to the end and writes its night, and disable hands the value back to
 * the clock before it.
 */
#include "scene/sky/time_ctrl.h"

#include <utility>
#include <vector>

#include "engine/graphics/lights/light.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "engine/scene/scene_object.h"

namespace client {
namespace {

const engine::Property kEmission = "_GlobalSceneEmission";

std::vector<engine::Ref<TimeCtrl>> clocks;  // that are on: shaders have the last one's night
const engine::Reset reset{clocks};

}  // namespace

std::optional<GameClock::Parts> TimeCtrl::parts() {
    // All five are checked before the return below dereferences them. DirectLight and MainLight
    // are not needed for the clock to run.
    if (!demands_.all_set(*this, {{"GameTime", GameTime},
                                  {"go", go},
                                  {"Sun", Sun},
                                  {"Moon", Moon},
                                  {"starsRotation", starsRotation}})) {
        return std::nullopt;
    }
    return Parts{*this, *GameTime, *go, Sun->transform(), Moon->transform(), *starsRotation};
}

void TimeCtrl::enable() {
    UpdateTime();
    // UpdateTime gets here by itself only when night and day change places, so this call is what
    // surely puts the clock on the list.
    light_windows();
}

void TimeCtrl::disable() {
    // Has to be asked before the erase, which also drops clocks that no longer exist.
    const bool was_last = !clocks.empty() && clocks.back() == this;
    std::erase_if(clocks, [this](const auto& clock) { return !clock || clock == this; });
    if (!was_last) return;
    if (clocks.empty()) return engine::shader_globals().set(kEmission, 0.0f);
    clocks.back()->light_windows();
}

void TimeCtrl::light_windows() {
    std::erase(clocks, this);
    clocks.emplace_back(this);
    engine::shader_globals().set(kEmission, isNight ? 1.0f : 0.0f);
}

void TimeCtrl::UpdateTime() {
    if (!step(Timeline, autuTime, TimeSpeed)) return;
    const bool dark = GameTime->solarTime < GameTime->dayNightSwitch;
    if (std::exchange(isNight, dark) != dark) light_windows();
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
