/*
 * Turns the longest active light, the ambient colour and the quality setting into global shader
 * values. `publish` overwrites all four each time, so nothing stays behind from a light that has
 * gone.
 */
#include "engine/graphics/lights/light.h"

#include "engine/application/quality.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/object/describe.h"
#include "engine/scene/transform.h"

namespace engine {
namespace {

const Property kDirection = "_TowardTheLight", kLightColor = "_LightColor",
               kAmbient = "_AmbientSkyColor", kPixelLights = "_PixelLights";

}  // namespace

void Light::publish() {
    Vector4 direction(0), shine(0);
    if (!all().empty()) {
        // Lights are appended as they become active. Disabling the first hands its role to the
        // next, and enabling it again puts it last.
        const Light& first = *all().front();
        // Negated, because shaders want the way to the light: one shining along (0, -1, 0) gives
        // (0, 1, 0, 0).
        direction = Vector4(-first.transform().forward(), 0);
        shine = Vector4(Vector3(first.color.r, first.color.g, first.color.b) * first.intensity, 1);
    }
    ShaderGlobals& globals = shader_globals();
    globals.set(kDirection, direction);
    globals.set(kLightColor, shine);
    globals.set(kAmbient, RenderSettings::ambient_sky_color);
    globals.set(kPixelLights, float(std::clamp(Quality::pixel_lights, 0, 255)));
}

void Light::describe(Describe<Light>& c) {
    c.base<Component>()
        .stored<&Light::color>("color")
        .stored<&Light::intensity>("intensity")
        .property<&Light::color>("color")
        .property<&Light::intensity>("intensity");
}

void RenderSettings::describe(Describe<RenderSettings>& c) {
    c.property<&RenderSettings::ambient_sky_color>("ambientSkyColor");
}

void FlareLayer::describe(Describe<FlareLayer>& c) { c.base<Component>(); }

}  // namespace engine
