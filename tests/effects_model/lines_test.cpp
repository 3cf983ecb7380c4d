// The weapon trail, lightning, arcs and the lights on bones.

#include <set>

#include "effects/effects_of_model.h"
#include "effects/model/chain_lighting_fx.h"
#include "effects/model/weapon_trail.h"
#include "effects/particle_instance.h"
#include "engine/graphics/particles/line_renderer.h"
#include "tests/effects/effects_fixture.h"
#include "tests/support/allocations.h"

namespace client {
namespace {

using engine::LineRenderer;
using engine::Vector3;
using testing::IsEmpty;

// Fixture for ribbons, lines and effects on bones. The hero's animation is paused, so that the
// blade moves just as far as a test moves the model.
class ModelLines : public EffectsTest {
protected:
    ModelLines() {
        preload("lightning");
        preload("puff");
        make("m", "hero()");
        lua("m:PauseAnimation() white = Color(1, 1, 1, 1)");
        frame();
    }

    // The helpers for the trail take the component for granted, so a test must open the trail
    // before it uses them.
    WeaponTrail& trail() { return *model("m").GetInstanceObj()->component<WeaponTrail>(); }
    const engine::Mesh& ribbon() {
        return *trail().ribbon()->component<engine::MeshFilter>()->mesh();
    }
    // Vertices come in 20 rows of three across the blade, so 1 and 58 (19 * 3 + 1) are the middles
    // of the newest and the oldest row. The difference is a length because run() moves along x.
    float ribbon_length() { return ribbon().positions()[1].x - ribbon().positions()[58].x; }
    void run(int steps, double seconds) {
        for (int i = 0; i < steps; ++i) {
            lua("m:SetPositionByDistance(Vector3(1, 0, 0))");
            frame(seconds);
        }
    }

