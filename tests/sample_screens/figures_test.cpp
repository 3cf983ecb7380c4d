// The hero, his mount and the herd, as a player works them.

#include "engine/graphics/graphics.h"
#include "engine/graphics/marks/outline.h"
#include "engine/graphics/textures/image_file.h"
#include "engine/scene/scene.h"
#include "tests/sample_screens/screens.h"
#include "ui/toolkit/text/ui_label.h"

namespace client {
namespace {

// The helpers take a figure as a Lua expression, such as "hero.figure" or "herd.beasts[22]", and
// ask the running scripts about it. The constructor makes the modules global for that.
class Figures : public Screens {
public:
    Figures() {
        lua(R"(hero, herd, mount = require 'game/hero', require 'game/herd', require 'game/mount'
               figures.still = false)");
    }

    // The expression is evaluated three times, once for each part, so it must have no side
    // effects. The brackets let ".x" apply to the whole of it: "a + b" becomes "(a + b).x". If the
    // result isn't a number, std::stof throws and the test fails.
    Vector3 vector(const std::string& expression) {
        const auto part = [&](const char* name) {
            return std::stof(lua("(" + expression + ")" + name));
        };
        return {part(".x"), part(".y"), part(".z")};
    }
    // Where its object really is.
    Vector3 place(const std::string& figure) {
        return vector(figure + ".model:GetTransform().position");
    }
    std::string clip(const std::string& figure) {
        return lua(figure + ".model:GetCurrentAnimationName()");
    }
    // The height lifts the point from the figure's foot to its body, so that the tap meets the
    // figure and not the ground it stands on.
    void tap_on(const std::string& figure, float height) {
        tap(place_in_world(place(figure) + engine::kUp * height));
    }
    // Needs a goal that is already set; without one it returns after two frames. It waits for 200
    // frames of 0.05 s at most, which is 10 s, and then returns without a failure, so the checks
    // that follow have to notice a hero who never arrived.
    void until_he_stands() {
        for (int left = 200; left > 0 && lua("hero.figure.goal") != "nil"; --left) frame(0.05);
        frames(2);
    }
};

// Leaves out the height, so that a rider up on his mount can be compared with a point on the
// ground.
float level_distance(Vector3 a, Vector3 b) { return std::hypot(a.x - b.x, a.z - b.z); }

TEST_F(Figures, TheHeroWalksHeadFirstToATapAndAroundPillars) {
    const Vector3 goal{0, 0, -4};
    tap(place_in_world(goal));
    EXPECT_EQ(clip("hero.figure"), "walk");
    until_he_stands();
    EXPECT_LT(level_distance(place("hero.figure"), goal), 0.05f);
    EXPECT_EQ(clip("hero.figure"), "stat");
    const Vector3 front = vector("hero.figure.model:GetBoneByName('Bip_Root').forward");
    // The goal serves as a direction here, which holds because he set out from the middle. A
    // product above 0.99 allows him to be about 8 degrees off.
    EXPECT_GT(glm::dot(front, glm::normalize(goal)), 0.99f);

    // Straight at a pillar, with the goal behind it.
    lua("hero.figure:put(Vector3.zero, Vector3.forward) hero.go(Vector3.New(0, 0, 6))");
    // Checked in each of the 90 frames, as a path through the pillar at (0, 0, 4) would still end
    // at the right place. He has 4.5 s to get there.
    for (int i = 0; i < 90; ++i) {
        frame(0.05);
        ASSERT_GT(level_distance(place("hero.figure"), {0, 0, 4}), 0.85f);
    }
    EXPECT_LT(level_distance(place("hero.figure"), {0, 0, 6}), 0.01f);
}

// The strike comes twice to show that the first one leaves him free for another. Calls refused
// meanwhile return false and must not run ended, so the count grows by one for each action that
// was accepted.
TEST_F(Figures, AStrikeAndADashRunToTheirEnds) {
    lua("ends = 0 function ended() ends = ends + 1 end");
    for (const char* count : {"1", "2"}) {
        EXPECT_EQ(lua("hero.strike(ended) and not hero.strike(ended)"), "true");
        EXPECT_EQ(lua("hero.dash(2) or hero.go(Vector3.one)"), "false");
        frames(16, 0.05);
        EXPECT_EQ(lua("ends"), count);
        EXPECT_EQ(clip("hero.figure"), "stat");
    }
    EXPECT_EQ(lua("hero.dash(2, ended)"), "true");
    until_he_stands();
    EXPECT_EQ(lua("ends"), "3");
    // A dash of 2 from the middle ends at (0, 0, 2), which also shows that the two strikes haven't
    // moved him.
    EXPECT_LT(level_distance(place("hero.figure"), {0, 0, 2}), 0.01f);
}

// The same tap on the mount puts him up and, at the end, down again. In between hero.go moves the
// mount, so it is the mount's place that is compared with the goal, while he must stay upright at
// more than 0.9 above the ground.
TEST_F(Figures, HeMountsRidesAndGetsOff) {
    tap_on("mount.figure", 0.7f);
    until_he_stands();
    EXPECT_EQ(clip("hero.figure"), "ride");

    const Vector3 goal{-1, 0, -1};
    lua("hero.go(Vector3.New(-1, 0, -1))");
    frames(2);
    EXPECT_EQ(clip("mount.figure"), "walk");
    until_he_stands();
    EXPECT_LT(level_distance(place("mount.figure"), goal), 0.05f);
    EXPECT_GT(place("hero.figure").y, 0.9f);
    EXPECT_GT(vector("hero.figure.model:GetUpDir()").y, 0.99f);

    // The beast is longer than he is wide: it stays clear of a pillar that he could stand at.
    lua("hero.go(Vector3.New(0, 0, 3))");
    until_he_stands();
    // The goal is 1 away from the pillar's middle, and on foot he may come as near as 0.85. The
    // mount has to stop at more than 1.4 and so never gets to the goal.
    EXPECT_GT(level_distance(place("mount.figure"), {0, 0, 4}), 1.4f);

    tap_on("mount.figure", 0.7f);
    until_he_stands();
    EXPECT_EQ(place("hero.figure").y, 0);
    EXPECT_NEAR(level_distance(place("hero.figure"), place("mount.figure")), 0.7f, 0.05f);
    EXPECT_EQ(clip("mount.figure"), "stat");
}

TEST_F(Figures, NoNameMeetsAnotherOrWhatIsSaid) {
    // Collects the three texts in question as far as they can be seen: a label that still exists
    // but has faded to a finalAlpha of 0 is left out.
    const auto shown = [] {
        Lines all;
        for (UILabel* label : engine::Scene::components<UILabel>(false)) {
            const std::string& text = label->text();
            if ((text == "Noor" || text == "Twin" || text == "Hello!") && label->finalAlpha > 0)
                all.push_back(text);
        }
        return all;
    };
    // The second name hangs on the same figure, so the two are bound to meet, and the visitor's
    // has to give way. The speech then shows beside "Noor" after 1 s and is gone 8 s later.
    lua("tags = require 'game/tags' tags.new(hero.figure, 'Twin', { rank = tags.VISITOR })");
    frames(8, 0.125);
    EXPECT_THAT(shown(), testing::ElementsAre("Noor"));
    lua("require('game/speech').say(hero.figure, 'Hello!')");
    frames(8, 0.125);
    EXPECT_THAT(shown(), testing::UnorderedElementsAre("Noor", "Hello!"));
    frames(64, 0.125);
    EXPECT_THAT(shown(), testing::ElementsAre("Noor"));
}

TEST_F(Figures, TheNextStartKnowsHisLightAndHisCoat) {
    tap(place_in_world(vector("world.crystal(2).position")));
    open("Wardrobe");
    tap("Festive");
    wait_until("hero.outfit.worn == 'coat2'");
    // These scripts run again, as at the next start.
    lua(R"(package.loaded['game/crystals'], package.loaded['game/hero'] = nil, nil
           local crystals, hero = require 'game/crystals', require 'game/hero'
           crystals.start() hero.start()
           light, coat = crystals.light, hero.outfit.worn)");
    // With package.loaded cleared, require runs both scripts afresh, without the state of the
    // first run. The light of 10 and the coat must therefore come from what has been saved.
    EXPECT_EQ(lua("light, coat"), "10, coat2");
}

// One outline after the second tap means that the first beast has lost its own. The replaced beast
// must take its outline along, while the herd stays at 30.
TEST_F(Figures, ATappedBeastIsOutlinedAndAnotherTakesItsPlace) {
    const auto outlined = [] {
        return std::ranges::count_if(engine::Scene::components<engine::Outline>(false),
                                     [](auto* rim) { return rim->enabled() && rim->color(); });
    };
    // The beasts have to stay put between the look-up of their place and the tap that is aimed at
    // it.
    lua("figures.still = true");
    for (const char* beast : {"herd.beasts[22]", "herd.beasts[27]"}) {
        tap_on(beast, 0.4f);
        EXPECT_EQ(lua("herd.chosen ~= nil"), "true");
        EXPECT_EQ(outlined(), 1);
    }
    lua("herd.replace(herd.chosen)");
    wait_until("not figures.are_loading()");
    EXPECT_EQ(outlined(), 0);
    EXPECT_EQ(lua("#herd.within(10, Vector3.zero)"), "30");
}

TEST_F(Figures, TheWardrobeTurnsHisTwinAndChangesBothCoats) {
    lua("wardrobe = require 'game/wardrobe'");
    // Kept to compare at the end: the twin is a model too, and closing the wardrobe has to give it
    // back.
    const std::string models = lua("ModelDataManager.Instance:GetModelDataCount()");
    open("Wardrobe");
    wait_until("wardrobe.preview ~= nil");
    frames(2);
    const Vector2 twin = place_of("Twin");
    const float before = vector("wardrobe.twin:GetTransform().eulerAngles").y;
    drag(twin, twin + Vector2(80, 0));
    EXPECT_LT(vector("wardrobe.twin:GetTransform().eulerAngles").y, before - 20);

    tap("Festive");
    wait_until("hero.figure.model:HaveChangedFashion() and wardrobe.twin:HaveChangedFashion()");
    EXPECT_EQ(lua("hero.figure.model:GetPartElementMat('coat').name"), "hero_coat2");
    // However the island's light falls, some of the stage is his red coat.
    start_drawing();
    frames(2);
    const engine::Image picture = *engine::decode_image(engine::Graphics::capture());
    // The twin's place is given from the middle of a screen 1600 units wide, while the picture
    // counts pixels from its corner. In a picture 800 wide, x = -400 becomes -200 + 400 = 200.
    const Vector2 middle = twin * (kWidth / 1600.0f) + Vector2(kWidth, kHeight) / 2.0f;
    int red = 0;
    for (int y = int(middle.y) - 60; y < int(middle.y) + 60; ++y) {
        for (int x = int(middle.x) - 60; x < int(middle.x) + 60; ++x) {
            const engine::Color32 pixel = picture.pixels[std::size_t(y * picture.width + x)];
            // Red must be more than twice green and twice blue: (200, 90, 80) counts, (200, 110,
            // 80) doesn't. Of the 14400 pixels in the square more than 1000 have to pass, about 7
            // %.
            red += pixel.r > 2 * pixel.g && pixel.r > 2 * pixel.b;
        }
    }
    EXPECT_GT(red, 1000);

    // Also in the middle of a change.
    lua("hero.wear('coat') wardrobe.update() require('ui/windows').close()");
    // Both must come about: the twin goes with the window, and the hero finishes the change back
    // to his plain coat.
    wait_until("wardrobe.twin == nil and not hero.figure.model:GetPartElementMat('coat2')");
    EXPECT_EQ(lua("ModelDataManager.Instance:GetModelDataCount()"), models);
}

}  // namespace
}  // namespace client
