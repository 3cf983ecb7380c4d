/*
 * Plays windows through the running game and checks what scripts, players and the resource records
 * see of them. A test installs its bundles, opens windows from a script, runs frames or waits for
 * an event, and then compares events, log, holders or pixels with what it expects. The switches of
 * UIHelper and CommonConst are global, and some tests flip them in the midst of play. The last
 * tests use a plainer fixture and create the window manager themselves, to see how it sizes its
 * root.
 */
#include "core/host.h"
#include "core/settings/client_info.h"
#include "core/z_client_proxy.h"
#include "engine/application/application.h"
#include "engine/application/device.h"
#include "engine/application/input.h"
#include "engine/scene/scene.h"
#include "resources/update/update_controller_ex.h"
#include "tests/support/allocations.h"
#include "tests/support/picture.h"
#include "tests/ui_windows/windows_fixture.h"
#include "ui/toolkit/ui_root.h"

namespace client {
namespace {

using testing::Contains, testing::HasSubstr, testing::IsEmpty, testing::Not;
using Windows = WindowsTest;

// Passes true so that there is a picture to read back.
struct DrawnWindows : WindowsTest {
    DrawnWindows() : WindowsTest(true) {}
    static std::vector<Color32> pixels() { return engine::Graphics::screen_image().value().pixels; }
    // Blank means that every pixel equals the first, whatever the background color is.
    static bool is_blank() {
        const auto shown = pixels();
        return std::ranges::count(shown, shown.front()) == std::ssize(shown);
    }
};

// The capture is taken in the first frame that is not blank. A window or picture that came even
// one frame after the others would be absent from it, and the comparison would fail.
TEST_F(DrawnWindows, AGroupShowsInOneFrameWithAllItsPictures) {
    atlas("plain", R"({"beWithPng": true})");
    layout("top", {sprite("common", "left"), icon("items", "red"), label("Top")}, 200);
    layout("bottom", {sprite("plain", "right"), icon("items", "blue"), label("Low")}, -200);
    frames(2);
    // Only the first opening names what it needs; the second joins its group and still has to
    // bring its own pictures along.
    lua("open('top', 1, {'common'}, {'items'}) open('bottom', 2)");
    wait([] { return !is_blank(); });
    EXPECT_TRUE(engine::looks_like(engine::Graphics::capture(), "group", "ui_windows/pictures"));
    frame();
    EXPECT_EQ(events(), "load 1, load 2, display 1, display 2");
    EXPECT_THAT(errors(), IsEmpty());
}

// As after an update of the running game.
TEST_F(DrawnWindows, GetTheirPicturesAgainAfterAReload) {
    atlas("plain", R"({"beWithPng": true})");
    install(ui_bundle::dynamic("faces"), icon_bundle(tools::kDynamicRecipe));
    layout("top", {sprite("common", "left"), icon("items", "red"), icon("items", "red")}, 200);
    layout("low",
           {sprite("plain", "right"), icon("Dynamic/faces", "blue"),
            R"("class": "UIPolygon2", "mAtlasName": "common", "spriteName": "left", )"
            R"("vertex": [[-99, -99, 0], [-99, 99, 0], [99, 99, 0], [99, -99, 0]])"},
           -200);
    lua("open('top', 1) open('low', 2)");
    // The reference picture must be complete, so this waits for five resource records as well as
    // for the display.
    wait([&] { return has_heard("display 2") && kept().size() == 5; });
    frames(2);
    const auto shown = pixels();
    EXPECT_FALSE(is_blank());

    // The next frame must already differ from the reference, and later frames must come back to it
    // pixel for pixel.
    UIResourceManager::instance()->Reload();
    frame();
    EXPECT_FALSE(pixels() == shown) << "what is released is drawn no more";
    wait([&] { return pixels() == shown; });
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(DrawnWindows, ShowThePicturesThatAnUpdateHasBrought) {
    // Writes to the same two paths each time, so a second call replaces the bundles that the open
    // window was drawn from.
    const auto release = [this](Color color) {
        const tools::FolderFiles files{{"it.png", picture(color)}};
        install(ui_bundle::icons("new"),
                follow_recipe(tools::kIconsRecipe, "any", files).begin()->second);
        install(ui_bundle::dynamic("new"),
                follow_recipe(tools::kDynamicRecipe, "any", files).begin()->second);
    };
    const auto show = [](Color color) {
        const Color32 wanted = engine::to_color32(color);
        const auto shown = pixels();
        // Row 90 is the middle of the 180, and columns 80 and 160 are the middles of the first two
        // widgets. For the first that is index 90 * 320 + 80 = 28880. Both must match, since one
        // comes from the icons and the other from the dynamic bundle.
        return engine::difference(shown[90 * 320 + 80], wanted) < 30 &&
               engine::difference(shown[90 * 320 + 160], wanted) < 30;
    };
    release({1, 0, 0, 1});
    layout("two", {icon("new", "it"), icon("Dynamic/new", "it")});
    lua("open('two', 1)");
    wait([&] { return show({1, 0, 0, 1}); });

    release({0, 1, 0, 1});
    // The window stays open throughout. Green can appear only if the reload drops the red pictures
    // and reads both bundles again.
    UpdateControllerEx::Instance().bHasUpdate = true;
    zClientProxy::StartRoutineFunc(zClientProxy::Reload());
    wait([&] { return show({0, 1, 0, 1}); });
}

TEST_F(DrawnWindows, AClosedOneIsNoLongerDrawnBelowTheNext) {
    frames(2);
    lua("open('bag', 1)");
    wait([] { return !is_blank(); });
    // One frame is all that the window gets to vanish from the picture.
    lua("close(1)");
    frame();
    EXPECT_TRUE(is_blank());
}

TEST_F(Windows, AreClosedByAClickThatAllHear) {
    lua("open('bag', 1)");
    wait_for("display 1");
    // The button covers the middle of the screen and is a child of window 1, so its own handler
    // closes the window it belongs to. The listener must still hear the click after that. A fresh
    // heard table drops the events of the opening.
    lua(R"(
        local x = UIButton.Create("x", windows[1], "", "", "X", 900, 900, false)
        x:BindClickEvent(function()
            close(1) open("bag", 2)
            if Engine.SceneObject.Find "bag" == windows[2] then hear "only the new one is there" end
        end)
        UIEventListener.Get(x.object).on_click = tell "click"
        news = heard heard = {})");
    frames(2);
    // A touch that begins and ends at the same point in two successive frames makes the click.
    for (const auto phase : {engine::TouchPhase::kBegan, engine::TouchPhase::kEnded}) {
        engine::Input::touch(
            0, phase, Vector2(engine::Screen::width(), engine::Screen::height()) / 2.0f, 1, 1);
        frame();
    }
    // Window 2 is loaded inside the handler, yet its event comes after "click": what the button's
    // handler does takes effect only once the listener has heard too. Only the beginning is
    // compared, since a display may follow.
    EXPECT_THAT(events(), testing::StartsWith("close 1, click, load 2, only the new one is there"));
}

// The atlas "common" is decoded for the first window, and the scale is halved before the other two
// are needed. If a sprite's rectangle were reckoned with the wrong scale, it would show another
// part of the atlas, and so another color.
TEST_F(DrawnWindows, ShowTheRightPartsOfAtlasesAtEveryScaleThatThoseWereDecodedAt) {
    atlas("plain", R"({"beWithPng": true})");
    atlas("late");
    layout("early", {sprite("common", "right")});
    layout("three", {sprite("plain", "right"), sprite("late", "right"), sprite("common", "right")});
    const auto middle_of = [this](int place) {
        frames(2);
        // Place 2, for example, is column 80 + 160 = 240, the middle of the third widget.
        return pixels()[std::size_t(90 * 320 + 80 + 80 * place)];
    };
    lua("open('early', 1)");
    wait_for("display 1");
    const Color32 color = middle_of(0);
    // Closing and opening in one script leaves no frame between them in which "common" could be
    // released and decoded anew.
    lua("CommonConst.LuaUIWebpScale = 0.5 close(1) open('three', 2)");
    wait_for("display 2");
    for (int i = 0; i < 3; ++i) EXPECT_LE(engine::difference(middle_of(i), color), 8) << i;
}

TEST_F(DrawnWindows, ShowAnAtlasOfTheirLayoutsOwn) {
    // Everything is found by asset name within one bundle: the sprite names the atlas "boxes",
    // that names the material "paint", and that names the texture "red". The sprite "box" covers
    // the whole 16 by 16 picture.
    install(ui_bundle::layout("own"),
            packed({{"own.object.json", R"({"components": [{"class": "UIPanel"}], "children": [
                        {"components": [{"class": "UISprite", "mAtlas": {"asset": "boxes"},
                                         "mSpriteName": "box", "mWidth": 300, "mHeight": 300}]}]})"},
                    {"boxes.object.json", R"({"components": [{"class": "UIAtlas",
                        "material": {"asset": "paint"}, "mSprites": [
                            {"name": "box", "width": 16, "height": 16}]}]})"},
                    {"paint.material.json", R"({"textures": {"_MainTex": {"asset": "red"}}})"},
                    {"red.png", picture({1, 0, 0, 1})}}));
    lua("open('own', 1)");
    wait_for("display 1");
    frame();
    EXPECT_FALSE(is_blank());
}

