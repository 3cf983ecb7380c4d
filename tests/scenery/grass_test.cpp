/*
 * Checks how much grass is drawn, in which pass and for which cameras. The fixture makes a manager
 * from a script and puts a hook in place of the resource loader, so `plant()` can pack a bundle,
 * load it and let `InitGrass` receive a copy. Tests then change the manager, the role or the
 * camera and mostly read the next frame through `drawn()`, as text with a pass and a number of
 * blades for each draw. A few compare pictures or count allocations instead. Where a change takes
 * a frame to show, `settled()` lets one pass first.
 */
#include <random>

#include "engine/application/device.h"
#include "scene/aoi.h"
#include "scene/fade_out_planar_reflection.h"
#include "scene/grass/grass_gpu_manager.h"
#include "scene/v_reflection.h"
#include "tests/scenery/yard.h"
#include "tests/support/allocations.h"
#include "tools/bundle_writer/bundle_writer.h"
#include "ui/toolkit/bridge/res_common.h"

namespace client {
namespace {

class Grass : public Yard {
public:
    Grass() {
        hero = &SceneObject::create("hero")->transform();
        expose("hero", hero.get());
        // Hands over a copy of what was planted last, at once and without a map. The copy hangs
        // below the manager, and its children supply the meshes that the groups refer to.
        ResCommon::instance().loadGrassRes = [this](auto, GrassGPUManager* manager) {
            SceneObject* const root = copy(planted_.get(), &manager->transform());
            manager->InitData(&root->transform(),
                              root->component<GrassGPUManager>()->mGrassData.get());
        };
        lua("grass = Engine.SceneObject.New('grass'):AddComponent(GrassGPUManager)");
    }

    Ref<Transform> hero;

    // So many blades on a square of 2 x 2.
    Json group(float x, float z, int count) {
        // From -1 to 1 in steps of 0.001. The fixed seed of `dice_` makes the blades the same in
        // each run, which the picture tests depend on.
        const auto any = [&] { return float(dice_() % 2001) / 1000 - 1; };
        Json blades = Json::array();
        for (int i = 0; i < count; ++i) {
            const float turn = 3 * any(), c = std::cos(turn), s = std::sin(turn);
            // The rows are the columns of a matrix: a turn about the vertical axis, a height
            // between 0.7 and 1.3, and a place within 1 of the group's centre.
            blades.push_back({{c, 0, s, 0},
                              {0, 1 + 0.3f * any(), 0, 0},
                              {-s, 0, c, 0},
                              {x + any(), 0, z + any(), 1}});
        }
        return {
            {"position", {x, 0, z}}, {"boundRadius", 2}, {"count", count}, {"matrixArray", blades}};
    }

    // The first child has the blade and its material, the second has no mesh, and there is no
    // third. The test of wrong groups relies on this. Planting again replaces the earlier grass.
    void plant(const std::vector<Json>& groups) {
        const Json data{{"class", "GrassData"}, {"mGrassGroupList", groups}};
        const auto bundle = tools::pack_bundle(
            {{"grass.object.json", R"({
                "components": [{"class": "GrassGPUManager", "mGrassData": {"asset": "data"}}],
                "children": [{"components": [{"class": "MeshFilter", "mesh": {"asset": "blade"}},
                                             {"class": "MeshRenderer", "materials": [{"asset": "green"}]}]},
                             {"name": "without a mesh"}]})"},
             {"data.record.json", data.dump()},
             {"green.material.json",
              R"({"shader": {"asset": "grass", "bundle": "map/shader_bake.kessab"}})"},
             {"blade.mesh.json", R"({
                "positions": [-0.03, 0, 0, 0.03, 0, 0, -0.025, 0.25, 0.02, 0.025, 0.25, 0.02, 0, 0.5, 0.08],
                "coordinates": [0, 0, 0, 0, 1, 0, 0, 0, 0, 0.5, 0, 0, 1, 0.5, 0, 0, 0.5, 1, 0, 0],
                "triangles": [[0, 2, 1, 1, 2, 3, 2, 4, 3]]})"}});
        planted_ = Bundle::open(bundle)->load<SceneObject>("grass");
        lua("grass:InitGrass('yard', eye, hero)");
    }

    // What the next frame draws: "Normal 512, Detail 256".
    std::string drawn(const std::string& before = {}) {
        lua(before);
        std::string text;
        for (const auto& draw : next_draws()) {
            text +=
                (text.empty() ? "" : ", ") + draw.pass + " " + std::to_string(draw.places.size());
        }
        return text;
    }
    std::string settled(const std::string& before = {}) {
        drawn(before);
        return drawn();
    }

