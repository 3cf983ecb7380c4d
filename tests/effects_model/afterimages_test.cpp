/*
 * Checks the see-through copies a walking model leaves behind: a skill's row that fades together,
 * and a motion's trail that fades one by one. The fixture drives the model from Lua in steps of
 * one unit and an eighth of a second, then reads position, alpha and pose straight from the skins
 * in the scene. Because those skins come sorted by x, the expected lists run from left to right.
 * The last two tests cover hiding, and what a copy takes over from a model that carries other
 * things.
 */
#include "effects/model/afterimages.h"

#include "engine/animation/animator.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/scene/scene.h"
#include "tests/effects/effects_fixture.h"

namespace client {
namespace {

using engine::SkinnedMeshRenderer;
using testing::FloatNear;
using testing::IsEmpty;
using testing::Pointwise;

class Ghosts : public EffectsTest {
protected:
    Ghosts() {
        make("m", "hero()");
        lua("m:SetAnimation('walk', Wrap.Loop, Fade.False, 0) white = Color(1, 1, 1, 1)");
        frame(0.125);
    }

    // The skins that are seen through, by their x.
    static std::vector<SkinnedMeshRenderer*> ghosts(bool also_cached = false) {
        auto skins = engine::Scene::components<SkinnedMeshRenderer>();
        std::erase_if(skins, [&](SkinnedMeshRenderer* skin) {
            // A skin kept for reuse is still a component of the scene but missing from
            // Renderer::all(), so also_cached skips just that test. The queue limit of 3000 leaves
            // out the model's own opaque skin.
            const bool seen = std::ranges::count(engine::Renderer::all(), skin) > 0;
            return !(also_cached || seen) || skin->shared_material()->queue() < 3000;
        });
        std::ranges::sort(skins, {}, [](auto* skin) { return skin->transform().position().x; });
        return skins;
    }
    template <typename Read>
    static std::vector<float> each(Read read) {
        std::vector<float> values;
        for (SkinnedMeshRenderer* ghost : ghosts()) values.push_back(read(*ghost));
        return values;
    }
    static float x(SkinnedMeshRenderer& ghost) { return ghost.transform().position().x; }
    static float alpha(SkinnedMeshRenderer& ghost) {
        return ghost.shared_material()->get<engine::Color>("_Color").a;
    }
    static float pose(SkinnedMeshRenderer& ghost) {
        return ghost.object().component<engine::Animator>()->normalized_time();
    }
    static auto near(std::vector<float> values) { return Pointwise(FloatNear(0.001f), values); }

