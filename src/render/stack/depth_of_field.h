// Depth of field: blurs what is nearer or farther than the focus, as a lens does. The camera has to
// make its depth texture.
#pragma once

#include "render/stack/stack_frame.h"

namespace client {

struct LensSettings {
    float focalLength = 50;    // in millimetres
    float focusDistance = 10;  // in the world's units
    float aperture = 5.6f;     // the f-number
    float blurStrength = 1;
};

// From the frame's source into the destination, whose size is given.
void record_depth_of_field(const StackFrame& frame, const LensSettings& lens,
                           engine::Material& material, const engine::RenderTarget& destination,
                           PixelSize destination_size);

}  // namespace client
