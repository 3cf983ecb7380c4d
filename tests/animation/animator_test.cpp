/*
 * Poses a small figure with states of a controller and checks it after exact amounts of time. A
 * test plays or fades a state, lets frames pass or calls step(0) to pose it with no time passing,
 * and compares pose(), the x of hip and arm, with numbers worked out by hand. walk takes the hip
 * from 0 to 8 in one second and loops, wave takes the arm from 0 to 4 in one second, and what no
 * state drives rests at -1 and -2.
 */
#include "core/pools/scene_object_pool.h"
#include "engine/content/unused_assets.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/commands/recorder.h"
#include "engine/graphics/commands/screen_copy.h"
#include "engine/graphics/meshes/renderer.h"
#include "script/lua_script_mgr.h"
#include "tests/animation/animation_fixture.h"

using namespace engine;
using namespace testing;

namespace {

using Animators = AnimationTest;

TEST_F(Animators, LoopOrHoldWhileTheirTimeRunsOn) {
    Animator* animator = add_animator();
    frames(5, 0.25);
    EXPECT_THAT(pose(), Shows(2, -2));
    EXPECT_EQ(animator->state().normalized_time, 1.25f);

    EXPECT_FALSE(animator->play("fly"));
    EXPECT_FALSE(animator->play("walk", 2));
    // The third argument is a share of the length. From 0.5, one second at speed 2 adds the whole
    // two seconds of jump, so the time reads 1.5 while the pose holds at the end, 30.
    animator->play("jump", 0, 0.5f);
    animator->set_speed(2);
    frames(4, 0.25);
    EXPECT_THAT(pose(), Shows(30, -2));
    EXPECT_EQ(animator->normalized_time(), 1.5f);

    animator->play("");
    animator->step(0);
    EXPECT_THAT(pose(), Shows(10, -2));

    animator->play("wave", 0, 0.5f);
    animator->set_speed(0);
    frame();
    arm.set_local_position({9, 9, 9});
    frame();
    EXPECT_THAT(pose(), Shows(-1, 2)) << "the hip rests, and the arm is written at speed 0";

    // The speed was 0, so a walk that moves again shows that restart resets the speed too.
    animator->restart();
    frame(0.25);
    EXPECT_THAT(pose(), Shows(2, -2));
}

TEST_F(Animators, FadeWithoutAJump) {
    Animator* animator = add_animator();
    // Unlike in play, the last argument is in seconds: jump starts at 0.5 s and is at 1 of its 2 s
    // after two frames, so the hip is midway between 4 and 20.
    animator->cross_fade("jump", 1, 0, 0.5f);
    frames(2, 0.25);
    EXPECT_THAT(pose(), Shows((4 + 20) / 2, -2));
    EXPECT_EQ(animator->state().name, "walk");
    EXPECT_EQ(animator->next_state().normalized_time, 0.5f);

    // A fade that is broken off leaves its last mix as a fixed pose. The hip starts from 12, and
    // half way through the new fade it is midway to its rest at -1, which is 5.5.
    animator->cross_fade("wave", 0.5f);
    animator->step(0);
    EXPECT_THAT(pose(), Shows(12, -2));
    frame(0.25);
    EXPECT_THAT(pose(), Shows((12 - 1) / 2.0, (-2 + 1) / 2.0));

    animator->cross_fade("walk", 0.5f);
    animator->step(0);
    EXPECT_THAT(pose(), Shows(5.5, -0.5));
    frames(2, 0.25);
    EXPECT_FALSE(animator->fading());
    EXPECT_THAT(pose(), Shows(4, -2));
}

TEST_F(Animators, LetHigherLayersOverrideWhatTheyDrive) {
    Animator* animator = add_animator();
    animator->cross_fade("greet", 0.5f);
    frame(0.25);
    EXPECT_THAT(pose(), Shows(2, (-2 + 1) / 2.0));

    // greet has reached half its weight when this fade begins, and half of that is left after 0.25
    // s, hence the quarter.
    animator->cross_fade("null", 0.5f, 1);
    frame(0.25);
    EXPECT_THAT(pose(), Shows(4, -2 * 0.75 + 1 * 0.25)) << "the walk below doesn't stand still";

    animator->play("jump", 1);
    frame(0.25);
    EXPECT_THAT(pose(), Shows(12.5, -2));
    EXPECT_EQ(animator->state(0).name, "walk");
}

TEST_F(Animators, AllSeeAnOverrideAtOnce) {
    Animator* animator = figure->add_component<Animator>();
    // The copy made next shares this controller. The pool holds only the copy, so a clip given to
    // the pool reaches the figure through the controller alone.
    animator->set_controller(make<OverrideController>(*controller()));
    SceneObject* spare = copy(figure);
    client::SceneObjectPool pool([](SceneObject*) {}, 10);
    pool.AddCache("figure", spare);
    animator->play("late");
    frame(0.25);
    EXPECT_THAT(pose(), Shows(-1, -2));

    Bundle* late = open({{"late.clip.json", R"({"tracks": [{"path": "hip/arm", "property": "scale",
        "times": [0, 1], "values": [1, 1, 1, 5, 1, 1]}]})"}});
    pool.AddAnimClipToAllPoolObject("figure", late->load<AnimationClip>("late"));
    late->unload(false);
    set->unload(false);
    unload_unused_assets();
    frame(0.25);
    // The clip starts at its own beginning when it arrives: 1 + 4 * 0.25 = 2, although the state
    // was already played for 0.25 s without it.
    EXPECT_EQ(arm.local_scale().x, 2);
    EXPECT_EQ(animator->controller()->clips().back()->name(), "late");

