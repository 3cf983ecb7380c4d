#include "diag/checks/over_draw.h"

#include "core/text/format.h"
#include "engine/application/device.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/graphics.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "render/effect_shader.h"
#include "render/effects/image_effect_manager.h"

namespace client {

using engine::Camera;
using engine::Graphics;

void OverDraw::awake() {
    constexpr const char* kCounting = "V/Util/CalOverDraw";
    mCalcOverDrawShader = find_effect_shader(kCounting);
    // A running game gives its default shader for one that it doesn't have.
    if (mCalcOverDrawShader && mCalcOverDrawShader->name() != kCounting) mCalcOverDrawShader = {};
    mBlitScreenMat = make_effect_material("V/ScreenEffect/FlashScreen_Effect_Shader");
    SetEnableOverDraw(true);
}

void OverDraw::SetEnableOverDraw(bool open) {
    mEnableCalcOverDraw = open && mCalcOverDrawShader;
    set_enabled(mEnableCalcOverDraw);
}

void OverDraw::after_render() {
    if (!mEnableCalcOverDraw) return;
    capture(*Camera::current());
    CalOverDraw();
    GrawScreenMesh();
    mOverDrawTexture.give_back();
}

void OverDraw::capture(const Camera& seen) {
    if (!counter_) {
        engine::SceneObject* const object = engine::SceneObject::create("OverDraw");
        object->transform().set_parent(&transform());
        counter_ = object->add_component<Camera>();
        counter_->set_enabled(false);
    }
    engine::shader_globals().set("overBaseValue", mOverDrawBaseValue);
    counter_->copy_from(seen);
    counter_->set_clear_mode(engine::ClearMode::kColor);
    counter_->set_background({0, 0, 0, 0});
    counter_->depth_texture = false;
    counter_->set_replacement(mCalcOverDrawShader.get());
    counter_->set_target(mOverDrawTexture.take(
        {engine::Screen::width(), engine::Screen::height(), 16, engine::PixelFormat::kArgb32},
        engine::FilterMode::kPoint));
    counter_->render();
}

float OverDraw::average_layers(std::span<const engine::Color32> pixels, float base) {
    std::uint64_t red = 0;
    for (const engine::Color32& pixel : pixels) red += pixel.r;
    return static_cast<float>(static_cast<double>(red) / 255 / base /
                              static_cast<double>(pixels.size()));
}

void OverDraw::CalOverDraw() {
    engine::RenderTexture& picture = *mOverDrawTexture.get();
    const int width = picture.width(), height = picture.height();
    std::vector<engine::Color32> pixels(std::size_t(width) * std::size_t(height));
    if (!Graphics::device().read(picture, 0, 0, width, height, pixels)) return;
    mOverDrawRatio = average_layers(pixels, mOverDrawBaseValue);
    str_info = format("width: {0}, height:{1}, overDraw:{2}", width, height, mOverDrawRatio);
}

void OverDraw::GrawScreenMesh() {
    if (!can_draw(mBlitScreenMat.get())) return;
    mBlitScreenMat->set_main_texture(mOverDrawTexture.get());
    Graphics::draw_mesh(SquareMesh(), engine::Matrix4x4(1), mBlitScreenMat.get(), 0);
    mBlitScreenMat->set_main_texture(nullptr);
}

void OverDraw::draw_overlay() {
    if (!mEnableCalcOverDraw || !mShowGUI || !(mOverDrawRatio > 0)) return;
    engine::Overlay::label({0, 0, 400, 200}, str_info, {.size = 30});
}

void OverDraw::disable() { mOverDrawTexture.give_back(); }

void OverDraw::end() {
    engine::destroy_now(mBlitScreenMat.get());
    if (counter_) engine::destroy(&counter_->object());
}

engine::Mesh* OverDraw::SquareMesh() { return ImageEffectManager::SquareMesh(); }

engine::Mesh* OverDraw::CreateMesh(int width, int height) {
    return ImageEffectManager::CreateMesh(width, height);
}

void OverDraw::describe(engine::Describe<OverDraw>& c) {
    c.base<engine::Component>()
        .stored<&OverDraw::mEnableCalcOverDraw>("mEnableCalcOverDraw")
        .stored<&OverDraw::mShowGUI>("mShowGUI")
        .stored<&OverDraw::mOverDrawRatio>("mOverDrawRatio")
        .stored<&OverDraw::str_info>("str_info")
        .handler<&OverDraw::SetEnableOverDraw>("SetEnableOverDraw");
}

}  // namespace client
