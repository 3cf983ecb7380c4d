// Light shafts: draws what is bright in the sky around the sun or the moon out into rays.
#pragma once

#include "render/stack/light_shaft_param.h"
#include "render/stack/stack_frame.h"

namespace engine {
class Camera;
}

namespace client {

struct ShaftLight {
    engine::Material& shafts;
    engine::Material* clear;  // darkens the picture's edge, which the blur would draw out
    engine::Vector3 place;    // see `place_in_view`
    engine::Color threshold, color;
};

// In the camera's viewport, with the distance in front of it; the middle without a light.
engine::Vector3 place_in_view(const engine::Camera& camera, const engine::Transform* light);

// Records the shafts of the frame's source, and leaves them as the global "_LightShaftTex", with
// their colour in the uber material. `iterations` is brought within 1 to 4. Returns the name of the
// one temporary that isn't given back.
engine::Property record_light_shafts(const StackFrame& frame, const LightShaftParam& param,
                                     const ShaftLight& light, int& iterations,
                                     engine::Material& uber);

}  // namespace client
