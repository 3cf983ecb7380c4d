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
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

// ---- The loading screen ----

constexpr Vector2 kYes{150, -92}, kNo{-150, -92};

// The language is stored before the view opens, so that the screen comes up in it.
UILoadPanel& open_loading_screen(std::string_view language) {
    ZDevice::Instance().saveLanguage(language);
    UILoadPanel::Instance()->OpenView();
    return *UILoadPanel::Instance();
}

// As a player first sees it: with no shader, font or class but those that it gets itself.
using FirstScreen = ClientTest;
// Built on ClientTest and not on Screens, so no game is running yet and the test sets up the
// sample and the drawing itself. It also checks the errors by hand, as the destructor of Screens
// isn't there to do it.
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
        // One label gets all the texts of a language at once, so a single character that the font
        // lacks is enough to fail the check.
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
    // This tap falls where the button was. Three taps thus give two answers, the no of the first
    // question and the yes of the second.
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
        // The bool counts as a number here: after a no, an optional update leaves 0 such texts and
        // a forced one still has its 1.
        EXPECT_EQ(std::ranges::count(texts(), "Update"), forced);
    }
}

TEST_F(Screens, TheLoadingScreensTestGoesThroughAllOfIt) {
    lua("require('ui/hud').object:SetActive(false)");  // its hints change with time
    const Lines before = texts();
    lua("UpdateRes.TestLoadingPanel()");
    // After 12.5 seconds the notice that the update begins is up, and a yes is answered by the
    // text that it was clicked. Some 29 seconds later the screen says that the configuration can't
    // be fetched. The waits follow the pace of the script's own test and have to change with it.
    frames(100, 0.125);
    EXPECT_THAT(texts(), Contains("开始更新提示"));
    tap(kYes);
    EXPECT_THAT(texts(), Contains("确定被点击"));
    frames(235, 0.125);
    EXPECT_THAT(texts(), Contains(HasSubstr("请求配置文件失败，请检查网络")));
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
    // SetColor takes no alpha and makes the plate opaque, so the 0.5 set before it has become 1.
    // The border's z is the third of the four numbers. Several values come back from lua joined by
    // a comma and a space.
    EXPECT_EQ(lua("plate.color.g, plate.alpha, plate.border.z"), "0.5, 1, 3");
    EXPECT_EQ(lua("plate.object:GetComponent(Engine.BoxCollider).size.x == plate.width"), "true");
}

TEST_F(Screens, AMapThatCantLoadLeavesAChoice) {
    const std::string said = "This place can't be loaded.";
    lua("maps = require 'game/maps' maps.go('nowhere', Vector3.zero)");
    frames(20, 0.125);
    EXPECT_THAT(texts(), Not(Contains(said))) << "the player stays on the island";

    UILoadPanel::Instance()->OpenView();
    // With no current map there is nowhere to stay, unlike in the first try, so this time the
    // loading screen has to offer a choice.
    lua("maps.current = nil maps.go('nowhere', Vector3.zero)");
    frames_until([&] { return std::ranges::count(texts(), said) > 0; });
    frames(10, 0.125);
    for (int error = 0; error < 2; ++error) tap("OK");  // their window covers the choice
    // Stands in for the real journey, so that trying again just notes the name it was given and
    // loads nothing.
    lua("function maps.go(name) again = name end");
    tap("Try again");
    EXPECT_EQ(lua("again"), "nowhere");
    EXPECT_THAT(texts(), Not(Contains(said)));
    // The failed journeys have logged errors, which the destructor of Screens would otherwise
    // count against this test.
    forget_log();
}

// ---- The login and the settings ----

TEST_F(Screens, TheLoginTakesTheNameAndRemembersIt) {
    // Uses show_login, the game's own login that Screens has kept, because login.enter now joins
    // as Noor without asking.
    const auto log_in = [this] {
        lua("displayed = nil show_login()");
        wait_until("displayed ~= nil");
        frames(2);
    };
    log_in();
    EXPECT_THAT(texts(), Not(Contains("Book")));
    tap("Enter");  // with no name, that only asks for one
    type("  Ada ");
    strike(Key::kReturn);
    EXPECT_EQ(lua("studio.player"), "Ada");
    EXPECT_THAT(texts(), Contains("Book"));
    frames(24, 0.25);  // the opening
    log_in();
    EXPECT_TRUE(shows("login"));
    // Cleared so that the name can't be left over from the first login: with nothing typed, Return
    // must bring it back from what was remembered.
    lua("studio.player = nil");
    strike(Key::kReturn);
    EXPECT_EQ(lua("studio.player"), "Ada");
}

TEST_F(Screens, ASettingHoldsAtOnceAndAtTheNextStart) {
    open("Settings");
    tap("Low");
    EXPECT_EQ(lua("HardWareQuality.GetPlayerQualityLevel()"), "0");
    // Worked out while the label still reads "Music", since the tap on "Deutsch" changes the texts
    // that place_of searches for.
    const Vector2 music = place_of("Music") + Vector2(388, 0);  // the knob
    drag(music, music - Vector2(122, 0));
    tap("Deutsch");
    frames(8, 0.125);
    EXPECT_TRUE(shows("settings"));
    EXPECT_EQ(ZDevice::Instance().getLocalLanguage(), "de");
    tap("Regen");
    tap("Close");
    EXPECT_THAT(texts(), Contains("Optionen"));
    lua("memory = require 'game/memory'");
    EXPECT_EQ(lua("memory.open('settings').quality"), "1");
    EXPECT_EQ(lua("string.format('%.1f', memory.open('volumes').music)"), "0.5");
    // Plays the next start. The old hour is kept in a global, then hour and weather get other
    // values. Dropping the module from package.loaded makes require run its file again, so
    // whatever start() puts back comes from the memory and not from variables of the old module.
    lua(R"(day, weather = require 'game/day', require 'game/weather'
           hour, day.hour, weather.chosen = day.hour, 3, 'Clear'
           package.loaded['game/settings'] = nil
           require('game/settings').start())");
    EXPECT_EQ(lua("day.hour == hour, weather.chosen"), "true, Rain");
}

