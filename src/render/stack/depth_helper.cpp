/*
 * Redirects a camera into pooled colour and depth textures and copies the depth into a texture
 * that shaders can read. `awake` takes the textures and records the copy once; `enable` hangs that
 * buffer on the camera, and `before_cull` sets targets and global again each frame. `disable` has
 * to come before `end`, so that the camera lets go of the textures before the pool gets them back.
 */
#include "render/stack/depth_helper.h"

#include "engine/application/device.h"
#include "engine/graphics/graphics.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {
namespace {

using engine::PixelFormat;

const engine::Property kDepthTexture = "_DepthTexture";

}  // namespace

void DepthHelper::awake() {
    const engine::GraphicsFeatures& device = engine::Device::current().graphics;
    auto* const camera = object().component<engine::Camera>();
    // Also false without a camera. `gameCamera` then stays empty, which is what `before_cull` and
    // `disable` test.
    valid_ = camera && device.packed_float_targets && device.half_float_targets;
    if (!valid_) return;

    gameCamera = camera;
    const int width = camera->pixel_width(), height = camera->pixel_height();
    depthRT.take({width, height, 24, PixelFormat::kDepth})->set_name("MainDepthBuffer");
    colorRT.take({width, height, 0, PixelFormat::kR11G11B10})->set_name("MainColorBuffer");
    depthTex.take({width, height, 0, PixelFormat::kRHalf})->set_name("SceneDepthTex");
    // The camera's depth is that of `depthRT`, unless an effect has redirected it for this frame.
    _cbDepth->copy(engine::RenderTarget::camera().depth(), depthTex.get());
}

void DepthHelper::enable() { _cbDepth.hang(gameCamera.get(), engine::CameraEvent::kAfterOpaque); }

void DepthHelper::before_cull() {
    if (!gameCamera) return;
    gameCamera->set_target_buffers(colorRT.get(), depthRT.get());
    engine::shader_globals().set(kDepthTexture, depthTex.get());
}

void DepthHelper::apply_effect(engine::RenderTexture* source, engine::RenderTexture* destination) {
    engine::Graphics::copy(source, destination);
}

void DepthHelper::disable() {
    _cbDepth.take_down();
    if (gameCamera) gameCamera->set_target_buffers(nullptr, nullptr);
}

void DepthHelper::end() {
    engine::ShaderGlobals& globals = engine::shader_globals();
    // Another helper may have put its own texture there since, and that one has to stay. The
    // comparison needs `depthTex`, so it comes before the textures are given back.
    if (globals.get<engine::Texture*>(kDepthTexture) == depthTex.get()) {
        globals.forget(kDepthTexture);
    }
    for (PooledTexture* texture : {&depthRT, &colorRT, &depthTex}) texture->give_back();
}

void DepthHelper::describe(engine::Describe<DepthHelper>& c) { c.base<Component>(); }

}  // namespace client