TEST_F(Windows, OpeningsFormAGroupOnlyWhileTheyFollowClosely) {
    layout("note", {label("Note")});
    frames(3);
    lua("open('bag', 1, {'common'})");
    // With the limit at zero the second opening cannot join the first. It shows within the call,
    // at alpha 1, while window 1 is loaded but still hidden at alpha 0, waiting for its pictures.
    // Hence display 2 comes before display 1.
    lua("GameUIManager.ShowWindowSameTimeLimit = 0 open('note', 2)");
    EXPECT_EQ(lua("windows[1]:GetComponent(UIPanel).panelAlpha, "
                  "windows[2]:GetComponent(UIPanel).panelAlpha"),
              "0, 1");
    wait_for("display 1");
    EXPECT_EQ(events(), "load 1, load 2, display 2, display 1");
}

TEST_F(Windows, AKeptLayoutOpensWithinTheCallAndIsDisplayedOnce) {
    lua("open('bag', 1)");
    wait_for("display 1");
    // The script uses windows[2] right after open(), which works only because the layout is kept
    // and the window is loaded within the call.
    lua("heard = {} open('bag', 2) calls = 0 "
        "windows[2]:GetComponent(GameUIPanelBase).updateCall = function() calls = calls + 1 end");
    EXPECT_EQ(lua("windows[2].name, windows[2]:GetComponent(UIPanel).panelAlpha"), "bag, 1");
    frames(4);
    EXPECT_EQ(events(), "load 2, display 2");
    EXPECT_EQ(lua("calls"), "3");
    // Both windows were made from the same single template.
    EXPECT_EQ(templates(), 1u);

    // The script callback goes first, so that its calls do not count as allocations of the idle
    // window.
    lua("windows[2]:GetComponent(GameUIPanelBase).updateCall = nil");
    if (!allocations_are_counted()) return;
    // With release passes. Other threads count too, and fall silent in the end.
    bool quiet = false;
    // Passes once some run of five frames, 2.5 seconds of game time, allocates nothing. After that
    // quiet stays true and nothing is measured again.
    wait([&] { return quiet = quiet || allocations_of([&] { frames(5, 0.5); }) == 0; });
}