// Each text of the windows and hints has a translation, and all its characters distance fields.
TEST_F(Screens, AllIsSaidInEachLanguage) {
    // Lua calls __index just for keys that a table lacks, so each text without a translation is
    // noted when it is asked for, and the asker still gets nil. Two small letters in a row are
    // needed to count, which passes over "OK" and bare numbers; the languages' own names are left
    // out too.
    lua(R"(language, unknown = require 'ui/language', {}
           for _, code in ipairs { 'de', 'zh' } do
               setmetatable(require('texts/' .. code), { __index = function(_, english)
                   local is_name = english == 'English' or english == 'Deutsch'
                   if english:match('%l%l') and not is_name then unknown[code .. ': ' .. english] = true end
               end })
           end)");
    for (const std::string code : {"de", "zh"}) {
        lua("language.choose('" + code + "')");
        frames(40, 7);  // all the hints
        for (const std::string window :
             {"Journal", "Wardrobe", "Postcard", "Settings", "Lenses", "Settings", "Workshop"}) {
            // The bar is in the chosen language by now, so the button is found by its translated
            // caption.
            open(lua("language.say('" + window + "')").c_str());
        }
        UILabel* const label = UILabel::Create(UpdateRes::root());
        label->set_text(lua("local all = '' for _, text in pairs(require('texts/" + code +
                            "')) do all = all .. text end return all"));
        EXPECT_TRUE(label->bitmapFont()) << code;
    }
    // Joins all that was noted into one string, so a failure names every text that lacks a
    // translation.
    EXPECT_EQ(lua("local all = '' for text in pairs(unknown) do all = all .. text .. '; ' end "
                  "return all"),
              "");
}

// ---- The visitor's book ----

constexpr Vector2 kField{400, 232}, kSign{656, 230};

TEST_F(Screens, TheBookIsSignedAndRead) {
    open("Book");
    tap(kField);
    type("😀[b]Hello 李👍🏽");  // no font can show those
    strike(Key::kReturn);
    tap(kField);
    type("  Still here ");
    tap(kSign);
    tap(kSign);  // with no words, that only asks for some
    type("Bye");
    // Two signatures, although the book was signed three times: the empty one doesn't count, and
    // "Bye" is typed but not yet signed. The emoji are dropped, the spaces at the ends are cut,
    // and "[b]" stays as plain characters.
    EXPECT_EQ(lua("local all = Cookies.visits.signatures return #all, all[1].words, all[2].words"),
              "2, [b]Hello 李, Still here");
    EXPECT_TRUE(shows("book"));

    drag({480, -150}, {480, 150});
    drag({480, -150}, {480, 150});
    tap("Crystals turn");
    drag(place_of("knob"), place_of("knob") + Vector2(122, 0));
    EXPECT_EQ(lua("world.turning, math.floor(world.speed + 0.5)"), "false, 3");
    EXPECT_TRUE(shows("book_at_its_end"));

    tap("Close");
    EXPECT_THAT(texts(), Not(Contains("Still here")));
}

TEST_F(Screens, TheBookKeepsToTheEdgeOfAWiderScreen) {
    // At 1920 x 540 a unit is still 0.6 pixels, so the screen is 3200 units wide and its edge lies
    // at 1600 instead of 800. The field should have moved by the same 800.
    engine::Screen::set_size(2 * kWidth, kHeight);
    frames(2);
    open("Book");
    tap(kField + Vector2(800, 0));
    EXPECT_NE(lua("UIInput.selection"), "nil");
}

TEST_F(Screens, EscapeClosesTheWindowAndThenAsksBeforeItQuits) {
    struct Player final : Seat {
        bool focused() const override { return true; }
        bool agrees(const Question& question) override {
            text = question.text;
            // Says no to the first question and yes to the second, so the game has to survive one
            // Escape and end at the next.
            return ++asked > 1;
        }
        void set_light(float) override {}
        int asked = 0;
        std::string text;
    } player;
    Seat::current = &player;
    ZDevice::Instance().saveLanguage("de");
    open("Book");
    strike(Key::kEscape);
    EXPECT_THAT(texts(), Not(Contains("Mira")));
    EXPECT_EQ(player.asked, 0);
    strike(Key::kEscape);
    EXPECT_EQ(player.asked, 1);
    EXPECT_EQ(player.text, "Die Insel verlassen?");
    EXPECT_FALSE(engine::Application::ending());
    strike(Key::kEscape);
    EXPECT_TRUE(engine::Application::ending());
    // The player lives on this function's stack, so the pointer to it mustn't outlast the test.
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
    // The two entries ran separately, one by Return and one by the button, so this also shows that
    // a global lasts from one run to the next.
    EXPECT_EQ(lua("list[10]"), "42");
    EXPECT_TRUE(shows("console"));

    tap({-440, 172});                      // on the text itself
    type("UIHelper.ShowLuaTestWindow()");  // in place of what was there
    tap(kRun);
    // The same call that opened the window closes it when it is already there.
    EXPECT_EQ(lua("Engine.SceneObject.Find('LuaTestPanel')"), "nil");
}

}  // namespace
}  // namespace client
