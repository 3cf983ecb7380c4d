// `SkyCtrl`: the sky of an `EnvironCtrl`, which calls `UpdateSky` right after the clock's step. It
// fills the sky's material, and lights the scene: the ambient sky colour, and a directional light
// that shines from the sun, or at night from the moon. A missing reference is logged once.
#pragma once

#include "scene/sky/demands.h"
#include "scene/sky/sky_terms.h"

namespace engine {
class Camera;
class Light;
}  // namespace engine

namespace client {

class TimeCtrl;

class SkyCtrl : public engine::Component {
public:
    bool LinearSpace = true;  // the scene is lit in linear space, and made gamma last
    engine::Ref<engine::Material> skyMat;
    engine::Ref<SkySetting> setting;
    engine::Ref<CloudSetting> cloudsSettings;
    engine::Ref<TimeCtrl> tCtrl;
    engine::Ref<engine::Camera> myCam;
    engine::Ref<engine::SceneObject> SunLight;  // is turned as the sun, also below the horizon

    // The clock's, taken when it is switched on.
    engine::Ref<engine::Transform> DirectLight;
    engine::Ref<engine::Light> MainLight;

    // Of the last `UpdateSky`.
    float Timeline = 0, Exposure = 0, RayleighScattering = 0;

    void UpdateSky();
    void UpdateAmbientLight();
    void CalculateDirectLight();  // its intensity stays

    // Also "_SunHitPos": where the camera sees the light pass through the clouds' base. It keeps
    // its value when the camera is above them and looks past.
    void InitMaterial(engine::Material& mat);

    std::optional<SkyTerms> terms() const;  // none without `setting`

    void enable() override;
    static void describe(engine::Describe<SkyCtrl>& c);

private:
    bool has_clock_and_setting();
    bool has_light();

    Demands demands_;
};

}  // namespace client
