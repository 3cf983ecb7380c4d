/*
 * Makes a camera draw into a pooled texture for one frame and then draws that texture, through the
 * distortion material, to the target the camera had before. `redirect` belongs before the camera
 * renders and `after_render` after it; `restore` undoes the redirection.
 */
#include "render/effects/distortions/redirecting_effect.h"

#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/graphics.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "render/divisors.h"
#include "render/effect_shader.h"
#include "render/effects/image_effect_manager.h"

namespace client {

using engine::Graphics;

void RedirectingEffect::redirect(float divisor, int depth_bits) {
    if (!can_draw(mDistortionMaterial.get())) return;
    // Undoes the redirections of this object's other effects, so that the target read below is the
    // camera's real one. The last effect to redirect in a frame is the one that draws.
    for (Component* component : object().all_components()) {
        if (auto* const earlier = engine::as<RedirectingEffect>(component)) earlier->restore();
    }
    camera_ = engine::Camera::current();
    own_target_ = camera_->target();

    engine::RenderTextureFormat format = reduced_format(*Graphics::screen(), divisor);
    format.depth_bits = depth_bits;
    // The stack's bloom lives on values above 1, and would go out meanwhile.
    if (camera_->allow_hdr && camera_->force_intermediate &&
        engine::Device::current().graphics.packed_float_targets) {
        format.pixels = engine::PixelFormat::kR11G11B10;
    }
    // At full size each texel meets one pixel and needs no smoothing; a divisor of 2 does.
    const auto filter =
        divisor <= 1.01f ? engine::FilterMode::kPoint : engine::FilterMode::kBilinear;
    camera_->set_target(mMainRT.take(format, filter));
}

void RedirectingEffect::after_render() {
    // Empty when nothing was redirected or a later effect took over; then there is nothing to
    // draw.
    if (mMainRT && mDistortionMaterial) {
        Graphics::set_target(own_target_.get());
        mDistortionMaterial->set_main_texture(mMainRT.get());
        Graphics::draw_mesh(ImageEffectManager::PolygonMesh(), engine::Matrix4x4(1),
                            mDistortionMaterial.get(), 0);
    }
    // Comes last, since it gives back the texture the mesh has just been drawn with.
    restore();
}

void RedirectingEffect::restore() {
    // With no camera held, no target is touched, so `redirect` can call this on effects that are
    // idle.
    if (camera_) camera_->set_target(own_target_.get());
    camera_ = nullptr;
    own_target_ = nullptr;
    mMainRT.give_back();
}

void RedirectingEffect::end() { engine::destroy_now(mDistortionMaterial.get()); }

void RedirectingEffect::describe(engine::Describe<RedirectingEffect>& c) { c.base<Component>(); }

}  // namespace client
