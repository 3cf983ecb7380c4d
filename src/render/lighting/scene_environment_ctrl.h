// `SceneEnvironmentCtrl`: takes a scene through its periods, such as times of day. Each has a light
// colour and intensity, a fog colour and a skybox blend in the `ShaderGlobalCtrl` of the same
// object.
//
//     local periods = SceneEnvironmentCtrl.Instance()
//     periods:SetLoop(true)                   -- one after the other, `speed` real seconds each
//     periods:SetColorByTime(2, true, 5)      -- to period 2, within 5 seconds
//
// There are as many periods as the controller has `sunColors` when this wakes. A value whose list
// is too short is left out.
#pragma once

#include <optional>
#include <vector>

#include "engine/color.h"
#include "engine/scene/component.h"

namespace client {

class ShaderGlobalCtrl;

class SceneEnvironmentCtrl : public engine::Component {
public:
    static SceneEnvironmentCtrl* Instance();  // the one that woke last

    float speed = 30;
    float intensity = 0.5f, last_intensity = 0;  // how far the cycle is into its period
    engine::Ref<engine::SceneObject> skybox;     // only kept

    // Setting it shows nothing, and keeps the next period. What is no period is refused.
    int CurTime() const { return curTime; }
    void set_CurTime(int time);

    // The cycle goes by the real clock, so it begins anywhere in a period. It ends a transition.
    void SetLoop(bool value);

    // Ends the cycle and any transition. With `lerp`, a new transition begins from what shows, and
    // then `time` is the current period. Without, that period shows at once, and nothing else
    // changes.
    void SetColorByTime(int time, bool lerp, float lerp_time);

    void SetLevel(int level);
    ShaderGlobalCtrl* GetShaderGlobalCtrl() const;

    void awake() override;
    void update() override;
    static void describe(engine::Describe<SceneEnvironmentCtrl>& c);

private:
    // What a period looks like. A value whose list is too short is missing.
    struct Look {
        std::optional<float> light, skybox_blend;
        std::optional<engine::Color> light_color, fog_color;
    };
    struct Transition {
        Look from;
        float duration, elapsed = 0;
    };

    bool is_period(int time) const { return time >= 0 && time < mWeatherPeriodCount; }
    int after(int period) const {
        return is_period(period) ? (period + 1) % mWeatherPeriodCount : 0;
    }
    float share_of_period() const;  // by the real clock
    Look look_of(int period) const;
    Look shown() const;
    void show(const Look& from, const Look& to, float share);
    void step_cycle();
    void step_transition();

    int curTime = 0, next_curTime = 1, mWeatherPeriodCount = 0;
    bool loop = false;
    std::optional<Transition> transition_;
    std::vector<float> skybox_blends_;
    engine::Ref<ShaderGlobalCtrl> sGc;
};

}  // namespace client
