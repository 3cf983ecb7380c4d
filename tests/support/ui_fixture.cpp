/*
 * Builds a UI root with its camera and a component that drives tweens and panels from the frame
 * loop. Drawing is off until `draw` is called; after that, `shows` and `pixel` read what the last
 * frame left on the screen, so a frame has to run between a change and a look at it.
 */
#include "tests/support/ui_fixture.h"

#include "core/z_client_proxy.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/shading/material.h"
#include "engine/object/describe.h"
#include "script/lua_script_mgr.h"
#include "tests/support/picture.h"
#include "ui/toolkit/controls/tweens/ui_tweener.h"
#include "ui/toolkit/ui_root.h"

namespace client {
namespace {

// Tweens step in `update` and panels in `late_update`, so the panels' pass sees the tweened values
// of the same frame.
class UiDriver : public engine::Component {
public:
    void update() override { UITweener::UpdateTweener(); }
    void late_update() override { UIPanel::UpdatePanel(); }

    static void describe(engine::Describe<UiDriver>& c) { c.base<Component>(); }
};

}  // namespace

UiTest::UiTest() {
    sample_bundle("shader/shaderEX");
    zClientProxy::instance = SceneObject::create("UiDriver")->add_component<UiDriver>();
    root = WDGTTools::CreateUI(false);
    root->transform().set_local_position({-2000, -2000, 0});
    camera = root->root()->camera();
    UIHelper::uiCamera = camera;
}

Material* UiTest::new_material(Texture* texture) {
    auto* const material = engine::make<Material>(Shader::find("Unlit/Transparent Colored"));
    material->set_main_texture(texture);
    return material;
}

void UiTest::draw(int width, int height) {
    draw_off_screen(width, height);
    UIRoot* const top = root->root();
    // The minimum height is only ever lowered: after 240, a call with 241 leaves it at 240.
    // `UpdateScale` has to follow, to take the new value in.
    top->minimumHeight = std::min(top->minimumHeight, height);
    top->UpdateScale();
    camera->set_clear_mode(engine::ClearMode::kColor);
    // Red 0.08 comes out as about 20 of 255, so a test can tell bare background by a red below 30.
    camera->set_background({0.08f, 0.1f, 0.2f, 1});
}

testing::AssertionResult UiTest::shows(const std::string& name, const char* folder) {
    return engine::looks_like(engine::Graphics::capture(), name, folder);
}

Color32 UiTest::pixel(int x, int y) {
    const engine::Image image = engine::Graphics::screen_image().value();
    // Counts from the middle: at 400 x 240, (-180, 0) is 120 * 400 + 200 - 180 = 48020. An x
    // beyond half the width would land in a neighbouring row, and `at` throws only past the whole
    // picture.
    return image.pixels.at(std::size_t((image.height / 2 + y) * image.width + image.width / 2 + x));
}

}  // namespace client
