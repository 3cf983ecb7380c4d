// The stack in the sample game, with the real driver, shaders, colour table and UI.

#include "core/main_camera.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/graphics.h"
#include "engine/scene/scene_object.h"
#include "resources/update/ui_load_panel.h"
#include "script/lua_script_mgr.h"
#include "tests/support/client_fixture.h"
#include "ui/framework/windows/game_ui_manager.h"
#include "ui/toolkit/sprites/ui_texture.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"

namespace client {
namespace {

using InTheGame = ClientTest;

// Covers the middle of the screen with a green sign and fades the picture completely, so green
// shows there just when the sign is drawn after the effects, or without them.
TEST_F(InTheGame, AHudIsDrawnOverTheEffectsOrElseByItself) {
    start_game();
    frames_until([] { return !UILoadPanel::is_open(); });
    forget_log();
    draw_off_screen(160, 90);
    Camera* const eye = MainCamera::GetMainCamera();
    // The loop runs over a copy, so it doesn't depend on what Camera::all() does while cameras are
    // switched.
    for (Camera* other : std::vector(Camera::all())) other->set_enabled(other == eye);

    Transform& ahead = SceneObject::create("ahead")->transform();
    ahead.set_parent(&eye->transform(), false);
    ahead.set_local_position({0, 0, 1});
    auto* const panel = WDGTTools::AddChild<UIPanel>(GameUIManager::instance->uiRoot.get());
    auto* const sign = WDGTTools::AddChild<UITexture>(&panel->object());
    sign->SetDimensions(800, 800);
    sign->SetFollowTarget(&ahead, true);
    sign->set_mainTexture(engine::make<engine::Texture2D>(
        engine::Image{2, 2, std::vector(4, Color32{255, 255, 255, 255})}));
    sign->set_color({0, 1, 0, 1});
    // The other cameras are off, so this one has to take over their layers for the sign to be in
    // the picture.
    eye->set_layers(~0u);

    const auto is_green = [] {
        // 45 * 160 + 80 is the pixel at (80, 45), the middle of the 160 by 90 picture.
        const Color32 pixel = engine::Graphics::screen_image().value().pixels.at(45 * 160 + 80);
        return pixel.r == 0 && pixel.g == 255;
    };
    lua(R"(
        local eye = ImageEffectManager.GetMainCameraSceneObject()
        stack = eye:GetComponent(HDRHelper) or eye:AddComponent(HDRHelper)
        assert(stack.lutTexture.width == 1024)
        stack.OpenColorFading = true
        stack.cf_fadingprogress = 1)");
    frames(3);
    EXPECT_FALSE(is_green());
    lua("stack.OpenRenderHud = true");
    frames_until(is_green);
    // Turns the HUD off and on again while the stack is disabled. The three frames keep a green
    // picture from before the switch from being taken for a new one.
    lua("stack.enabled = false stack.OpenRenderHud = false stack.OpenRenderHud = true");
    frames(3);
    frames_until(is_green);
    lua("stack.enabled = true stack.OpenRenderHud = false");
    frames(3);
    EXPECT_FALSE(is_green());
    EXPECT_THAT(errors(), testing::IsEmpty());
}

}  // namespace
}  // namespace client