// Each is a picture that will never come: its window shows all the same.
TEST_F(Windows, MissingAndDamagedPicturesHoldNoWindowBack) {
    const std::string atlas_object =
        R"({"components": [{"class": "UIAtlas", "material": {"asset": "m"}}]})";
    // Four ways for an atlas to fail, each a step later: bytes that are no bundle, a bundle
    // without the atlas object, a material without a texture, and a picture that breaks off after
    // its first bytes.
    install(ui_bundle::atlas("damaged"), "no bundle");
    install(ui_bundle::atlas("hollow"), packed({{"other.txt", ""}}));
    install(ui_bundle::atlas("bare"),
            packed({{"bare.object.json", atlas_object}, {"m.material.json", "{}"}}));
    install(ui_bundle::atlas("noise"), packed({{"noise.object.json", atlas_object},
                                               {"m.material.json", "{}"},
                                               {"noise.webp", "RIFF but no more"}}));
    install(ui_bundle::icons("damaged"), "no bundle");
    install(ui_bundle::icons("noise"), packed({{"red.webp", "RIFF but no more"}}));
    install(ui_bundle::dynamic("noise"), packed({{"red.webp", "RIFF but no more"}}));
    // The bundles called "missing" are not installed, while "green" is absent from bundles that
    // are.
    const Parts parts{sprite("missing", "left"),    sprite("damaged", "left"),
                      sprite("hollow", "left"),     sprite("bare", "left"),
                      sprite("noise", "left"),      icon("missing", "red"),
                      icon("damaged", "red"),       icon("noise", "red"),
                      icon("items", "green"),       icon("Dynamic/missing", "red"),
                      icon("Dynamic/noise", "red"), icon("Dynamic/noise", "green")};
    // Raised before use, so the names run from "11" to "34": twelve parts, once with each way of
    // decoding. A layout's name is also its window's index.
    int index = 10;
    for (const bool threads : {true, false}) {
        UIHelper::UIUseAsynDecode = threads;
        for (const std::string& part : parts) {
            SCOPED_TRACE(part);
            const std::string name = std::to_string(++index);
            // The good sprite beside the bad part shows that one failure does not spoil its
            // neighbor.
            layout(name, {part, sprite("common", "left")});
            forget_log();
            lua("open('" + name + "', " + name + ")");
            wait_for("display " + name);
            EXPECT_EQ(lua("part(" + name + ", 0, UIWidget).mainTexture"), "nil");
            EXPECT_EQ(lua("part(" + name + ", 1, UISprite).isValid"), "true");
            EXPECT_THAT(log(), Not(IsEmpty()));
        }
    }

    // A failure does not last. Once the unload delay is over, with 20 frames to spare, the atlas
    // is installed, and layout "11", whose first sprite names it, must get its picture.
    frames(CommonConst::BundleDelayUnLoadFrame + 20);
    atlas("missing");
    lua("open('11', 1)");
    wait_until("part(1, 0, UISprite).isValid");
}

