/*
 * With the UI camera's debug mode on, the picture changes with what lies under the pointer, as two
 * kept pictures show; switched off, it must equal the one captured before.
 */
#include "diag/stats/stat_helper.h"
#include "engine/graphics/graphics.h"
#include "tests/support/player.h"
#include "ui/toolkit/sprites/ui_texture.h"

namespace client {
namespace {

TEST_F(PlayerTest, TestersSeeWhatLiesUnderThePointer) {
    install_sample();
    draw(320, 180);
    StatHelper::Instance();
    auto* const window = add<UIPanel>();
    window->set_name("A window with a long name");
    auto* const button = add_target<UITexture>({60, 20}, window);
    button->set_name("Button");
    button->SetDimensions(80, 40);
    button->set_mainTexture(WDGTTools::SpriteTexture());
    WDGTTools::UpdateWidgetCollider(&button->object());
    // The button reaches from 20 to 100 across and from 0 to 40 up, so this point hits it and (50,
    // -80) does not.
    point({50, 10});
    const auto before = engine::Graphics::capture();
    lua("Util.SetUICameraDebug(true)");
    frame();
    EXPECT_TRUE(shows("pointer", "diag_stats/pictures"));
    point({50, -80});
    EXPECT_TRUE(shows("pointer_below", "diag_stats/pictures"));
    lua("Util.SetUICameraDebug(false)");
    point({50, 10});
    EXPECT_EQ(engine::Graphics::capture(), before);
}

}  // namespace
}  // namespace client
