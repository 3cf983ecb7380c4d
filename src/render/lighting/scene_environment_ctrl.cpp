#include "render/lighting/scene_environment_ctrl.h"

#include <cmath>

#include "core/log/vlog.h"
#include "engine/application/time.h"
#include "engine/color.h"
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
    last_intensity = intensity;
    if (!sGc) return VLog::LogError("SceneEnvironmentCtrl of {0}: sGc is missing", name());
    mWeatherPeriodCount = int(sGc->sunColors.size());
    next_curTime = after(curTime);
    skybox_blends_ = sGc->skyboxBlends;
}

void SceneEnvironmentCtrl::update() {
    if (loop) step_cycle();
    if (transition_) step_transition();
}

float SceneEnvironmentCtrl::share_of_period() const {
    return engine::clamp01(float(std::fmod(engine::Time::real(), speed) / speed));
}

void SceneEnvironmentCtrl::step_cycle() {
    intensity = share_of_period();
    if (std::abs(intensity - last_intensity) > 0.5f) {
        curTime = after(curTime);
        next_curTime = after(next_curTime);
    }
    blend(curTime, next_curTime, intensity);
    last_intensity = intensity;
}

void SceneEnvironmentCtrl::step_transition() {
    auto& [duration, elapsed] = *transition_;
    elapsed += engine::Time::delta();
    const bool over = !(elapsed <= duration);
    blend(curTime, next_curTime, over ? 1 : engine::clamp01(elapsed / duration));
    if (!over) return;
    transition_.reset();
    curTime = next_curTime;
}

void SceneEnvironmentCtrl::blend(int from, int to, float share) {
    if (!sGc) return;
    const auto show = [&, a = std::size_t(from), b = std::size_t(to)](auto field, const auto& all) {
        if (std::max(a, b) < all.size()) sGc->set(field, between(all[a], all[b], share));
    };
    show(&ShaderGlobalValues::gTimeLightIntensity, sGc->sunIntensitys);
    show(&ShaderGlobalValues::gTimeLightColor, sGc->sunColors);
    show(&ShaderGlobalValues::gFogColor, sGc->fogColors);
    show(&ShaderGlobalValues::mSkyboxBlend, skybox_blends_);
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
    next_curTime = after(curTime);
}

void SceneEnvironmentCtrl::SetColorByTime(int time, bool lerp, float lerp_time) {
    if (!is_period(time)) {
        return VLog::Log("[WeatherTimeCtrl] SetColorByTime time is error time:{0}", time);
    }
    loop = false;
    if (!lerp) return blend(time, time, 0);
    transition_ = Transition{lerp_time};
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
