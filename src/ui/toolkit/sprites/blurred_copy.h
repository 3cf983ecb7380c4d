// A small, soft copy of a texture, made once on the graphics device.
#pragma once

#include "ui/toolkit/ui_types.h"

namespace engine {
class RenderTexture;
}

namespace client {

// The copy is the caller's. Its sides are those of the source halved `power` times, and at least 1.
// The shader's first pass shrinks, with "_Parameter" in the source's pixels; its last one blurs
// along "_Parameter", in texture coordinates.
engine::RenderTexture* blurred_copy(Texture& source, Shader& blur, int power, float radius,
                                    int iterations);
// Of a part, in texture coordinates, of a texture that can be read.
engine::RenderTexture* blurred_part(const Texture& source, Rect part, Shader& blur, int power,
                                    float radius, int iterations);

}  // namespace client
