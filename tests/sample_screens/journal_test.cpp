// The journal, the crystals and the opening: all of the UI framework at work in the real sample.

#include <random>
#include <set>

#include "engine/content/bundle.h"
#include "engine/content/unused_assets.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/graphics/shading/shader.h"
#include "engine/graphics/textures/texture.h"
#include "engine/lua/state.h"
#include "engine/scene/scene.h"
#include "engine/scene/scene_object.h"
#include "engine/skeleton/skeleton_animation.h"
#include "tests/sample_screens/screens.h"
#include "tests/support/allocations.h"
#include "tools/sample_studio/sample_server.h"
#include "ui/framework/assets/resource_holders.h"
#include "ui/framework/panels/ui_book.h"
#include "ui/framework/scrollview/ui_scroll_view_content.h"
#include "ui/framework/scrollview/ui_scroll_view_system.h"
#include "ui/framework/windows/game_ui_manager.h"
#include "ui/toolkit/sprites/ui_sprite.h"
#include "ui/toolkit/sprites/ui_texture.h"

namespace client {
namespace {

using engine::Scene;
using engine::TouchPhase;
using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

// The random walk below picks from these with % 4, so a tab added or removed here has to change
// that number too.
const std::string kTabs[] = {"Bag", "Ranking", "Chat", "Tale"};

// For tests that expect such a component to exist: at(0) throws when there is none, which fails
// the test with an exception instead of reading past an empty list.
template <typename T>
T& the() {
    return *Scene::components<T>(false).at(0);
}

// Adds waiting for content to Screens: pictures, atlases and the gull arrive some frames after
// their window, and a check made before that would depend on how fast they load.
class Journal : public Screens {
public:
    Journal() {
        lua("journal, windows = require 'game/journal', require 'ui/windows'");
        // A player isn't faster than the skeletons' shaders.
        wait([] { return Shader::find("Skeletal/Skeleton") != nullptr; });
    }

