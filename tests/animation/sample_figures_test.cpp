/*
 * Checks on the sample models that a pose faces the right way, both alone and when one figure
 * rides another. posed loads the bones and the controller from two bundles and applies one state,
 * and place then reads where a bone is in the world.
 */
#include "model/find_bone.h"
#include "tests/animation/animation_fixture.h"

using namespace client;
using namespace engine;

namespace {

class SampleFigures : public AnimationTest {
protected:
    static Transform& posed(const std::string& name, const char* state, float normalized_time) {
        const std::string path = "model/characters/" + name;
        SceneObject* object =
            copy(sample_bundle(path + "_bone")->load<SceneObject>("characterbase"));
        auto* animator = object->add_component<Animator>();
        animator->set_controller(
            sample_bundle(path + "_anim")->load<AnimatorController>(name + "_anim"));
        EXPECT_TRUE(animator->play(state, 0, normalized_time));
        // With no time passing, this writes the pose at exactly the asked share of the state, so
        // bones can be read without a frame.
        animator->step(0);
        return object->transform();
    }
    // The bone has to exist, as the result of the search is used directly.
    static Vector3 place(const Transform& figure, const char* bone) {
        return find_bone(figure, bone)->position();
    }
};

TEST_F(SampleFigures, FaceTheFrontOfModelsAlsoOnTheSaddle) {
    const Transform& beast = posed("beast", "graze", 0);
    EXPECT_LT(place(beast, "Bip_Head").x, -0.7f);
    EXPECT_LT(place(beast, "Bip_Head").y, 0.6f);

    Transform& hero = posed("hero", "wave", 0.5f);
    // With false the hero keeps his local values and so moves along with the saddle.
    hero.set_parent(find_bone(beast, "Ride"), false);
    hero.set_local_euler_angles({90, 0, 0});
    // The beast faces -x, so hair on the +x side means that the rider looks the same way.
    EXPECT_GT(place(hero, "Bip_Ponytail4").x, 0.2f);
    EXPECT_GT(place(hero, "Bip_Prop1").y, 2.2f);
    EXPECT_GT(place(hero, "Bip_Prop1").z, 0.2f) << "he waves with his right";
}

}  // namespace
