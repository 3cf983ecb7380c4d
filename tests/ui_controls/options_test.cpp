#include "engine/application/preferences.h"
#include "tests/ui_controls/controls_fixture.h"
#include "ui/toolkit/controls/bars/ui_slider.h"
#include "ui/toolkit/controls/selection/ui_popup_list.h"
#include "ui/toolkit/controls/selection/ui_toggle.h"
#include "ui/toolkit/sprites/ui_sprite.h"

namespace client {
namespace {

using Options = ControlsTest;

TEST_F(Options, AreThereAgainInTheNextWindow) {
    const char* const json = R"({"children": [
        {"name": "music", "components": [{"class": "UISavedOption"}, {"class": "UIToggle"}]},
        {"name": "gamma", "components": [{"class": "UISlider"}, {"class": "UISavedOption", "keyName": "g"}]},
        {"name": "size", "components": [{"class": "UIPopupList", "items": ["S", "L"]}, {"class": "UISavedOption"}]},
        {"name": "tabs", "components": [{"class": "UISavedOption"}], "children": [
            {"name": "one", "components": [{"class": "UIToggle", "group": 1, "startsActive": true}]},
            {"name": "two", "components": [{"class": "UIToggle", "group": 1}]}]}]})";
    SceneObject* window = layout(json);
    frame();
    child(window, "music").component<UIToggle>()->set_value(true);
    child(window, "gamma").component<UISlider>()->set_value(0.25f);
    child(window, "size").component<UIPopupList>()->set_value("L");
    child(window, "tabs/two").component<UIToggle>()->set_value(true);
    EXPECT_EQ(engine::Preferences::text("WDGT State: tabs"), "two") << "the game may end now";
    engine::destroy_now(window);
    EXPECT_EQ(engine::Preferences::number("WDGT State: music"), 1);
    EXPECT_EQ(engine::Preferences::number("g"), 0.25);

    window = layout(json);
    frame();
    EXPECT_TRUE(child(window, "music").component<UIToggle>()->value());
    EXPECT_EQ(child(window, "gamma").component<UISlider>()->value(), 0.25f);
    EXPECT_EQ(child(window, "size").component<UIPopupList>()->value(), "L");
    EXPECT_EQ(UIToggle::GetActiveToggle(1)->name(), "two");
}

TEST_F(Options, AVolumeSliderStartsAtTheVolumeAndColoursItself) {
    WDGTTools::set_soundVolume(0.25f);
    SceneObject* const bar = layout(R"({"id": "bar", "components": [{"class": "UISprite"},
        {"class": "UISlider"}, {"class": "UISoundVolume"},
        {"class": "UISliderColors", "sprite": {"object": "bar"}}]})");
    frame();
    EXPECT_EQ(bar->component<UISprite>()->color(), (Color{1, 0.5f, 0, 1}));
    bar->component<UISlider>()->set_value(1), frame();
    EXPECT_EQ(WDGTTools::soundVolume(), 1);
    EXPECT_EQ(bar->component<UISprite>()->color(), (Color{0, 1, 0, 1}));
}

}  // namespace
}  // namespace client
