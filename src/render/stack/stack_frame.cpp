/*
 * Gives the steps of post-processing their shared basics: dividing a size, drawing one pass over a
 * whole target, and choosing a format for bright values.
 */
#include "render/stack/stack_frame.h"

#include "render/divisors.h"
#include "render/stack/screen_meshes.h"

namespace client {

// Each side is divided on its own, by the same rule.
PixelSize PixelSize::operator/(int divisor) const {
    return {reduced(width, divisor), reduced(height, divisor)};
}

void StackFrame::BlitFullscreenTriangle(const engine::RenderTarget& from,
                                        const engine::RenderTarget& to, engine::Material& material,
                                        int pass) const {
    buffer.set(engine::property::kMainTex, from);
    buffer.set_target(to);
    // The identity matrix leaves the triangle as it is, since its corners are already in clip
    // space. The 0 is fixed; `pass` picks the material's pass.
    buffer.draw_mesh(fullscreen_triangle(), engine::Matrix4x4(1), &material, 0, pass);
}

engine::PixelFormat default_hdr_format() {
    return engine::Device::current().graphics.hdr_targets ? engine::PixelFormat::kDefaultHdr
                                                          : engine::PixelFormat::kDefault;
}

}  // namespace client
