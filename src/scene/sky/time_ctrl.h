// `TimeCtrl`: the clock of an `EnvironCtrl`, which moves it on in every frame. By itself it only
// works everything out once, when it is switched on.
//
// The global "_GlobalSceneEmission" is 1 from dusk to dawn. It is set then, and as the clock is
// switched on; between, scripts may change it. As it is switched off, the one that was on before it
// sets it again, or without such a one it becomes 0.
#pragma once

#include "scene/sky/game_clock.h"

namespace engine {
class Light;
}

namespace client {

class TimeCtrl : public engine::Component, public GameClock {
public:
    bool autuTime = true;     // the clock runs
    float TimeSpeed = 0.05f;  // hours in a second
    float Timeline = 0;       // the time of day, in hours
    bool isNight = false;
    float dayNightSwitch = 0.45f;  // only stored: the record's counts

    engine::Ref<MyTime> GameTime;
    engine::Ref<engine::Transform> go;  // the sky's root
    engine::Ref<engine::SceneObject> Sun, Moon;
    engine::Ref<engine::Transform> starsRotation;

    // For `SkyCtrl`.
    engine::Ref<engine::Transform> DirectLight;
    engine::Ref<engine::Light> MainLight;

    void UpdateTime();
    bool complete() { return parts().has_value(); }

    void enable() override;
    void disable() override;
    static void describe(engine::Describe<TimeCtrl>& c);

private:
    std::optional<Parts> parts() override;
    void light_windows();
};

}  // namespace client
