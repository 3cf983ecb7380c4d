// Depth of field: blurs what is nearer or farther than the focus, as a lens does. The camera has to
// make its depth texture.
#pragma once

#include "render/stack/stack_frame.h"

namespace client {

struct LensSettings {
    float focalLength;    // in millimetres
    float focusDistance;  // in the world's units
    float aperture;       // the f-number
    float blurStrength;
};

// From the frame's source into the destination, whose size is given.
void record_depth_of_field(const StackFrame& frame, const LensSettings& lens,
                           engine::Material& material, const engine::RenderTarget& destination,
                           PixelSize destination_size);

}  // namespace client
