/*
 * Draws the chosen cameras once into a new texture and puts that on a new `UITexture` under the UI
 * root. The public functions differ in the cameras they hand to `capture` and in whether the
 * widget blurs. Nothing is blurred here: `Blur` only passes the numbers on to the widget.
 */
#include "render/screens/blur_screen.h"

#include "core/main_camera.h"
#include "engine/application/device.h"
#include "engine/finite.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/graphics.h"
#include "engine/object/describe.h"
#include "ui/framework/windows/game_ui_manager.h"
#include "ui/toolkit/sprites/ui_texture.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {
namespace {

using engine::Graphics;
using engine::PixelFormat;
using engine::RenderTexture;

// What those of the cameras that exist draw, one after the other.
RenderTexture* capture(float percent, std::initializer_list<Ref<Camera>> cameras) {
    const float share = engine::clamp01(percent);
    const bool small_pixels = Graphics::device().can_draw_into(PixelFormat::kRgb565);
    // Half of a 1920 by 1080 screen gives 960 by 540; the casts cut fractions off.
    const Ref picture = engine::make<RenderTexture>(engine::RenderTextureFormat{
        int(float(engine::Screen::width()) * share), int(float(engine::Screen::height()) * share),
        16, small_pixels ? PixelFormat::kRgb565 : PixelFormat::kArgb32});
    picture->set_name("blurScreen");

    const engine::TargetPair active = Graphics::target();
    Graphics::set_target(picture.get());
    // Cleared here to opaque black, so the picture has defined contents even when no camera draws
    // into it.
    Graphics::clear(true, true, {0, 0, 0, 1});
    Graphics::set_target(active.color, active.depth);

    for (const Ref<Camera>& camera : cameras) {
        if (!camera) continue;
        // The camera's own target is put back after the one extra draw, so that its ordinary
        // frames go where they went before.
        const Ref own_target = camera->target();
        camera->set_target(picture.get());
        camera->render();
        // Tested again, in case the camera was destroyed while it rendered.
        if (camera) camera->set_target(own_target.get());
    }
    return picture.get();
}

RenderTexture* capture_scene(float percent) {
    Camera* const camera = MainCamera::GetMainCamera();
    // `capture` would skip a null camera and still return a black picture; null lets the caller
    // tell that there is no scene.
    return camera ? capture(percent, {camera}) : nullptr;
}

}  // namespace

UITexture* BlurScreen::GrepScene(int power, float radius, int iterations,
                                 std::optional<float> percent) {
    RenderTexture* const scene = capture_scene(percent.value_or(1));
    return scene ? Blur(scene, power, radius, iterations, true) : nullptr;
}

UITexture* BlurScreen::GrepSceneWithoutBlur(float percent) {
    return Blur(capture_scene(percent), 0, 0, 0, false);
}

UITexture* BlurScreen::GrepSceneAndUI(int power, float radius, int iterations) {
    const auto& windows = GameUIManager::instance;
    RenderTexture* const both =
        capture(1, {MainCamera::GetMainCamera(), windows ? windows->camera.get() : nullptr});
    return Blur(both, power, radius, iterations, true);
}

UITexture* BlurScreen::Blur(Texture* texture, int power, float radius, int iterations, bool blur) {
    const auto& windows = GameUIManager::instance;
    // Without a window manager the widget is created with no parent.
    UITexture* const widget = UITexture::Create(windows ? windows->uiRoot.get() : nullptr);
    widget->set_name("Screen");
    widget->set_mainTexture(texture);
    widget->power = power;
    widget->radius = radius;
    widget->iterations = iterations;
    widget->set_Blur(blur);
    return widget;
}

void BlurScreen::describe(engine::Describe<BlurScreen>& c) {
    c.function<&GrepScene>("GrepScene", "power, radius, iterations, percent")
        .function<&GrepSceneWithoutBlur>("GrepSceneWithoutBlur", "percent")
        .function<&GrepSceneAndUI>("GrepSceneAndUI", "power, radius, iterations");
}

}  // namespace client