    animator->play("walk");
    frame(0.25);
    EXPECT_EQ(arm.local_scale().x, 1);
    EXPECT_THAT(pose(), Shows(2, -2));
}

TEST_F(Animators, TakeAnotherControllerAfterAClipCame) {
    Animator* animator = add_animator();
    auto* own = make<OverrideController>(*controller());
    animator->set_controller(own);
    frame(0.25);
    own->set_override("late_tmp", open({{"late.clip.json", R"({"tracks": [
        {"path": "hip", "property": "scale", "times": [0], "values": [5, 5, 5]}]})"}})
                                      ->load<AnimationClip>("late"));
    // No frame has run since the override came, and none runs before the checks: the change of
    // controller itself has to leave the figure at rest.
    animator->set_controller(controller());
    EXPECT_THAT(pose(), Shows(-1, -2));
    EXPECT_EQ(hip.local_scale(), Vector3(1));
}

TEST_F(Animators, FindNewBonesWhenRebound) {
    Animator* animator = add_animator();
    animator->play("wave");
    destroy_now(&arm.object());
    frame(0.25);
    Transform& new_arm = child(hip, "arm");
    // The new arm is found by its name, and the clock goes on: 0.25 + 0.25 s of wave give 2.
    animator->rebind();
    frame(0.25);
    EXPECT_EQ(new_arm.local_position().x, 2);
}

class SeenAnimators : public AnimationTest {
protected:
    SeenAnimators() {
        Recorder::install();
        figure->transform().set_position({0, 0, 50});
        figure->add_component<MeshFilter>()->set_mesh(screen_quad());
        figure->add_component<MeshRenderer>()->set_shared_material(plain_copy());
    }
    // The event belongs to all cameras and the listener writes into this fixture, so it has to go
    // before the fixture does.
    ~SeenAnimators() override { Camera::on_before_render().remove(listener); }

    Camera* camera = SceneObject::create("camera")->add_component<Camera>();
    Vector2 drawn{0};
    const int listener = Camera::on_before_render().add([this](Camera&) { drawn = pose(); });
};

TEST_F(SeenAnimators, KeepTheirClockWhileCulled) {
    add_animator()->culling = Animator::Culling::kCullTransforms;
    frames(2, 0.125);
    EXPECT_THAT(drawn, Shows(2, -2));
    // Being out of sight counts one frame late: the first frame still poses the figure at 0.375 s,
    // which is 3, and the next two move only the clock.
    camera->transform().set_euler_angles({0, 180, 0});
    frames(3, 0.125);
    EXPECT_THAT(pose(), Shows(3, -2));
    camera->transform().set_euler_angles({0, 0, 0});
    // The clock is at 0.75 s now, and the pose has to catch up before this very frame is drawn.
    frame(0.125);
    EXPECT_THAT(drawn, Shows(6, -2));
    frame(0.125);
    EXPECT_THAT(drawn, Shows(7, -2));
}

TEST_F(SeenAnimators, AreNeverDrawnUnposed) {
    Animator* animator = add_animator();
    animator->play("jump");
    camera->render();
    EXPECT_THAT(drawn, Shows(10, -2));
}

TEST_F(Animators, ObeyScripts) {
    expose("animator", add_animator());
    lua("animator.controller = Engine.OverrideController.New(animator.controller) "
        "animator.controller:SetOverride('walk', animator.controller.clips[2]) "
        "animator:CrossFade('wave', 0.5) animator:Step(0.25)");
    // walk itself lasts one second, so the length of 2 comes from the clip that replaces it.
    EXPECT_EQ(lua("animator:IsFading(), animator:State().length, animator:NextState().name"),
              "true, 2, wave");
}

}  // namespace