    // Serves both as the condition to wait for and as the message of a failure, hence names
    // instead of a count. An icon without a texture name asks for nothing and isn't missing.
    static Lines missing() {
        Lines names;
        if (Scene::components<engine::SkeletonAnimation>(false).empty())
            names.push_back("the gull");
        for (UITexture* icon : Scene::components<UITexture>(false)) {
            if (!icon->TextureName().empty() && !icon->mainTexture())
                names.push_back(icon->TextureName());
        }
        for (UISprite* sprite : Scene::components<UISprite>(false)) {
            if (!sprite->atlas()) names.push_back(sprite->spriteName());
        }
        return names;
    }
    // The clock stands still, so that the gull and the faces are where they were last time.
    void wait_for_pictures() {
        // A tab just opened needs a few frames to make its widgets; before that nothing would be
        // found missing. The check after the wait names what hasn't come if the wait gives up.
        frames(3, 0);
        wait([] { return missing().empty(); });
        EXPECT_THAT(missing(), IsEmpty());
    }
    // The tab is chosen before the journal opens, so it is the first one seen. displayed is
    // cleared first, or the value of an earlier window would end the wait. The last 1.5 s let
    // movements come to rest.
    void open_at(const std::string& tab) {
        lua("displayed = nil journal.turn_to('" + tab + "') journal.open()");
        wait_until("displayed ~= nil");
        wait_for_pictures();
        frames(12, 0.125);
    }
    testing::AssertionResult shows(const std::string& name) {
        wait_for_pictures();
        return Screens::shows(name);
    }
};

TEST_F(Journal, BothWindowsAppearInOneFrameFromTheBarsButton) {
    // Wraps the global function and hands each call on to the old one, so windows are reported as
    // before. The expected "2, 0" means two windows with no frame between them.
    lua(R"(frame_of = {}
           local display = OnWindowDisplay
           function OnWindowDisplay(index) table.insert(frame_of, Engine.Time.frame) display(index) end)");
    open("Journal");
    EXPECT_EQ(lua("#frame_of, frame_of[2] - frame_of[1]"), "2, 0");
    open("Book");
    EXPECT_THAT(texts(), Not(Contains("Ranking")));
    tap("Book");
    EXPECT_THAT(texts(), Not(Contains("Mira")));
}

TEST_F(Journal, TheGullIsSeenOnlyInItsWindow) {
    start_drawing();
    for (const std::string visit : {"first", "second"}) {
        lua("journal.open()");
        int seen = 0;
        // Runs with each frame until the gull has been visible in four of them. Whenever it is
        // visible it must hang on a parent, for one without would be drawn outside the window. The
        // second visit shows that closing has left it in order.
        frames_until([&] {
            for (const auto* gull : Scene::components<engine::SkeletonAnimation>(false)) {
                if (!gull->object().component<engine::MeshRenderer>()->visible()) continue;
                EXPECT_TRUE(gull->transform().parent()) << "at the " << visit << " visit";
                ++seen;
            }
            return seen > 3;
        });
        lua("windows.close()");
        frames(3);
    }
}

TEST_F(Journal, TheBagRestsOnAWholeColumn) {
    open_at("Bag");
    // The drag is 2.4 columns of 132 long, about 317, and the list has to settle on two whole
    // ones, at -264.
    drag({400, 20}, {400 - 2.4f * 132, 20});
    EXPECT_NEAR(the<UIScrollViewContent>().transform().local_position().x, -2 * 132, 0.5);
    tap({384, 18});
    EXPECT_THAT(texts(), Contains("Golden apple"));
    EXPECT_TRUE(shows("journal_bag"));
}

TEST_F(Journal, TheRankingHasThePlayerByTheLightOfTappedCrystals) {
    // The crystal's position is asked of the scripts, so the test holds no copy of the island's
    // layout.
    const auto tap_crystal = [&](int number) {
        const auto along = [&](const char* axis) {
            return std::stof(lua("world.crystal(" + std::to_string(number) + ").position." + axis));
        };
        tap(place_in_world({along("x"), along("y"), along("z")}));
    };
    tap_crystal(2);
    EXPECT_THAT(texts(), Contains("[b]+10"));
    tap({0, 300});  // the sky
    EXPECT_THAT(texts(), Not(Contains(HasSubstr("[b]+"))));
    tap_crystal(3);

    open_at("Ranking");
    tap("The last");
    EXPECT_EQ(the<UIScrollViewSystem>().GetFirstCellIndex(), 9995);
    start_drawing();  // the list films its rows only while they change
    tap("Your place");
    // Crystal 2 has given 10, the tap at the sky nothing, and crystal 3 the rest of the 25 that
    // stand by his name.
    EXPECT_THAT(texts(), testing::IsSupersetOf({"Noor", "25", "5079"}));
    EXPECT_TRUE(shows("journal_ranking"));
}

TEST_F(Journal, TheServerRepeatsTheChatAndALinkLeadsToTheBag) {
    // Lives until the end of the test, as the lines go out to it and come back. The scripts get
    // the port that it has chosen, so no fixed one is needed.
    tools::SampleServer server;
    lua("studio = require 'game/studio' MobileTable.game_host = '127.0.0.1' "
        "MobileTable.game_port = " +
        std::to_string(server.port()) + " studio.join('Ada')");
    wait_until("not studio.is_waiting()");
    // The old handler runs first and the count follows, so that a line is counted once the chat
    // has dealt with it.
    lua("heard = 0 local hear = studio.on[4] studio.on[4] = function() hear() heard = heard + 1 "
        "end");

    open_at("Chat");
    // Three lines go by the return key and the fourth by the button. Its percent sign, tags and
    // colour code have to appear as typed. Waiting for each answer before the next line keeps
    // their order the same in each run.
    for (int line = 1; line <= 4; ++line) {
        tap("Say something");
        type(line < 4 ? "Is anybody there? ;)" : "100% <b>plain</b> [FF0000]text");
        if (line == 4) tap("love");
        line == 4 ? tap("Send") : strike(engine::Key::kReturn);
        wait_until("heard == " + std::to_string(line));
        tap({186, 264});  // leaves the field
    }
    EXPECT_TRUE(shows("journal_chat"));

    tap("[u]a blue ring[/u]");
    EXPECT_THAT(texts(), Contains("Blue ring"));
    // The link scrolls the bag to the ring's column: 4 * 132 = 528 to the left.
    EXPECT_NEAR(the<UIScrollViewContent>().transform().local_position().x, -4 * 132, 0.5);
}

TEST_F(Journal, TheTaleIsLeafedThrough) {
    open_at("Tale");
    finger(TouchPhase::kBegan, {540, -280});
    for (int step = 0; step < 8; ++step) finger(TouchPhase::kMoved, {300, -180});
    EXPECT_TRUE(shows("journal_tale"));
    finger(TouchPhase::kEnded, {0, -180});
    frames(24);
    EXPECT_EQ(the<UIBook>().CurrentLPageNum, 2);

    // Leaving the tab and coming back must find the book set up, which the log would otherwise
    // tell.
    tap("Bag");
    tap("Tale");
    EXPECT_EQ(logged("please call Init()"), 0);
}

TEST_F(Journal, ASteadyFrameAsksForNoMemory) {
    if (!allocations_are_counted()) GTEST_SKIP();
    // The loading of the shaders asks for memory over many frames and has to be over before
    // anything is counted.
    frames_until([] { return logged("Load All ShaderEx complete") > 0; });
    lua("soundManager.GetInstance():SwitchMusic(false)");  // OpenAL's queue of a stream does ask
    lua("world.held = true");                              // so does a camera that looks for ground
    open_at("Bag");
    for (const std::string& tab : kTabs) {
        tap(tab.c_str());
        wait_for_pictures();
        // Other threads count too, and fall silent in the end.
        long least = 1'000'000;
        // One run of 20 frames without a request is enough, and the loop ends there. Something
        // that asks in each frame shows up in all ten runs and keeps the least above 0, while the
        // odd request of another thread doesn't.
        for (int tries = 0; tries < 10 && least > 0; ++tries) {
            least = std::min(least, allocations_of([&] { frames(20, 0.0625); }));
        }
        EXPECT_EQ(least, 0) << tab;
    }
}

TEST_F(Journal, AThousandOpeningsLeaveNothingBehind) {
    // Each hundred are the same, so that none needs more of a pool than the first ones.
    const auto come_and_go = [&](int hundreds) {
        // The generator starts from its default seed and goes back to it after each hundred, which
        // makes the hundreds alike. Zero to three steps follow each opening; with zero, the window
        // closes in the very frame it opened.
        for (std::mt19937 random; hundreds > 0; --hundreds, random.seed()) {
            for (int times = 0; times < 100; ++times) {
                lua("journal.open()");
                for (auto steps = random() % 4; steps > 0; --steps) {
                    if (random() % 2) lua("journal.turn_to('" + kTabs[random() % 4] + "')");
                    frame();
                }
                lua("windows.close()");
                if (random() % 2) frame();
            }
        }
    };
    // After a visit that has loaded all there is.
    const auto census = [&] {
        // Each census makes the same visit first, so that two of them differ just by what happened
        // in between.
        open_at("Bag");
        for (const std::string& tab : kTabs) tap(tab.c_str()), wait_for_pictures();
        tap("Close");
        frames(120);  // the pools of widgets fill
        // Twice, because Lua runs finalizers in the first collection and frees the objects that
        // had them in the next. The frames after it let go of what the scripts held.
        lua("collectgarbage() collectgarbage()");
        frames(2);
        std::map<std::string_view, std::size_t> counts{
            {"objects", engine::Objects::alive()},
            {"objects of scripts", engine::lua::State::live()->objects().known_objects()},
            {"references", engine::lua::State::live()->references()}};
        for (auto* asset : engine::Asset::all()) ++counts[asset->class_info().name()];
        for (auto* part : Scene::components<engine::Component>(true))
            ++counts[part->class_info().name()];
        return counts;
    };
    // What stays when all cache times have passed.
    const auto lasting = [&] {
        // 100 frames of 4 s are 400 s. The names go into a multiset, so a second copy of a texture
        // or record counts as a difference too.
        frames(100, 4);
        engine::unload_unused_assets();
        frame();
        std::multiset<std::string> names;
        for (const auto& [key, info] : ResourceHolders::Instance().records())
            names.insert("record " + key.name);
        for (const Transform* layout : GameUIManager::instance->uiTemplate->children())
            names.insert("layout " + layout->name());
        for (engine::Asset* asset : engine::Asset::all()) {
            if (engine::as<Texture>(asset)) names.insert("texture " + asset->name());
        }
        for (const std::string name :
             {"journal", "journal_tabs", "seaside", "faces", "items", "portraits", "gull"}) {
            if (engine::Bundle::find(name + ".kessab")) names.insert("bundle " + name);
        }
        return names;
    };
    // Taken before the first opening. The 200 openings up to the early census fill the pools, and
    // the 800 after it may add no more than one to each count. A kind that turns up only late
    // makes at() throw and fails the test.
    const auto before = lasting();

    come_and_go(2);
    const auto early = census();
    come_and_go(8);
    const auto late = census();
    // A font may have got a new material meanwhile.
    for (const auto& [what, count] : late) EXPECT_LE(count, early.at(what) + 1) << what;
    EXPECT_EQ(lasting(), before);

    // All depth slots are free: no two of 30 lists share one.
    EXPECT_EQ(lua(R"(
        local root, size, depths, count = GameUIManager.instance.uiRoot, Vector2(8, 8), {}, 0
        for _ = 1, 30 do
            local z = UIScrollViewSystem.Create(root, size, size, 0, 1, WDGTTools.AddWidget(root).object,
                function() end, "", 1, false).transform.localPosition.z
            count, depths[z] = count + (depths[z] and 0 or 1), true
        end
        return count)"),
              "30");
}

TEST_F(Screens, TheGameFadesInAndTheCircleClosesOnACrystal) {
    lua("require('game/opening').play()");
    // Two seconds in, the world must still be held and the circle's panel be there; after two more
    // both must be over. A world that stayed held would leave the player unable to go on.
    frames(16, 0.125);
    EXPECT_EQ(lua("world.held, Engine.SceneObject.Find('FocusToCirclePanel') ~= nil"),
              "true, true");
    frames(16, 0.125);
    EXPECT_EQ(lua("world.held, Engine.SceneObject.Find('FocusToCirclePanel')"), "false, nil");
}

}  // namespace
}  // namespace client
