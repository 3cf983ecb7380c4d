// The sample's screens in the whole client, worked with fingers and keys.

#include "tests/sample_screens/screens.h"

#include "app/desktop/seat.h"
#include "app/launch.h"
#include "app/whole_client.h"
#include "engine/application/application.h"
#include "engine/application/device.h"
#include "platform/zdevice.h"
#include "resources/update/ui_load_panel.h"
#include "resources/update/update_res.h"
#include "tests/support/picture.h"
#include "ui/toolkit/text/ui_label.h"

namespace client {
namespace {

using engine::Key;
using testing::Contains;
using testing::IsEmpty;
using testing::Not;

// ---- The loading screen ----

constexpr Vector2 kYes{150, -92}, kNo{-150, -92};

UILoadPanel& open_loading_screen(std::string_view language) {
    ZDevice::Instance().saveLanguage(language);
    UILoadPanel::Instance()->OpenView();
    return *UILoadPanel::Instance();
}

// As a player first sees it: with no shader, font or class but those that it gets itself.
using FirstScreen = ClientTest;
TEST_F(FirstScreen, ShowsTheProgress) {
    install_sample();
    Launch::without_update = true;
    draw_off_screen(Screens::kWidth, Screens::kHeight);
    ASSERT_TRUE(open_first_scene());
    frames(14);
    UILoadPanel::Instance()->ShowUpdateTips("12.40 of 20.00 MB, 850.00 KB/s");
    frame();
    EXPECT_TRUE(engine::looks_like(engine::Graphics::capture(), "loading", Screens::kPictures));
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Screens, LoadingShowsAnErrorInChinese) {
    open_loading_screen("zh").ShowErrTips(UILoadPanel::text("request_config_error", ""));
    EXPECT_TRUE(shows("loading_error"));
    // Every text has its characters in the distance-field font.
    for (const std::string text : {"zh", "de"}) {
        UILabel* const label = UILabel::Create(UpdateRes::root());
        label->set_text(lua("local all = '' for _, text in pairs(LoadingModule." + text +
                            ") do all = all .. text end return all"));
        EXPECT_TRUE(label->bitmapFont()) << text;
    }
}

TEST_F(Screens, LoadingAsksAboutMobileData) {
    UILoadPanel& screen = open_loading_screen("de");
    std::vector<bool> answers;
    const auto ask = [&] {
        screen.ShowConfirmUpdateButton(true, 103707648, [&](bool yes) { answers.push_back(yes); });
        frames(2);
    };
    ask();
    EXPECT_TRUE(shows("loading_question"));
    tap(kNo);
    tap(kYes);  // it has gone
    ask();
    tap(kYes);
    EXPECT_THAT(answers, testing::ElementsAre(false, true));
}

TEST_F(Screens, OnlyAnOptionalUpdateCanBePutOff) {
    UILoadPanel& screen = open_loading_screen("en");
    for (const bool forced : {false, true}) {
        screen.popUpdateAlertView(forced);
        frames(2);
        EXPECT_THAT(texts(), Contains("Update"));
        tap(kNo);
        EXPECT_EQ(std::ranges::count(texts(), "Update"), forced);
    }
}

TEST_F(Screens, TheLoadingScreensTestGoesThroughAllOfIt) {
    lua("require('ui/hud').object:SetActive(false)");  // its hints change with time
    const Lines before = texts();
    lua("UpdateRes.TestLoadingPanel()");
    frames(100, 0.125);
    EXPECT_THAT(texts(), Contains("开始更新提示"));
    tap(kYes);
    EXPECT_THAT(texts(), Contains("确定被点击"));
    frames(235, 0.125);
    EXPECT_THAT(texts(), Contains("[FF9C8A]请求配置文件失败，请检查网络"));
    frames(40, 0.125);
    EXPECT_FALSE(UILoadPanel::is_open());
    EXPECT_EQ(texts(), before);
}

TEST_F(Screens, LoadingScriptsSetWidgetsWithoutVectors) {
    lua(R"(plate = UITexture.Create(UpdateRes.root)
           plate.alpha = 0.5
           UpdateRes.SetColor(plate, 1, 0.5, 0)
           UpdateRes.SetTextureBorder(plate, 1, 2, 3, 4)
           UpdateRes.AddWidgetCollider(plate.object))");
    EXPECT_EQ(lua("plate.color.g, plate.alpha, plate.border.z"), "0.5, 1, 3");
    EXPECT_EQ(lua("plate.object:GetComponent(Engine.BoxCollider).size.x == plate.width"), "true");
}

// ---- The visitor's book ----

constexpr Vector2 kField{400, 232}, kSign{656, 230};

TEST_F(Screens, TheBookIsSignedAndRead) {
    open("Book");
    tap(kField);
    type("[b]Ada 李");
    strike(Key::kReturn);
    tap(kField);
    type("  Grace ");
    tap(kSign);
    tap(kSign);  // with no name, that only asks for one
    type("Noor");
    EXPECT_EQ(lua("local all = Cookies.visits.signatures return #all, all[1].name, all[2].name"),
              "2, [b]Ada 李, Grace");
    EXPECT_TRUE(shows("book"));

    drag({480, -150}, {480, 150});
    drag({480, -150}, {480, 150});
    tap("Crystals turn 水晶旋转");
    drag(place_of("knob"), place_of("knob") + Vector2(122, 0));
    EXPECT_EQ(lua("world.turning, math.floor(world.speed + 0.5)"), "false, 3");
    EXPECT_TRUE(shows("book_at_its_end"));

    tap("Close");
    EXPECT_THAT(texts(), Not(Contains("Grace")));
}

TEST_F(Screens, TheBookKeepsToTheEdgeOfAWiderScreen) {
    engine::Screen::set_size(2 * kWidth, kHeight);
    frames(2);
    open("Book");
    tap(kField + Vector2(800, 0));
    EXPECT_NE(lua("UIInput.selection"), "nil");
}

TEST_F(Screens, EscapeAsksBeforeItQuits) {
    struct Player final : Seat {
        bool focused() const override { return true; }
        bool agrees(const char*) override { return ++asked > 1; }
        void set_light(float) override {}
        int asked = 0;
    } player;
    Seat::current = &player;
    strike(Key::kEscape);
    EXPECT_EQ(player.asked, 1);
    EXPECT_FALSE(engine::Application::ending());
    strike(Key::kEscape);
    EXPECT_TRUE(engine::Application::ending());
    Seat::current = nullptr;
}

// ---- The console ----

TEST_F(Screens, TheConsoleRunsWhatIsTyped) {
    constexpr Vector2 kRun{350, -320};
    lua("UIHelper.ShowLuaTestWindow()");
    frames(8, 0.125);
    tap({0, 0});
    type("list = {}");
    strike(Key::kReturn);
    type("list[10] = 6 * 7");
    tap(kRun);
    EXPECT_EQ(lua("list[10]"), "42");
    EXPECT_TRUE(shows("console"));

    tap({-440, 172});                      // on the text itself
    type("UIHelper.ShowLuaTestWindow()");  // in place of what was there
    tap(kRun);
    EXPECT_EQ(lua("Engine.SceneObject.Find('LuaTestPanel')"), "nil");
}

}  // namespace
}  // namespace client
