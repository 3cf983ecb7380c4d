// The hero, his mount and the herd, as a player works them.

#include "engine/graphics/marks/outline.h"
#include "engine/scene/scene.h"
#include "tests/sample_screens/screens.h"

namespace client {
namespace {

class Figures : public Screens {
public:
    Figures() {
        lua(R"(figures, hero = require 'game/figures', require 'game/hero'
               herd, mount = require 'game/herd', require 'game/mount')");
    }

    Vector3 vector(const std::string& expression) {
        const auto part = [&](const char* name) { return std::stof(lua("(" + expression + ")" + name)); };
        return {part(".x"), part(".y"), part(".z")};
    }
    // Where its object really is.
    Vector3 place(const std::string& figure) { return vector(figure + ".model:GetTransform().position"); }
    std::string clip(const std::string& figure) {
        return lua(figure + ".model:GetCurrentAnimationName()");
    }
    void tap_on(const std::string& figure, float height) {
        tap(place_in_world(place(figure) + engine::kUp * height));
    }
    void until_he_stands() {
        for (int left = 200; left > 0 && lua("hero.figure.goal") != "nil"; --left) frame(0.05);
        frames(2);
    }
};

float level_distance(Vector3 a, Vector3 b) { return std::hypot(a.x - b.x, a.z - b.z); }

TEST_F(Figures, TheHeroWalksHeadFirstToATapAndAroundPillars) {
    const Vector3 goal{1, 0, 2};
    tap(place_in_world(goal));
    EXPECT_EQ(clip("hero.figure"), "walk");
    until_he_stands();
    EXPECT_LT(level_distance(place("hero.figure"), goal), 0.05f);
    EXPECT_EQ(clip("hero.figure"), "stat");
    const Vector3 front = vector("hero.figure.model:GetBoneByName('Bip_Root').forward");
    EXPECT_GT(glm::dot(front, glm::normalize(goal)), 0.99f);

    // Straight at a pillar, with the goal behind it.
    lua("hero.figure:put(Vector3.zero, Vector3.forward) hero.go(Vector3.New(0, 0, 6))");
    for (int i = 0; i < 90; ++i) {
        frame(0.05);
        ASSERT_GT(level_distance(place("hero.figure"), {0, 0, 4}), 0.85f);
    }
    EXPECT_LT(level_distance(place("hero.figure"), {0, 0, 6}), 0.01f);
}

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
    EXPECT_LT(level_distance(place("hero.figure"), {0, 0, 2}), 0.01f);
}

TEST_F(Figures, HeMountsRidesAndGetsOff) {
    tap_on("mount.figure", 0.7f);
    until_he_stands();
    EXPECT_EQ(clip("hero.figure"), "ride");

    const Vector3 goal{-2, 0, -2};
    lua("hero.go(Vector3.New(-2, 0, -2))");
    frames(2);
    EXPECT_EQ(clip("mount.figure"), "walk");
    until_he_stands();
    EXPECT_LT(level_distance(place("mount.figure"), goal), 0.05f);
    EXPECT_GT(place("hero.figure").y, 0.9f);
    EXPECT_GT(vector("hero.figure.model:GetUpDir()").y, 0.99f);

    tap_on("mount.figure", 0.7f);
    until_he_stands();
    EXPECT_EQ(place("hero.figure").y, 0);
    EXPECT_NEAR(level_distance(place("hero.figure"), place("mount.figure")), 0.7f, 0.05f);
    EXPECT_EQ(clip("mount.figure"), "stat");
}

TEST_F(Figures, ATappedBeastIsOutlinedAndAnotherTakesItsPlace) {
    const auto outlined = [] {
        return std::ranges::count_if(engine::Scene::components<engine::Outline>(false),
                                     [](auto* rim) { return rim->enabled() && rim->color(); });
    };
    lua("figures.still = true");
    for (const char* beast : {"herd.beasts[8]", "herd.beasts[22]"}) {
        tap_on(beast, 0.4f);
        EXPECT_EQ(lua("herd.chosen ~= nil"), "true");
        EXPECT_EQ(outlined(), 1);
    }
    lua("herd.replace(herd.chosen)");
    wait_until("not figures.are_loading()");
    EXPECT_EQ(outlined(), 0);
    EXPECT_EQ(lua("#herd.within(7, Vector3.zero)"), "30");
}

}  // namespace
}  // namespace client
