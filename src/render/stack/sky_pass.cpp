/*
 * Records the drawing of a sky into a small temporary and its copy over the camera's target,
 * through a StackFrame made for this one call.
 */
#include "render/stack/sky_pass.h"

#include "engine/graphics/cameras/camera.h"

namespace client {

void record_sky(engine::CommandList& buffer, const engine::Camera& camera, const SkyPass& sky) {
    const StackFrame frame{buffer,
                           engine::RenderTarget::camera(),
                           {camera.pixel_width(), camera.pixel_height()},
                           camera.allow_hdr ? default_hdr_format() : engine::PixelFormat::kDefault};
    // Neither temporary is given back here, because later shaders of the frame may read them by
    // name.
    frame.take(sky.full_target, frame.size, frame.format);
    frame.take(sky.reduced_target, frame.size / sky.down_scale, frame.format);
    buffer.set_target(sky.reduced_target);
    buffer.draw_mesh(
        sky.mesh, engine::pose_matrix({0, 0, 0}, engine::kNoRotation, engine::Vector3(sky.scale)),
        sky.material);
    buffer.set_target(frame.source);
    // The sky's own material does the stretching from the small target to the full one.
    buffer.copy(sky.reduced_target, frame.source, sky.blit);
}

}  // namespace client