TEST_F(Windows, ALayoutThatFailsLetsItsGroupGoOn) {
    install(ui_bundle::layout("damaged"), "no bundle");
    install(ui_bundle::layout("hollow"), packed({{"other.txt", ""}}));
    // One good window shares its group with five that fail: a layout not installed, one that is no
    // bundle, one without its object, an empty name and nil. The last two account for the two
    // messages about an empty layout.
    lua("open('bag', 1, {'common', 'missing'}, {'missing'}) open('missing', 2) open('damaged', 3) "
        "open('hollow', 4) open('', 5) open(nil, 6)");
    wait_for("display 1");
    EXPECT_EQ(events(), "load 1, display 1");
    EXPECT_EQ(logged("cant Instantiate window! window name:hollow"), 1);
    EXPECT_EQ(logged("layout is empty!"), 2);
}

TEST_F(Windows, AnIndexThatIsOpenedAnewWhileLoadingBelongsToItsLastOpening) {
    engine::Application::paused(true);  // batches wait for their turn
    // Nothing may be heard while paused. Afterwards index 1 is loaded and displayed just once,
    // despite its three openings, and index 2, closed before it loaded, is not heard of.
    lua("open('missing', 1) close(1) open('bag', 1) open('other', 1) open('bag', 2) close(2)");
    EXPECT_EQ(events(), "");
    engine::Application::paused(false);
    wait_for("display 1");
    EXPECT_EQ(events(), "load 1, display 1");
    EXPECT_EQ(logged("Window[bag] err:windowList.Count=0"), 1);
}

TEST_F(Windows, ClosingATakenIndexDestroysBoth) {
    lua("open('bag', 1)");
    wait_for("display 1");
    // The second opening takes over index 1 while the first window still stands. Only one close is
    // heard for the two calls, yet no object named "bag" may remain.
    lua("open('bag', 1) close(1) close(1)");
    frames(2);
    EXPECT_EQ(events(), "load 1, display 1, load 1, close 1");
    EXPECT_EQ(logged("Show Panel may error bag"), 1);
    EXPECT_FALSE(GameUIManager::instance->transform().find("bag"));
}

TEST_F(Windows, ScriptsMayCloseAndOpenFromEveryCallback) {
    // Each handler makes act() run at another moment: on loading, on display, when a sprite or
    // texture reports its picture, or from within the close that the display has caused.
    const char* const handlers[]{
        "on['load 1'] = act",
        "on['load 2'] = act",
        "on['display 1'] = act",
        "on['load 1'] = function() part(1, 0, UISprite).resLoadCallback = act end",
        "on['load 2'] = function() part(2, 0, UISprite).resLoadCallback = act end",
        "on['load 1'] = function() part(1, 1, UITexture).ResLoadCallback = act end",
        "on['display 1'] = function() close(1) end on['close 1'] = act",
    };
    for (const bool cached : {false, true}) {
        for (const std::string handler : handlers) {
            SCOPED_TRACE(handler);
            // Without this the resources of the previous round would still be there, and the
            // pictures would come at once.
            if (!cached) UIResourceManager::instance()->Reload();
            // The guard lets act() work once, since the callback it hangs on may fire again, also
            // for the windows that act() itself leads to.
            lua("heard, on, acted = {}, {}, false "
                "function act() if not acted then acted = true close(1) open('bag', 3) end end " +
                handler + " open('bag', 1, {'common'}) open('bag', 2, {'common'})");
            wait([&] { return has_heard("display 2") && has_heard("display 3"); });
            // Whether window 1 is displayed depends on the handler, so it is not demanded. Once
            // closed, though, it must not be displayed or closed a second time.
            EXPECT_THAT(events(), Not(testing::ContainsRegex("close 1.*(display|close) 1")));
            EXPECT_EQ(lua("part(2, 0, UISprite).isValid, part(3, 1, UITexture).mainTexture ~= nil"),
                      "true, true");
            lua("close(2) close(3)");
            frames(2);
            // With every window closed, a holder left here would be one that the interrupted
            // opening forgot to let go.
            EXPECT_THAT(ResourceHolders::Instance().holders(), IsEmpty());
        }
    }
    EXPECT_THAT(errors(), IsEmpty());
}

