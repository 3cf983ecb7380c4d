/*
 * Flips the global culling before the camera draws, and puts the earlier value back afterwards or
 * on disabling.
 */
#include "model/avatar/avatar_reflection_cam_helper.h"

#include "engine/graphics/graphics.h"
#include "engine/object/describe.h"

namespace client {

void AvatarReflectionCamHelper::before_render() {
    // Saved only when not yet inverting, or a repeated call would save the flipped value.
    if (!std::exchange(inverting_, true)) oldCulling = engine::Graphics::inverted_culling();
    engine::Graphics::set_inverted_culling(true);
}

void AvatarReflectionCamHelper::restore() {
    if (std::exchange(inverting_, false)) engine::Graphics::set_inverted_culling(oldCulling);
}

void AvatarReflectionCamHelper::describe(engine::Describe<AvatarReflectionCamHelper>& c) {
    c.base<Component>();
}

}  // namespace client