    LineRenderer& line_of(const std::string& fx) {
        return *object_of(fx).component<LineRenderer>();
    }
    std::string effects_on_bones() {
        // A multiset sorts the names, so the order within the two lists doesn't matter, and it
        // keeps duplicates, which one check counts. The substr(4) below drops the "Bip_" of the
        // bone.
        std::multiset<std::string> names;
        const EffectsOfModel& own = EffectsOfModel::of(model("m"));
        for (const auto* list : {&own.GetStaticFxList(), &own.GetPlayOnceFxList()}) {
            for (const auto& fx : *list) {
                names.insert(fx->GetSceneObject()->transform().parent()->name().substr(4) + ":" +
                             fx->instance()->PSName());
            }
        }
        std::string all;
        for (const std::string& name : names) all += name + " ";
        return all;
    }
};

TEST_F(ModelLines, TheTrailFollowsTheLastRecordsOfTheBlade) {
    lua("m:OpenWeaponTrail()");
    ASSERT_EQ(ribbon().positions().size(), 60u);
    // 20 rows leave 19 gaps, each with two quads of six indices: 19 * 2 * 6 = 228.
    EXPECT_EQ(ribbon().sub_meshes()[0].indices.size(), 228u);
    EXPECT_NEAR(glm::distance(ribbon().positions()[0], ribbon().positions()[2]), 1.2f, 0.001f);

    // The head is the newest record, and the last span isn't drawn: seven are left.
    run(30, 1.0 / 60);
    // At 60 frames a second a record spans two steps, at 20 just one. The rows stand at twentieths
    // of the path, so the last is at 19/20: 7 * 2 * 0.95 = 13.3 here and 6.65 below.
    EXPECT_NEAR(ribbon_length(), 7 * 2 * 0.95f, 0.01f);
    run(30, 1.0 / 20);
    EXPECT_NEAR(ribbon_length(), 7 * 0.95f, 0.01f);
    EXPECT_LT(glm::distance(ribbon().positions()[1], trail().CurHeadPos()), 0.001f);

    lua("m:CloseWeaponTrail()");
    EXPECT_FALSE(trail().ribbon()->active());
    EXPECT_TRUE(model("m").GetInstanceObj()->active());
    run(5, 1.0 / 20);
    lua("m:OpenWeaponTrail()");
    EXPECT_TRUE(trail().ribbon()->active());
    // The steps taken while it was closed, and the records from before, must not show: reopening
    // starts with no length at all.
    EXPECT_EQ(ribbon_length(), 0);

    run(30, 1.0 / 60);
    trail().StopSmoothly(0.49f);
    // 29 frames are 0.483 s, just short of 0.49, and the thirtieth makes 0.5 s. The ribbon shrinks
    // first and is switched off after that.
    run(29, 1.0 / 60);
    EXPECT_LT(ribbon_length(), 1);
    EXPECT_TRUE(trail().ribbon()->active());
    run(1, 1.0 / 60);
    EXPECT_FALSE(trail().ribbon()->active());
}

TEST_F(ModelLines, TheTrailOutlivesItsRibbonButNotItsModel) {
    lua("m:OpenWeaponTrail()");
    destroy_now(trail().ribbon());
    run(2, 1.0 / 20);
    // An open trail makes itself a new ribbon when the old one is destroyed, which is why ribbon()
    // is asked for again.
    EXPECT_EQ(ribbon().sub_meshes()[0].indices.size(), 228u);

    lua("m:CloseWeaponTrail()");
    destroy_now(trail().ribbon());
    lua("m:SetPosition(Vector3(100, 0, 0)) m:OpenWeaponTrail()");
    run(2, 1.0 / 20);
    // Two steps cover about 2 units, while a leftover record would stretch the ribbon by nearly
    // 100.
    EXPECT_LT(ribbon_length(), 3) << "it doesn't reach from the map before";
    lua("m:SetHideObject(true) m:CloseWeaponTrail() m:OpenWeaponTrail()");
    EXPECT_FALSE(trail().ribbon()->active());
    run(2, 1.0 / 20);
    lua("m:SetHideObject(false) m:SetPosition(Vector3(200, 0, 0))");
    run(2, 1.0 / 20);
    EXPECT_TRUE(trail().ribbon()->active());
    EXPECT_LT(ribbon_length(), 3) << "nor from where it was hidden";

    const engine::Ref<engine::SceneObject> left = trail().ribbon();
    const engine::Ref<engine::Transform> hand = model("m").GetBoneByName("Bip_Prop1");
    lua("m:Destroy()");
    frame();
    EXPECT_FALSE(left || hand);

    make("b", "beast()");
    lua("b:OpenWeaponTrail()");
    EXPECT_EQ(logged("Invalid bone Bip_Prop1"), 1);
}

TEST_F(ModelLines, LightningHasVerticesByItsLength) {
    lua("bolt = place('lightning')");
    frame();
    for (const auto& [length, count] :
         {std::pair{0.0f, 2u}, {1.0f, 5u}, {0.2f, 2u}, {10.0f, 15u}}) {
        lua("bolt:SetLightningEffect(Vector3(" + std::to_string(length) + ", 0, 0))");
        frame();
        // Copied, since the next frame puts new points into the line. The inner ones jump and the
        // ends don't, so a line of two points stays equal.
        const std::vector<Vector3> points = line_of("bolt").positions();
        ASSERT_EQ(points.size(), count) << length;
        EXPECT_EQ(points.back(), Vector3(length, 0, 0));
        for (std::size_t i = 0; i < count; ++i) {
            // The points are spread evenly along x and stray by at most 0.1: for length 1 and 5
            // points they lie near 0, 0.25, 0.5, 0.75 and 1.
            EXPECT_NEAR(points[i].x, length * float(i) / float(count - 1), 0.1001f);
        }
        frame();
        EXPECT_EQ(line_of("bolt").positions() == points, count == 2);
    }
}

TEST_F(ModelLines, LightningTakesItsArgumentsInEveryForm) {
    lua(R"(bolt = place('lightning') m:SetPosition(Vector3(2, 0, 0))
           point, hero, up = Vector3(3, 0, 0), m:GetTransform(), Vector3(0, 1, 0))");
    frame();
    // The target is a point, or a transform plus an offset: the hero at (2, 0, 0) and up give (2,
    // 1, 0). A single width serves the end too; of two, the second is the end's. The last case
    // names no width and keeps the 2 of the case before, so the order of the cases matters.
    const struct {
        const char* arguments;
        Vector3 end;
        float end_width;
    } cases[]{{"point, white, 0.5, 2, 0", {3, 0, 0}, 0.5},
              {"hero, up, white, 0.25, 2, 0", {2, 1, 0}, 0.25},
              {"point, white, 1, 0.75, 2, 0", {3, 0, 0}, 0.75},
              {"hero, up, white, 1, 2, 2, 0", {2, 1, 0}, 2},
              {"hero, -up", {2, -1, 0}, 2}};
    for (const auto& [arguments, end, end_width] : cases) {
        lua(std::string("bolt:SetLightningEffect(") + arguments + ")");
        frame();
        EXPECT_EQ(line_of("bolt").positions().back(), end) << arguments;
        EXPECT_EQ(line_of("bolt").end_width(), end_width) << arguments;
    }
}

TEST_F(ModelLines, TheNextEffectHasNoLightning) {
    // The lightning effect brings its own LineRenderer, while puff gets one for the bolt. Placed
    // again, the first must have an empty line of width 1 and the second none, and the material
    // made for puff's line must be gone.
    for (const std::string name : {"lightning", "puff"}) {
        lua("bolt = place('" + name + "')");
        frame();
        lua("bolt:SetLightningEffect(Vector3(3, 0, 0), white, 0.5, 2, 0)");
        frame();
        EXPECT_EQ(line_of("bolt").positions().size(), 6u);
        const engine::Ref material = line_of("bolt").shared_material();
        lua("bolt:Destroy() bolt = place('" + name + "')");
        frame();
        EXPECT_EQ(bool(material), name == "lightning") << "that is its author's";
        EXPECT_EQ(object_of("bolt").component<ChainLightingFx>(), nullptr);
        const LineRenderer* const line = object_of("bolt").component<LineRenderer>();
        EXPECT_TRUE(name == "puff" ? !line : line->positions().empty() && line->end_width() == 1);
    }
}

TEST_F(ModelLines, AnArcHasAPointForEachStepAndRestsWithItsEnds) {
    make("b", "beast()");
    lua(R"(b:SetPosition(Vector3(4, 1, 0)) arc = attach(m, 'lightning', Stick.Follow)
           function bend(count)
               arc:SetBezierLine(b:GetTransform(), Vector3(0, 2, 0), Vector3.zero, Vector3.zero, count)
           end)");
    frame();
    for (const auto& [count, points] :
         {std::pair{0, 21}, {-3, 21}, {2'000'000'000, 10'001}, {4, 6}}) {
        lua("bend(" + std::to_string(count) + ")");
        frame();
        // Counts of 0 and below give the same 21 points, and the huge one is capped. For that one
        // a point more or less is allowed.
        EXPECT_NEAR(double(line_of("arc").positions().size()), points, count > 4 ? 1 : 0) << count;
    }
    // Point 2 of 4 steps is the middle of a cubic curve whose inner handles lie 2 above the ends,
    // at (0, 2, 0) and (4, 3, 0): y = 0.375 * 2 + 0.375 * 3 + 0.125 * 1 = 2.
    EXPECT_EQ(line_of("arc").positions()[2], Vector3(2, 2, 0));

    // Emptying the line by hand shows whether it is written again: with still ends it stays empty,
    // and moving one end fills it.
    line_of("arc").set_position_count(0);
    frame();
    EXPECT_THAT(line_of("arc").positions(), IsEmpty());
    lua("b:SetPosition(Vector3(6, 1, 0))");
    frame();
    EXPECT_EQ(line_of("arc").positions().back(), Vector3(6, 1, 0));
}

TEST_F(ModelLines, BonesLightUpLevelByLevel) {
    for (const std::string name : {"off", "on", "next", "flare"}) {
        install("effect/" + name + "_prefab", {{name + ".object.json", puff("")}});
        preload(name);
    }
    lua(R"(function open(list, level)
               m:OpenGenGuSystem(list, 'off', 'on', 'next', 'flare', 'lightning', 0.25, level, 4)
           end
           open('Bip_Neck@Bip_Root', 0)
           open('Bip_Neck@Bip_Root#Bip_Head@Bip_Neck#broken#Bip_Prop1@Bip_Head', 1))");
    // The second call replaces the first. At level 1 the first bone is lit, the second is next and
    // the last is off; "broken" has no "@" and gets nothing.
    EXPECT_EQ(effects_on_bones(), "Head:next Neck:on Prop1:off ");
    lua("m:LightenByLevel(0) m:LightenByLevel(1)");
    EXPECT_EQ(logged("Lighten level can't less"), 1);
    lua("m:LightenByLevel(2000000000)");
    // Flare and lightning go to the bones lit by this call, so Neck, which was on already, has
    // neither.
    EXPECT_EQ(effects_on_bones(),
              "Head:flare Head:lightning Head:on Neck:on Prop1:flare Prop1:lightning Prop1:on ");

    run(2, 0.125);
    ModelData& hero = model("m");
    const auto& line =
        *hero.GetBoneByName("Bip_Prop1")->object().component_in_children<LineRenderer>();
    EXPECT_THAT(line.positions(),
                testing::ElementsAre(hero.GetBoneByName("Bip_Head")->position(),
                                     hero.GetBoneByName("Bip_Prop1")->position()));
    pass(2);
    lua("m:CloseGenGuSystem()");
    EXPECT_EQ(effects_on_bones(), "");

    // Their records and objects serve other effects by now.
    lua("open('Bip_Neck@Bip_Root#Bip_Head@Bip_Neck', 2)");
    run(2, 0.125);
    lua("m:RemoveAllAttachedFX() for i = 1, 3 do attach(m, 'lightning', Stick.UserBone) end");
    lua("m:CloseGenGuSystem()");
    // These three were attached by the script after the system's own effects were removed, so
    // closing the system must leave them.
    EXPECT_EQ(effects_on_bones(), "Head:lightning Head:lightning Head:lightning ");
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(ModelLines, ASteadyFrameAsksForNoMemory) {
    if (!allocations_are_counted()) GTEST_SKIP();
    wait([] { return logged("Load All ShaderEx complete") > 0; });
    lua("bolt = place('lightning', { fxType = Scene.PlayLoop })");
    frame();
    lua(R"(bolt:SetLightningEffect(Vector3(3, 0, 0)) m:OpenWeaponTrail() m:SetBlinkEffect(99, 6)
           m:ResumeAnimation() m:OpenMotionGhost(true, white, 0.03, 3, 1))");
    pass(4);
    // Other threads count too, and fall silent in the end.
    long fewest = 1;
    for (int i = 0; i < 30 && fewest > 0; ++i) fewest = allocations_of([this] { frames(4); });
    EXPECT_EQ(fewest, 0);
}

}  // namespace
}  // namespace client
