/*
 * Publishes lights for character shaders as global values. The base class counts the lights, keeps
 * their settings and publishes the main light, the shadow values and the back light together. Its
 * two kinds differ in the angles they pass for the back light and in how `turn` moves their
 * object. The point light kind also renews its own values in `update`, reading its brightness from
 * a curve over real time.
 */
#include "render/lighting/scene_model_light.h"

#include <algorithm>

#include "engine/application/time.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/object/describe.h"
#include "engine/scene/transform.h"
#include "render/lighting/light_colors.h"

namespace client {
namespace {

using engine::Color;
using engine::from_euler;
using engine::Property;
using engine::shader_globals;
using engine::Vector3;
using engine::Vector4;

const Property kPointPlace = "_VPointLightDir", kPointColor = "_VPointLightColor",
               kPointShadowPlace = "_VPointShadowLightDir";

// A light shines along its forward axis, so the way towards it is the negative: an unturned light
// gives minus forward. The 0 in w marks a direction, not a place.
Vector4 towards(engine::Quaternion light) { return {-(light * engine::kForward), 0}; }

void publish_main(engine::Quaternion rotation, const Color& shine) {
    shader_globals().set("_VSceneLightDir", towards(rotation));
    shader_globals().set("_VSceneLightColor", shine);
}

void publish_back(Vector3 angles, const Color& shine) {
    shader_globals().set("_VSceneBackLightDir", towards(from_euler(angles)));
    shader_globals().set("_VSceneBackLightColor", shine);
}

void count_lights(float more) {
    static const Property kCount = "VModelLightNum";
    // The count lives in the global value itself. Should that have been cleared while a light was
    // on, taking one off gives 0, not -1.
    shader_globals().set(kCount, std::max(shader_globals().get<float>(kCount) + more, 0.0f));
}

}  // namespace

void ModelLightSet::awake() { count_lights(1); }
void ModelLightSet::end() { count_lights(-1); }

// The back light's angles come from the caller, because `SceneModelLight` derives them from the
// main light, while the point light kind passes the stored ones.
void ModelLightSet::publish_set(Vector3 back_light_angles) const {
    publish_main(transform().rotation(), scaled(color, Intensity));
    shader_globals().set("_VSceneShadowLightDir", towards(from_euler(shadowLightEulerAngles)));
    shader_globals().set("_VShadowHeight", shadowHeight);
    shader_globals().set("_VShadowColor", shadowColor);
    shader_globals().set("_VShadowFalloff", shadowFalloff);
    publish_back(back_light_angles, scaled(backLightColor, backLightIntensity));
}

void ModelLightSet::SetMainLight(Vector3 eulerAngles, Color mainColor, float mainIntensity) {
    color = mainColor;
    Intensity = mainIntensity;
    // Publishes the angles as given, without reading them back from the object. `turn` then
    // applies them in the world or within the parent, depending on the kind of light.
    publish_main(from_euler(eulerAngles), scaled(color, Intensity));
    turn(eulerAngles);
}

void ModelLightSet::SetBackLight(Vector3 eulerAngles, Color bColor, float bIntensity) {
    // `SceneModelLight::Reset` doesn't read these angles: it goes back to the offset from the main
    // light, but keeps the colour and intensity set here.
    backLightEulerAngles = eulerAngles;
    backLightColor = bColor;
    backLightIntensity = bIntensity;
    publish_back(eulerAngles, scaled(bColor, bIntensity));
}

void ModelLightSet::describe(engine::Describe<ModelLightSet>& c) {
    using S = ModelLightSet;
    c.base<Component>()
        .stored<&S::color>("color")
        .stored<&S::Intensity>("Intensity")
        .stored<&S::shadowLightEulerAngles>("shadowLightEulerAngles")
        .stored<&S::shadowColor>("shadowColor")
        .stored<&S::shadowHeight>("shadowHeight")
        .stored<&S::shadowFalloff>("shadowFalloff")
        .stored<&S::backLightEulerAngles>("backLightEulerAngles")
        .stored<&S::backLightColor>("backLightColor")
        .stored<&S::backLightIntensity>("backLightIntensity")
        .handler<&S::SetMainLight>("SetMainLight")
        .handler<&S::SetBackLight>("SetBackLight");
}

void SceneModelLight::awake() {
    // Counts this light. Without it, `end` would take off one that was never added.
    ModelLightSet::awake();
    Reset();
}

void SceneModelLight::Reset() {
    // Adds angle by angle: a main light at (30, 50, 0) with the default offset (0, 90, 0) puts the
    // back light at (30, 140, 0).
    publish_set(transform().euler_angles() + backLightOffsetByMainLight);
}

void SceneModelLight::turn(Vector3 angles) { transform().set_euler_angles(angles); }

void SceneModelLight::describe(engine::Describe<SceneModelLight>& c) {
    c.base<ModelLightSet>()
        .stored<&SceneModelLight::backLightOffsetByMainLight>("backLightOffsetByMainLight")
        .handler<&SceneModelLight::Reset>("Reset");
}

void SceneModelPointLight::awake() {
    ModelLightSet::awake();
    publish_set(backLightEulerAngles);
    // `lastTime` is still 0 here, so this matches what `update` will compute until `AllReset`
    // moves the start.
    publish_point(engine::Time::real());
}

void SceneModelPointLight::AllReset() {
    // Starts the curve over: `update` counts from this moment, in step with the 0 published below.
    lastTime = engine::Time::real();
    publish_set(backLightEulerAngles);
    publish_point(0);
}

void SceneModelPointLight::update() {
    // Both times are doubles, and `publish_point` narrows only their difference, so the curve
    // still moves finely late in a long run.
    publish_point(engine::Time::real() - lastTime);
    const Vector3 above = transform().position() + engine::kUp * pointShadowLightHeightOffset;
    // The fourth number carries the range. `awake` and `AllReset` don't publish this place, so it
    // first appears with the first `update`.
    shader_globals().set(kPointShadowPlace, Vector4(above, pointLightRange));
}

// Another one that is on publishes its own in the next frame.
void SceneModelPointLight::disable() { shader_globals().set(kPointColor, Color{0, 0, 0, 0}); }

void SceneModelPointLight::publish_point(double seconds) const {
    shader_globals().set(kPointPlace, Vector4(transform().position(), pointLightRange));
    shader_globals().set(kPointColor,
                         scaled(pointLightColor, pointLightIntensity.evaluate(float(seconds))));
}

void SceneModelPointLight::turn(Vector3 angles) { transform().set_local_euler_angles(angles); }

void SceneModelPointLight::describe(engine::Describe<SceneModelPointLight>& c) {
    using S = SceneModelPointLight;
    c.base<ModelLightSet>()
        .stored<&S::pointLightRange>("pointLightRange")
        .stored<&S::pointLightColor>("pointLightColor")
        .stored<&S::pointLightIntensity>("pointLightIntensity")
        .stored<&S::pointShadowLightHeightOffset>("pointShadowLightHeightOffset")
        .handler<&S::AllReset>("AllReset");
}

}  // namespace client
