// The sky pass: draws a sky at a reduced size, and stretches it over the camera's picture. It goes
// into a buffer that runs before the opaque things.
#pragma once

#include "render/stack/stack_frame.h"

namespace engine {
class Camera;
}

namespace client {

struct SkyPass {
    engine::Property full_target;     // of the camera's size; only bound, for shaders that name it
    engine::Property reduced_target;  // the sky is drawn into this one
    int down_scale;
    engine::Mesh* mesh;  // stands at the world's origin
    float scale;
    engine::Material *material, *blit;
};

// Both temporaries last to the end of the camera's frame, with floats if the camera allows them.
void record_sky(engine::CommandList& buffer, const engine::Camera& camera, const SkyPass& sky);

}  // namespace client