// Something happens after 0, 1, 2... frames of an opening, until that is over before it.
TEST_F(Windows, AGroupSurvivesWhatHappensAtEveryStage) {
    const std::function<void()> troubles[]{
        [&] { lua("close(1)"); },
        [&] { lua("if windows[1] then Engine.SceneObject.Destroy(windows[1]) end"); },
        [] { UIResourceManager::instance()->Reload(); },
        [] {
            CommonConst::HandleLowMemoryWarning = true;
            CommonConst::HandleLowMemoryWarningInterval = 0;
            engine::Application::low_memory();
        },
        [] { UIHelper::UIUseAsynDecode = !UIHelper::UIUseAsynDecode; },
        [] { UIHelper::openWindowSyn = !UIHelper::openWindowSyn; },
    };
    atlas("other");
    layout("pair", {sprite("other", "left"), icon("items", "blue")});
    for (const auto& trouble : troubles) {
        // Set before the trouble starts, so the last stage is the first one where the group was
        // already displayed. Every trouble is thus also tried on finished windows. The limit of 12
        // only bounds the loop.
        bool over = false;
        for (int stage = 0; !over && stage < 12; ++stage) {
            // Two of the troubles flip these switches, so each stage has to set them again.
            UIHelper::UIUseAsynDecode = UIHelper::openWindowSyn = true;
            lua("heard, windows = {}, {} open('bag', 1, {'common'}) open('pair', 2)");
            // The frames take no game time, so stages differ by frames alone.
            frames(stage, 0);
            over = has_heard("display 2");
            trouble();
            wait_for("display 2");
            lua("close(1) close(2)");
            frames(2);
            EXPECT_THAT(ResourceHolders::Instance().holders(), IsEmpty());
            // Drops what this stage has loaded; otherwise the next opening would be over sooner
            // and skip the stages of loading.
            UIResourceManager::instance()->Reload();
        }
    }
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Windows, WithBothSwitchesOffAWindowShowsAtOnceAndItsPicturesFollow) {
    frames(3);
    lua("UIHelper.UIUseAsynDecode = false UIHelper.openWindowSyn = false "
        "open('bag', 1, {'common'})");
    // The panel is visible although its sprite has no picture yet, the reverse of a group that
    // waits.
    EXPECT_EQ(lua("windows[1]:GetComponent(UIPanel).panelAlpha, part(1, 0, UISprite).isValid"),
              "1, false");
    wait_until("part(1, 0, UISprite).isValid and part(1, 1, UITexture).mainTexture ~= nil");
    wait_for("display 1");
    // The icon has a record of its own beside that of its bundle, and the window holds only the
    // icon: "items" stays with no holder.
    EXPECT_THAT(kept(), testing::ElementsAre("common:1", "items:0", "items/red:1"));
}

TEST_F(Windows, APictureThatIsReplacedReportsOnlyOnce) {
    atlas("late");
    lua("resources:PreLoadAtlas('common')");
    wait([] { return !kept().empty(); });
    layout("two", {sprite("common", "left"), sprite("late", "left")});
    // The atlas "common" is already there, so the first sprite can report within the call. Clear()
    // then takes its picture away. If that counted as another report, it would stand in for
    // "late", and the panel would show at once instead of staying at alpha 0.
    lua("open('two', 1) part(1, 0, UISprite):Clear()");
    EXPECT_EQ(lua("windows[1]:GetComponent(UIPanel).panelAlpha"), "0");
    wait_for("display 1");
}

