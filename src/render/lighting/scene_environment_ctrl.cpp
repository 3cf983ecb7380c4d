/*
 * Blends the light, fog and sky values of one period into those of another and hands them to the
 * `ShaderGlobalCtrl` on the same object. `update` drives either a cycle by the real clock or a
 * timed transition; both turn periods into looks and pass two of them with a share to `show`.
 * `awake` has to come first: it finds the controller and counts the periods, and before that no
 * index passes `is_period`.
 */
#include "render/lighting/scene_environment_ctrl.h"

#include <cmath>

#include "core/log/vlog.h"
#include "engine/application/time.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "render/lighting/shader_global_ctrl.h"

namespace client {
namespace {

engine::Ref<SceneEnvironmentCtrl> mInst;
const engine::Reset reset{mInst};

float between(float from, float to, float share) { return std::lerp(from, to, share); }
engine::Color between(const engine::Color& from, const engine::Color& to, float share) {
    return engine::mix(from, to, share);
}

}  // namespace

SceneEnvironmentCtrl* SceneEnvironmentCtrl::Instance() { return mInst.get(); }

ShaderGlobalCtrl* SceneEnvironmentCtrl::GetShaderGlobalCtrl() const { return sGc.get(); }

void SceneEnvironmentCtrl::awake() {
    mInst = this;
    sGc = object().component<ShaderGlobalCtrl>();
    // With the default of 0.5, the cycle's first step can't pass for the end of a period, as no
    // share is more than 0.5 away.
    last_intensity = intensity;
    if (!sGc) return VLog::LogError("SceneEnvironmentCtrl of {0}: sGc is missing", name());
    mWeatherPeriodCount = int(sGc->sunColors.size());
    next_curTime = after(curTime);
    // A copy made once: later changes to the controller's list don't reach the looks, while the
    // other three lists are read afresh.
    skybox_blends_ = sGc->skyboxBlends;
}

void SceneEnvironmentCtrl::update() {
    // The two exclude each other: `SetLoop(true)` drops the transition, and `SetColorByTime` stops
    // the cycle.
    if (loop) step_cycle();
    if (transition_) step_transition();
}

float SceneEnvironmentCtrl::share_of_period() const {
    // With a speed of 30, a clock at 75 seconds leaves 15, which is a share of 0.5.
    return engine::clamp01(float(std::fmod(engine::Time::real(), speed) / speed));
}

void SceneEnvironmentCtrl::step_cycle() {
    intensity = share_of_period();
    // The share grows within a period and falls back at its end. From 0.98 to 0.01 is a jump of
    // 0.97, so both periods move on; from 0.40 to 0.41 they stay.
    if (std::abs(intensity - last_intensity) > 0.5f) {
        curTime = after(curTime);
        next_curTime = after(next_curTime);
    }
    show(look_of(curTime), look_of(next_curTime), intensity);
    last_intensity = intensity;
}

void SceneEnvironmentCtrl::step_transition() {
    auto& [from, duration, elapsed] = *transition_;
    elapsed += engine::Time::delta();
    // Negated so that a duration that is not a number ends the transition at once; `elapsed >
    // duration` would keep it going for good.
    const bool over = !(elapsed <= duration);
    show(from, look_of(next_curTime), over ? 1 : engine::clamp01(elapsed / duration));
    if (!over) return;
    // `from`, `duration` and `elapsed` refer into the transition, so they can't be used after
    // this.
    transition_.reset();
    curTime = next_curTime;
}

SceneEnvironmentCtrl::Look SceneEnvironmentCtrl::look_of(int period) const {
    if (!sGc) return {};
    // A negative period becomes a huge index here, and so counts as missing like one past the end.
    const auto value = [place = std::size_t(period)]<typename T>(const std::vector<T>& all) {
        return place < all.size() ? std::optional(all[place]) : std::nullopt;
    };
    return {value(sGc->sunIntensitys), value(skybox_blends_), value(sGc->sunColors),
            value(sGc->fogColors)};
}

SceneEnvironmentCtrl::Look SceneEnvironmentCtrl::shown() const {
    if (!sGc) return {};
    return {sGc->gTimeLightIntensity, sGc->mSkyboxBlend, sGc->gTimeLightColor, sGc->gFogColor};
}

void SceneEnvironmentCtrl::show(const Look& from, const Look& to, float share) {
    if (!sGc) return;
    const auto set = [&](auto field, const auto& a, const auto& b) {
        // A value that either look lacks keeps what it has now.
        if (a && b) sGc->set(field, between(*a, *b, share));
    };
    set(&ShaderGlobalValues::gTimeLightIntensity, from.light, to.light);
    set(&ShaderGlobalValues::gTimeLightColor, from.light_color, to.light_color);
    set(&ShaderGlobalValues::gFogColor, from.fog_color, to.fog_color);
    set(&ShaderGlobalValues::mSkyboxBlend, from.skybox_blend, to.skybox_blend);
}

void SceneEnvironmentCtrl::set_CurTime(int time) {
    if (is_period(time)) curTime = time;
}

void SceneEnvironmentCtrl::SetLoop(bool value) {
    // Else what the clock did meanwhile might count as the end of a period.
    if (value && !loop) last_intensity = share_of_period();
    loop = value;
    if (!loop) return;
    transition_.reset();
    // After a transition both periods are the same, and the cycle would blend that one with
    // itself.
    next_curTime = after(curTime);
}

void SceneEnvironmentCtrl::SetColorByTime(int time, bool lerp, float lerp_time) {
    if (!is_period(time)) {
        return VLog::Log("[WeatherTimeCtrl] SetColorByTime time is error time:{0}", time);
    }
    loop = false;
    transition_.reset();
    // Both ends are the same look, so the values land on it without a blend.
    if (!lerp) return show(look_of(time), look_of(time), 1);
    // Takes the live values, so a transition that replaces an unfinished one goes on from where
    // that had got to.
    transition_ = Transition{shown(), lerp_time};
    next_curTime = time;
}

void SceneEnvironmentCtrl::SetLevel(int level) {
    if (sGc) sGc->set_Level(level);
}

void SceneEnvironmentCtrl::describe(engine::Describe<SceneEnvironmentCtrl>& c) {
    using S = SceneEnvironmentCtrl;
    c.base<Component>()
        .stored<&S::curTime>("curTime")
        .stored<&S::loop>("loop")
        .stored<&S::skybox>("skybox")
        .property<&S::CurTime, &S::set_CurTime>("CurTime")
        .property<&S::last_intensity>("last_intensity")
        .function<&S::Instance>("Instance")
        .function<&S::SetLoop>("SetLoop", "value")
        .function<&S::SetColorByTime>("SetColorByTime", "time, lerp, lerpTime")
        .function<&S::SetLevel>("SetLevel", "level")
        .function<&S::GetShaderGlobalCtrl>("GetShaderGlobalCtrl")
        .setting<&S::intensity>("intensity")
        .setting<&S::speed>("speed");
}

}  // namespace client
