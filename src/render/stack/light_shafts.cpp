/*
 * Records light shafts into a command buffer. The bright parts of the picture are copied into a
 * smaller target, its edge is darkened, and the result is blurred away from the light several
 * times. Three temporaries take turns as source and destination, and the one with the final
 * picture is bound for the uber material. Values that stay the same for the whole recording go
 * into the materials, and the blur radius goes into the buffer, because it differs from copy to
 * copy.
 */
#include "render/stack/light_shafts.h"

#include <algorithm>
#include <array>

#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/graphics.h"
#include "engine/scene/scene_object.h"
#include "render/stack/screen_meshes.h"

namespace client {
namespace {

using engine::Property;
using engine::Vector4;

constexpr int kRadialBlurPass = 1, kBrightnessPass = 2;

const std::array<Property, 3> kTargets{"lightShaft1", "lightShaft2", "lightShaft3"};
const Property kSunPosition = "_SunPosition", kSunThreshold = "_SunThreshold",
               kSunColor = "_SunColor", kBlurRadius = "_BlurRadius4",
               kLightShaftTex = "_LightShaftTex", kDepth = "_LightShaftDepth";

// Any value other than High and Normal counts as a quarter.
int divider(SunShaftsResolution resolution) {
    if (resolution == SunShaftsResolution::High) return 1;
    return resolution == SunShaftsResolution::Normal ? 2 : 4;
}

}  // namespace

// Without a light the depth is 0, which record_light_shafts takes as in front of the camera, so
// the shafts aren't blacked out.
engine::Vector3 place_in_view(const engine::Camera& camera, const engine::Transform* light) {
    return light ? camera.world_to_viewport(light->position()) : engine::Vector3(0.5f, 0.5f, 0);
}

Property record_light_shafts(const StackFrame& frame, const LightShaftParam& param,
                             const ShaftLight& light, int& iterations, engine::Material& uber) {
    engine::CommandList& buffer = frame.buffer;
    for (const Property name : kTargets) {
        frame.take(name, frame.size / divider(param.resolution), engine::PixelFormat::kDefault);
    }
    light.shafts.set(kSunPosition, Vector4(light.place, param.maxRadius));
    light.shafts.set(kSunThreshold, light.threshold);
    const bool full = engine::Graphics::device().can_draw_into(engine::PixelFormat::kRFloat);
    frame.take(kDepth, frame.size / divider(param.resolution),
               full ? engine::PixelFormat::kRFloat : engine::PixelFormat::kRHalf);
    // The depth is needed for the brightness pass alone, so its temporary is given back right
    // after that.
    buffer.copy(engine::RenderTarget::camera().depth(), kDepth);
    buffer.copy(frame.source, kTargets[0], &light.shafts, kBrightnessPass);
    buffer.give_back_temporary(kDepth);
    buffer.set_target(kTargets[0]);
    // Has to come before the blur, which would otherwise smear bright edge texels across the
    // picture. The strips are a texel wide at Low resolution, about two at Normal and four at
    // High.
    buffer.draw_mesh(border_quad(frame.size), engine::Matrix4x4(1), light.clear);

    const auto set_radius = [&](float radius) {
        // Set through the buffer, in order with the copies. A value set on the material would be
        // the same for all of them when the buffer runs.
        buffer.set(kBlurRadius, Vector4(radius, radius, 0, 0));
    };
    iterations = std::clamp(iterations, 1, 4);
    set_radius(param.blurRadius / 768);
    std::array<Property, 3> order = kTargets;  // the first one has the picture
    for (int i = 0; i < iterations; ++i) {
        for (int step = 1; step <= 2; ++step) {
            buffer.copy(order[std::size_t(step - 1)], order[std::size_t(step)], &light.shafts,
                        kRadialBlurPass);
            // Sets the radius for the next copy. In units of blurRadius / 768 the copies use 1, 6,
            // 12, 18 and so on; with a blurRadius of 6 the first two are 6/768 and 36/768.
            set_radius(float(2 * i + step) * 6 * param.blurRadius / 768);
        }
        // The newest picture moves to the front, so `order[0]` is the source of the next round.
        // One iteration ends in "lightShaft3", two in "lightShaft2", three in "lightShaft1".
        order = {order[2], order[0], order[1]};
    }
    set_radius(10);

    const engine::Color& color = light.color;
    // A negative depth means that the light is behind the camera; the shafts are still recorded,
    // but their colour is zero.
    uber.set(kSunColor, light.place.z >= 0
                            ? Vector4(color.r, color.g, color.b, color.a) * param.intensity
                            : Vector4(0));
    buffer.set(kLightShaftTex, engine::RenderTarget(order[0]));
    // These two no longer hold anything needed. The caller has to give back `order[0]` once the
    // uber pass has read it.
    buffer.give_back_temporary(order[1]);
    buffer.give_back_temporary(order[2]);
    return order[0];
}

}  // namespace client