    void walk(int steps) {
        for (int i = 0; i < steps; ++i) {
            lua("m:SetPositionByDistance(Vector3(1, 0, 0))");
            frame(0.125);
        }
    }
};

TEST_F(Ghosts, OfASkillStandInARowAndFadeTogether) {
    lua("m:SetRotateByEuler(Vector3(0, 90, 0)) m:OpenSkillGhost(0.75, 3, 2, 1, 0.25, 5)");
    walk(2);
    // The turn by 90 degrees makes the row run along x. The model has walked on meanwhile, yet the
    // places stay multiples of 5 from where the skill began.
    EXPECT_THAT(each(x), near({5, 10}));
    walk(5);
    EXPECT_THAT(each(x), near({5, 10, 15}));
    EXPECT_THAT(each(pose), near({0.2f, 0.4f, 0.6f}));
    EXPECT_THAT(each(alpha), near({0.75, 0.75, 0.75}));
    walk(2);
    // Nine steps are 1.125 s. That fits a wait of 1 s and then a loss of 2 a second: 0.75 - 2 *
    // 0.125 = 0.5, the same for all three although the third appeared later.
    EXPECT_THAT(each(alpha), near({0.5, 0.5, 0.5}));
    walk(7);
    EXPECT_THAT(ghosts(), IsEmpty());

    lua("m:OpenSkillGhost(0.75, 3, 2, 1, 0, 5)");
    walk(3);
    EXPECT_THAT(each(alpha), near({0.75, 0.75, 0.75}));
    EXPECT_EQ(ghosts(true).size(), 3u) << "they are used again";
}

TEST_F(Ghosts, OfAMotionStayBehindAndFadeOneByOne) {
    lua("m:OpenMotionGhost(true, white, 0.125, 3.9, 1.5)");
    walk(4);
    EXPECT_THAT(ghosts(), IsEmpty());
    walk(16);
    // One ghost per 0.125 s step stays where the model stood, the newest at 20 with full alpha and
    // each older one a quarter fainter.
    EXPECT_THAT(each(x), near({17, 18, 19, 20}));
    EXPECT_THAT(each(alpha), near({0.25, 0.5, 0.75, 1}));
    EXPECT_EQ(ghosts(true).size(), 4u);

    lua("m:CloseMotionGhost()");
    walk(2);
    EXPECT_THAT(each(alpha), near({0.25, 0.5}));
    // Taken while a ghost is still visible. The Ref doesn't keep the material alive, which the
    // last check relies on.
    const engine::Ref<engine::Material> material = ghosts()[0]->shared_material();
    walk(10);
    EXPECT_FALSE(model("m").GetInstanceObj()->component<MotionGhost2>()->enabled());

    lua("m:Destroy()");
    frame();
    EXPECT_THAT(ghosts(true), IsEmpty());
    EXPECT_FALSE(material);
}

TEST_F(Ghosts, AreHiddenWithTheirModel) {
    lua("m:OpenMotionGhost(true, white, 0.125, 3, 1.5)");
    walk(7);
    ASSERT_EQ(ghosts().size(), 3u);
    lua("m:SetHideObject(true)");
    EXPECT_THAT(ghosts(), IsEmpty());
    walk(2);
    EXPECT_THAT(ghosts(), IsEmpty());
    lua("m:SetHideObject(false)");
    EXPECT_THAT(ghosts(), IsEmpty()) << "those of long ago";
    walk(2);
    EXPECT_EQ(ghosts().size(), 2u);
}

TEST_F(Ghosts, OfAChangedModelCarryNothingAndStandStill) {
    preload("shrine_ring");
    lua("m:ChangeElement(parts(nil, 'hero_coat2'), tell('changed'))");
    wait_for("changed");
    engine::SceneObject::create("wing")->transform().set_parent(
        model("m").GetBoneByName("Bip_Head"));
    lua(R"(ring = attach(m, 'shrine_ring', Stick.UserBone) m:OpenWeaponTrail() m:SetBlinkEffect(9, 6)
           m:SetAnimation('walk', Wrap.Loop, Fade.False, 0) m:AddHeadLookController(Vector3(5, 0, 0))
           m:OpenSkillGhost(0.75, 1, 9, 1, 0, 5))");
    frame();
    ASSERT_EQ(ghosts().size(), 1u);
    engine::SceneObject& ghost = ghosts()[0]->object();
    std::vector<std::string_view> parts;
    std::vector<engine::Matrix4x4> places;
    for (engine::Component* part : ghost.components_in_children<engine::Component>(true)) {
        EXPECT_NE(part->name(), "wing");
        EXPECT_NE(part->name(), object_of("ring").name());
        // Every component's place is stored, but a Transform doesn't count as a part. The trail,
        // blink and head look scripts must not be copied.
        if (!engine::as<engine::Transform>(part)) parts.push_back(part->class_info().name());
        places.push_back(part->transform().local_to_world());
    }
    EXPECT_THAT(parts, testing::UnorderedElementsAre("Animator", "SkinnedMeshRenderer"));
    walk(3);
    // The index relies on both calls listing the components in the same order.
    for (std::size_t i = 0; auto* part : ghost.components_in_children<engine::Component>(true)) {
        EXPECT_TRUE(part->transform().local_to_world() == places[i++]) << part->name();
    }
    EXPECT_THAT(errors(), IsEmpty());
}

}  // namespace
}  // namespace client
