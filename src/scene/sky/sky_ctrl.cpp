/*
 * Reads the hour and the solar time from the clock, and turns them into light and material values.
 * `UpdateSky` first samples the curves by the hour, then sets the ambient colour and the
 * directional light by the solar time, and fills the material last, since that takes up the
 * results of both. Each step checks its own references, so it can also be called alone, and does
 * nothing while one it can't do without is missing.
 */
#include "scene/sky/sky_ctrl.h"

#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/lights/light.h"
#include "engine/graphics/shading/material.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "render/lighting/light_colors.h"
#include "scene/sky/time_ctrl.h"

namespace client {
namespace {

using engine::Vector3;

const engine::Property kSunHit = "_SunHitPos";

// Without linear space the defaults hold, whatever `hdr` says.
SkyFactors factors_for(bool linear, bool hdr) {
    if (!linear) return {};
    if (!hdr) return {1, 0.01f, 12, {1, 2}};
    return {2, 0.01f, 16, kHdrSkyCorrection};
}

// Meets a ray with a sphere whose centre is `globe` below height 0, straight under the eye. `way`
// has to be of length 1. From below the base, the larger root is the one in front: with the usual
// clouds, an eye at height 0 that looks straight up has `along` = 1130810 and a root of 1133810,
// so the hit is 3000 away.
std::optional<Vector3> hit_cloud_base(const CloudParam& clouds, Vector3 eye, Vector3 way) {
    const float globe = 10 * clouds.cloudsWorldScale;
    const float base = clouds.bottomCloudHeight + clouds.cloudsHeightMod;
    const float along = way.y * (eye.y + globe);
    // The squares of the two radii, subtracted without losing their small difference.
    const float root = along * along + (base - eye.y) * (base + eye.y + 2 * globe);
    // Put this way round, the test also turns away a root that is no number.
    if (!(root >= 0)) return std::nullopt;
    return eye + way * (std::sqrt(root) - along);
}

}  // namespace

void SkyCtrl::enable() {
    if (!demands_.all_set(*this, {{"tCtrl", tCtrl}})) return;
    DirectLight = tCtrl->DirectLight;
    MainLight = tCtrl->MainLight;
    if (skyMat) InitMaterial(*skyMat);
}

bool SkyCtrl::has_clock_and_setting() {
    return demands_.all_set(*this, {{"tCtrl", tCtrl}, {"setting", setting}}) && tCtrl->complete();
}

bool SkyCtrl::has_light() {
    if (!demands_.all_set(*this, {{"DirectLight", DirectLight}})) return false;
    // Looked up once and then kept. The object may have no `Light`, so the result is checked again
    // below.
    if (!MainLight) MainLight = DirectLight->object().component<engine::Light>();
    return demands_.all_set(*this, {{"MainLight", MainLight}});
}

void SkyCtrl::UpdateSky() {
    if (!has_clock_and_setting()) return;
    // The curves go by the hour within one day, so 24 is read as 0. These three members have to be
    // set before `InitMaterial`, which reads them through `terms`.
    Timeline = within_day(tCtrl->Timeline);
    Exposure = setting->ExposureCurve.evaluate(Timeline);
    RayleighScattering = setting->RayleighScatteringCurve.evaluate(Timeline);
    UpdateAmbientLight();
    CalculateDirectLight();
    if (skyMat) InitMaterial(*skyMat);
    publish_sky_range(*setting);
}

void SkyCtrl::UpdateAmbientLight() {
    if (!has_clock_and_setting()) return;
    const float height = tCtrl->GameTime->solarTime;
    engine::RenderSettings::ambient_sky_color = scaled(setting->ambientSkyColor.evaluate(height),
                                                       setting->ambientIntensity.evaluate(height));
}

void SkyCtrl::CalculateDirectLight() {
    if (!has_clock_and_setting()) return;
    if (has_light()) {
        MainLight->color = setting->LightColor.evaluate(tCtrl->GameTime->solarTime);
        DirectLight->set_rotation(
            (tCtrl->isNight ? tCtrl->Moon : tCtrl->Sun)->transform().rotation());
    }
    // Outside the check for the light, so it is turned even when there is no directional light.
    if (SunLight) SunLight->transform().set_rotation(tCtrl->Sun->transform().rotation());
}

std::optional<SkyTerms> SkyCtrl::terms() const {
    if (!setting) return std::nullopt;
    return sky_terms({*setting, factors_for(LinearSpace, setting->SkyboxHDR), Timeline, Exposure,
                      RayleighScattering, SunLight ? &SunLight->transform() : nullptr,
                      DirectLight.get()});
}

void SkyCtrl::InitMaterial(engine::Material& mat) {
    if (!demands_.all_set(*this, {{"setting", setting}, {"cloudsSettings", cloudsSettings}}))
        return;
    // There is a value to take here, because `setting` was checked just above.
    const SkyTerms now = *terms();
    const bool lit = has_light();
    fill_sky_material(mat, now, *setting, *cloudsSettings,
                      lit ? MainLight->color : engine::Color{1, 1, 1, 1});
    // The rest of the material is filled by now. Only the hit needs a camera, and a light to come
    // from.
    if (!demands_.all_set(*this, {{"myCam", myCam}}) || !lit) return;
    const auto hit = hit_cloud_base(*cloudsSettings, myCam->transform().position(), now.to_light);
    if (hit) mat.set(kSunHit, engine::Vector4(*hit, 0));
}

void SkyCtrl::describe(engine::Describe<SkyCtrl>& c) {
    // `DirectLight` and `MainLight` aren't listed, as `enable` takes them from the clock.
    c.base<Component>()
        .stored<&SkyCtrl::LinearSpace>("LinearSpace")
        .stored<&SkyCtrl::skyMat>("skyMat")
        .stored<&SkyCtrl::setting>("setting")
        .stored<&SkyCtrl::cloudsSettings>("cloudsSettings")
        .stored<&SkyCtrl::tCtrl>("tCtrl")
        .stored<&SkyCtrl::myCam>("myCam")
        .stored<&SkyCtrl::SunLight>("SunLight");
}

}  // namespace client
