// `Rain`: falling rain, without particles. A cone around the camera carries the material
// "Weather/Rain", which scrolls layers of streaks over it. That camera is the one that it is given,
// or another that wipes the picture of that one, as a story's does, or draws in its place.
//
// While it has a `movingRef`, it answers the camera's motion: it leans against a fast one, and
// falls faster or slower past one that rises or falls. At High it stops under roofs
// (`rain_occlusion.h`).
#pragma once

#include <functional>
#include <optional>

#include "engine/math.h"
#include "engine/scene/routine.h"
#include "scene/weather/rain/color_fade.h"
#include "scene/weather/rain/rain_occlusion.h"
#include "scene/weather/weather.h"

namespace engine {
class Camera;
class Material;
}  // namespace engine

namespace client {

struct RainLook;

class Rain : public Weather {
public:
    static constexpr float HEAVY_RAIN_SPEED = 9, MODERATE_RAIN_SPEED = 5, LIGHT_RAIN_SPEED = 2;

    // What a moving camera changes the speed by, at most, and how fast a motion leans the rain.
    static constexpr float MAX_FALLING_SPEED = 20, MAX_INITIAL_TAKEOFF_SPEED = 9;
    static constexpr float MAX_MOVING_SPEED = 20;

    engine::Ref<engine::Transform> movingRef;

    // The captured pictures are upside down: so on devices without OpenGL or Vulkan, for good, once
    // a camera has had effects or the rain was drawn smaller.
    bool bFlipUVVertically = false;

    void SetRainCam(engine::Camera* camera) { rainCam = camera; }
    void Apply(const RainLook& look);

    // Fades the colour, and then calls back. It takes the place of a fade that is under way, whose
    // caller hears no more. One that nobody sees, since the rain is off, is over at once.
    void TweenRainColor(const ColorFade& fade, std::function<void()> completion = nullptr);
    void StopFadeOut();  // a fade is one when it calls back

    engine::SceneObject* cone() const;
    const RainOcclusion* occlusion();  // in its place for this frame, whoever comes first

    void enable() override;
    void late_update() override;
    void disable() override;
    void end() override;
    static void describe(engine::Describe<Rain>& c);

private:
    WeatherAssets InternalInit() override;
    void OnLoaded(const WeatherObjects& objects) override;
    void OnUpdate() override;
    void OnQualityChanged(Quality q) override;

    struct Fade {
        ColorFade look;
        std::function<void()> completion;
        float passed = 0;
    };

    engine::Camera* camera_in_front() const;
    void follow_camera();
    engine::Routine CalcVelocity();
    void step_fade(float seconds);
    void answer_motion();
    void fall();
    void set_max_level(int level) const;

    float rainSpeed = HEAVY_RAIN_SPEED;
    float movingThreshhold = 5;
    double fallen_ = 0;                                       // units, so far
    engine::Quaternion cachedRainQuat = engine::kNoRotation;  // of the cone at rest

    // The camera's velocity, turned round: how the world moves past it.
    engine::Vector3 curVelocity{0};
    engine::Routine calcVelocityCo;

    std::optional<Fade> fade_;

    engine::Ref<engine::Camera> rainCam, seen_;  // the one that was given, and the one in front
    engine::Ref<engine::Transform> rainConeTrans;
    engine::Ref<engine::Material> rainMat;
    std::optional<RainOcclusion> occlusion_;
};

}  // namespace client