    // Plants 5 by 6 groups of 256 blades, 7680 in all, around a post at the origin. Level and
    // distances are set before the grass comes and must hold for it.
    void meadow(bool instancing = true) {
        draw_off_screen(400, 240);
        Device::current().graphics.instancing = instancing;
        box({0, -0.5f, 0}, {60, 1, 60}, {0.2f, 0.34f, 0.14f, 1});
        box({0, 0.5f, 0}, {0.3f, 1, 0.3f}, {0.85f, 0.3f, 0.2f, 1});
        look({0, 2.8f, -3}, {0, 0, 1.2f});
        lua("grass:SetCullingDistance(1.5, 5.5)");
        std::vector<Json> groups;
        for (float x = -4; x <= 4; x += 2) {
            for (float z = -2; z <= 8; z += 2) groups.push_back(group(x, z, 256));
        }
        lua("grass.showLevel = GrassGPUManager.ShowLevel.mid");
        plant(groups);
        frame();
    }

private:
    std::mt19937 dice_{1};
    Ref<SceneObject> planted_;
};

TEST_F(Grass, GroupsFollowTheBandsAroundTheRoleAndTheView) {
    look({0, 2, -5}, {0, 2, 0});
    // Bands are measured to the edge of a group, 2 before its centre: 16.9 gives 14.9, inside the
    // near band of 15, and 17.1 gives 15.1, outside. 32.1 gives 30.1, so it appears once the far
    // limit is 31. The group at -12 is behind the camera. Of 600 blades 512 are drawn near, and of
    // 300 only 256 farther off.
    plant({group(0, 16.9f, 600), group(0, 17.1f, 300), group(0, 32.1f, 7), group(0, -12, 9)});
    EXPECT_EQ(drawn(), "Normal 512, Detail 256");

    // What appears is there at once; a change of band takes a frame.
    EXPECT_EQ(drawn("grass:SetCullingDistance(15, 31)"), "Normal 512, Detail 256, Detail 7");
    // From 1 the second group's edge is 14.1 away and belongs to the near band, but this frame
    // still shows the old one.
    EXPECT_EQ(drawn("hero.position = Vector3(0, 0, 1)"), "Normal 512, Detail 256, Detail 7");
    EXPECT_EQ(drawn(), "Normal 512, Normal 300, Detail 7");
    EXPECT_EQ(shader_globals().get<Vector4>("_RolePosition"), Vector4(0, 0, 1, 0));

    // Measured from the camera at -5, both groups are in the far band, and the one at 32.1 is
    // beyond 31 and goes.
    EXPECT_EQ(settled("grass.showLevel = GrassGPUManager.ShowLevel.low "
                      "grass:SetCullGroupBindIsMainCamera(true)"),
              "Detail 64, Detail 64");
    EXPECT_EQ(settled("grass:SetCullGroupBindIsMainCamera(false)"),
              "Normal 128, Normal 128, Detail 7");

    // The camera turns to the group at -12. The two near groups were already shown and stay, while
    // the far one is dropped as soon as it is out of view.
    look({0, 2, -5}, {0, 2, -9});
    EXPECT_EQ(settled(), "Normal 128, Normal 128, Normal 9")
        << "near grass stays behind one's back";
    EXPECT_EQ(settled("hero.position = Vector3(0, 0, -99)"), "") << "but not for good";
    // The groups ahead of the role are near again but out of view, and having gone they do not
    // return unseen.
    EXPECT_EQ(settled("hero.position = Vector3(0, 0, 0)"), "Normal 9");
}

TEST_F(Grass, WhatIsSetBeforeOrAfterItHasComeHoldsAtOnce) {
    look({0, 2, -5}, {0, 2, 0});
    lua("grass.MainCamera = eye grass:SetCullGroupBindIsMainCamera(true)");
    plant({group(0, 16.9f, 600)});
    // The role at 0 would have the edge at 14.9 and so a normal draw. From the camera at -5 it is
    // about 20.
    EXPECT_EQ(drawn(), "Detail 256") << "from the camera, which is farther away than the role";
    EXPECT_EQ(drawn("grass.showLevel = GrassGPUManager.ShowLevel.low"), "Detail 64");
    EXPECT_EQ(drawn("grass.bRenderAll = true"), "Normal 128");
    EXPECT_EQ(drawn("grass.showLevel = GrassGPUManager.ShowLevel.mid"), "Normal 256");
}

TEST_F(Grass, HidesWithItsManager) {
    plant({group(0, 0, 3)});
    EXPECT_EQ(drawn(), "Normal 3");
    EXPECT_EQ(drawn("grass.enabled = false"), "");
    EXPECT_EQ(drawn("grass.enabled = true"), "Normal 3");
}

TEST_F(Grass, ACutsceneSeesAllOfItUntilItEnds) {
    plant({group(0, 0, 3), group(0, 20, 400), group(0, -99, 5)});
    expose("story", SceneObject::create()->add_component<Camera>());
    const std::string all = "Normal 3, Normal 400, Normal 5";
    // Taking the story camera away with nil does not end its part: with `bRenderAll` on, the list
    // comes twice, once for the main camera and once for the story's.
    EXPECT_EQ(settled("grass:SetStoryCamera(story) grass:SetStoryCamera(nil)"),
              "Normal 3, Detail 256");
    EXPECT_EQ(drawn("grass.bRenderAll = true"), all + ", " + all);
    EXPECT_EQ(settled("hero.position = Vector3(0, 0, 20)"), all + ", " + all);
    expose("next", SceneObject::create()->add_component<Camera>());
    EXPECT_EQ(drawn("story.enabled = false grass:SetStoryCamera(next)"), all + ", " + all)
        << "the next shot has it too";
    // The role's move to 20 shows only now: the group of 400 is near, the group of 3 is 18 from
    // its edge, and a single camera draws.
    EXPECT_EQ(drawn("grass.bRenderAll = false"), "Normal 400, Detail 3");
}

TEST_F(Grass, LeavesBothCamerasWhenReplacedOrEnded) {
    expose("story", SceneObject::create()->add_component<Camera>());
    lua("grass:SetStoryCamera(story) grass.bRenderAll = true");
    plant({group(0, 0, 3)});
    EXPECT_EQ(drawn(), "Normal 3, Normal 3");
    // If the old draws stayed on either camera, the 3 blades would be listed beside the 4.
    plant({group(0, 0, 4)});
    EXPECT_EQ(drawn(), "Normal 4, Normal 4");
    EXPECT_EQ(settled("Engine.SceneObject.Destroy(grass.object)"), "");
}

TEST_F(Grass, AWrongGroupCostsOnlyItself) {
    std::vector<Json> groups(6, group(0, 0, 5));
    // The group has five matrices, so a count of 500 draws five, while the count of 2 in the last
    // group is kept. The negative count and the indices without a mesh drop their groups.
    groups[0]["count"] = 500;
    groups[1]["count"] = -1;
    groups[2]["assetIndex"] = 1;
    groups[3]["assetIndex"] = 2;
    groups[4]["assetIndex"] = -1;
    groups[5]["count"] = 2;
    plant(groups);
    EXPECT_EQ(drawn(), "Normal 5, Normal 2");
}

TEST_F(Grass, BendsAroundTheHero) {
    meadow();
    EXPECT_TRUE(shows("grass"));
}

TEST_F(Grass, GrowsWithoutInstancingToo) {
    meadow(false);
    // The test sets only the device's ability; the manager takes its own flag from that.
    EXPECT_EQ(lua("grass.supportInstancing"), "false");
    EXPECT_TRUE(shows("grass_without_instancing"));
}

TEST_F(Grass, ASteadyFrameWithSkiesMirrorsAndAWatcherAllocatesNothing) {
    if (!allocations_are_counted()) GTEST_SKIP();
    Bundle* const skies = sample_bundle("world/sky");
    copy(skies->load<SceneObject>("sky"));
    // The sample's camera takes the place of the fixture's. It needs the tag and the name `eye`,
    // because `plant()` passes `eye` to the script.
    destroy_now(&eye->object());
    eye = copy(skies->load<SceneObject>("environment"))->component_in_children<Camera>();
    eye->object().set_tag("MainCamera");
    expose("eye", eye.get());
    look({0, 2.2f, -5.5f}, {0, 0, 0});
    plant({group(0, 0, 3), group(0, 20, 3)});
    box({}, Vector3(1), {}, "Scene/Mirror")->object().add_component<VReflection>();
    box({}, Vector3(1), {}, "Scene/Water")->object().add_component<FadeOutPlanarReflection>();
    Aoi& aoi = Aoi::Instance();
    aoi.SetEnable(true);
    for (int i = 0; i < 9; ++i) aoi.AddEntity(i == 0, AoiType::NPC, i, {i * 5, 0});
    const auto play = [&] {
        for (int i = 0; i < 5; ++i) {
            hero->translate({0.01f, 0, 0});
            aoi.OnUpdate();
            frame();
        }
    };
    // A first run lets buffers and caches reach their size, so the second counts steady frames
    // alone.
    play();
    EXPECT_EQ(allocations_of(play), 0);
}

}  // namespace
}  // namespace client