TEST_F(DrawnWindows, PooledWidgetsWorkLikeNewOnes) {
    // One widget of each pooled kind, at x -550, -200, 150 and 500, under a panel that is
    // destroyed as a whole after the picture is taken.
    const std::string make = R"(
        local panel = UIPanel.Create(GameUIManager.instance.uiRoot)
        made = { UISprite.Create("s", panel.object, "common", "left"),
                 UITexture.Create("red", panel.object, "items"),
                 UILabel.Create(panel.object, "Pool", 90),
                 UIButton.Create("b", panel.object, "common", "right", "OK", 300, 200, true) }
        for i, it in ipairs(made) do it.transform.localPosition = Vector3.New(i * 350 - 900, 0, 0) end
        made[1].PerfectAfterLoad = false
        made[1]:SetDimensions(200, 200)
        holder = panel.object)";
    const auto picture = [&] {
        lua(make);
        wait_until("made[1].isValid and made[2].mainTexture ~= nil");
        frames(2);
        const auto pixels = engine::Graphics::screen_image().value().pixels;
        lua("Engine.SceneObject.Destroy(holder)");
        return pixels;
    };
    // The pools are empty here, so these widgets are new and serve as the measure for the pooled
    // ones.
    const auto fresh = picture();
    EXPECT_FALSE(is_blank());

    const auto& pooled = GameUIManager::instance->transform().find("UIPoolRoot")->children();
    lua("GameUIManager.instance.UIPoolSize = 5");
    frames(80);
    EXPECT_EQ(pooled.size(), 24u) << "three at a time";
    // Stops the refilling, so that the fall from 24 to 20 shows the four widgets being taken from
    // the pool.
    lua("GameUIManager.instance.UIPoolSize = 0");
    EXPECT_TRUE(picture() == fresh);
    EXPECT_EQ(pooled.size(), 20u);
    EXPECT_THAT(errors(), IsEmpty());
}

using Screens = ClientTest;

TEST_F(Screens, TheRootKeepsTheDesignInSight) {
    // The expected shown_height is the design's height, or more where the screen is too narrow for
    // its width. With 1600 by 900, a screen of 800 by 1600 needs 1600 * 1600 / 800 = 3200 units.
    // An empty design is no damage, but one without a height is, and gives the same 900.
    const struct {
        const char* design;
        int width, height;
        float inches;
        int shown_height;
        float activeHeight;
        bool damaged = false;
    } cases[]{
        {"", 2400, 1080, 6.5f, 900, 900},
        {"", 2400, 1080, 10, 900, 1080},
        {"", 1600, 1200, 10, 1200, 1600},
        {"", 800, 1600, 10, 3200, 1600},
        {R"({"Width": 1920, "Height": 1080})", 2400, 1080, 6.5f, 1080, 1080},
        {R"({"Width": 1920})", 2400, 1080, 6.5f, 900, 900, true},
        {"[1, ", 2400, 1080, 6.5f, 900, 900, true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(format("{0} {1} x {2}", c.design, c.width, c.height));
        forget_log();
        make_file(writable + "/screen.txt", c.design);
        ClientInfo::IsHorizontal = c.width > c.height;
        GameUIManager::CreateInstance();
        // Pixels along the diagonal per inch: 2400 by 1080 has about 2632, so 6.5 inches give some
        // 405. No frame runs before the checks, so the heights must be right as soon as set_size()
        // returns.
        engine::Screen::density = std::hypot(float(c.width), float(c.height)) / c.inches;
        engine::Screen::set_size(c.width, c.height);
        EXPECT_EQ(UIRoot::ActiveMainRoot()->activeHeight(), c.shown_height);
        EXPECT_EQ(GameUIManager::instance->activeHeight(), c.activeHeight);
        EXPECT_EQ(logged("screen.txt is damaged"), c.damaged);
        // The root must go before the next case creates a manager of its own.
        engine::destroy_now(GameUIManager::instance->uiRoot.get());
    }
}

TEST_F(Screens, TheDesignIsFoundInAPackageThatIsNoFolder) {
    // The path points into an archive, and Initpath() has to run after the change to take it up.
    // The logged size proves that the design was read all the same.
    host().streaming_assets_path = [] { return "jar:file:///base.apk!/assets"; };
    Util::Initpath();
    make_file(package + "/screen.txt", R"({"Width": 1920, "Height": 1080})");
    GameUIManager::CreateInstance();
    EXPECT_EQ(logged("mHeight = 1080, mWidth=1920"), 1);
}

}  // namespace
}  // namespace client
