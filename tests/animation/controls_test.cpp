/*
 * Checks the interface controls and script calls that start animations or wait for them. The
 * controls run once on an Animator and once on an Animation, with the same expected poses, so both
 * players must turn round, finish and restart alike. A control is triggered by a message, a method
 * or a toggle, frames pass, and then the pose, the callbacks and the active state of the figure
 * are compared.
 */
#include "core/z_client_proxy.h"
#include "engine/application/time.h"
#include "script/lua_script_mgr.h"
#include "tests/animation/animation_fixture.h"
#include "ui/toolkit/controls/feedback/active_animation.h"
#include "ui/toolkit/controls/feedback/ui_play_animation.h"
#include "ui/toolkit/controls/layout/ui_anchor.h"
#include "ui/toolkit/controls/selection/ui_toggle.h"

using namespace client;
using namespace engine;
using namespace testing;

namespace {

// All of it holds for both players: "jump" takes the hip from 10 to 30 in two seconds.
class AnimatedControls : public AnimationTest, public WithParamInterface<bool> {
protected:
    AnimatedControls() {
        if (GetParam()) {
            animator = add_animator();
            animator->play("jump");
        } else {
            animation = figure->add_component<Animation>();
            animation->set_clip(clip("jump"));
        }
        // Game time stands still from here on, while the tests still expect movement: the controls
        // have to go by real time.
        Time::set_scale(0);
    }

    Animator* animator = nullptr;
    Animation* animation = nullptr;
};
INSTANTIATE_TEST_SUITE_P(WithAndWithoutController, AnimatedControls, Bool());

TEST_P(AnimatedControls, APressPlaysAndAReleaseTurnsRound) {
    auto* control = figure->add_component<UIPlayAnimation>();
    control->clipName = "jump";
    control->trigger = UIPlayAnimation::Trigger::OnPress;
    control->disableWhenFinished = UIPlayAnimation::DisableCondition::DisableAfterReverse;
    control->ifDisabledOnPlay = UIPlayAnimation::EnableCondition::EnableThenPlay;
    int finished = 0;
    // The callback counts only if current names this control while it runs.
    EventDelegate::Add(control->onFinished,
                       [&] { finished += UIPlayAnimation::current.get() == control; });

    figure->send_message("OnPress", true);
    frames(3, 0.25);
    EXPECT_THAT(pose(), Shows(17.5, -2));
    // The release turns the animation round where it is. From 0.75 s it runs back to 0.25 s, which
    // is 12.5, and doesn't jump to the end first.
    figure->send_message("OnPress", false);
    frames(2, 0.25);
    EXPECT_THAT(pose(), Shows(12.5, -2));
    frames(2, 0.25);
    EXPECT_THAT(pose(), Shows(10, -2));
    // The forward run was broken off and doesn't count as finished. Only the end of the way back
    // does, and that also deactivates the figure.
    EXPECT_EQ(finished, 1);
    EXPECT_FALSE(figure->active());

    // The figure is inactive now, so the control has to activate it before it can play. It stays
    // active afterwards, because only a reverse run disables it.
    control->PlayForward();
    frames(12, 0.25);
    EXPECT_THAT(pose(), Shows(30, -2));
    EXPECT_EQ(finished, 2);
    EXPECT_TRUE(figure->active());

    control->PlayForward();
    frame(0.25);
    EXPECT_THAT(pose(), Shows(12.5, -2)) << "once more from its start";
}

TEST_P(AnimatedControls, AToggleStartsAtAnEndAndPlaysItsChanges) {
    auto* toggle = SceneObject::create()->add_component<UIToggle>();
    toggle->animator = animator;
    toggle->activeAnimation = animation;
    // A toggle that starts active puts the figure at the end, 30, in its first frame and doesn't
    // play the two seconds in between.
    toggle->startsActive = true;
    frame(0.25);
    EXPECT_THAT(pose(), Shows(30, -2));
    toggle->Set(false);
    frame(0.25);
    EXPECT_THAT(pose(), Shows(27.5, -2));
    // Instant changes have to reach the pose even while the figure is inactive and no frame runs.
    // Activating it later must not start anything again.
    toggle->instantTween = true;
    figure->set_active(false);
    toggle->Set(true);
    toggle->Set(false);
    EXPECT_THAT(pose(), Shows(10, -2));
    figure->set_active(true);
    frames(2, 0.25);
    EXPECT_THAT(pose(), Shows(10, -2));
}

TEST_F(AnimationTest, AnAnchorWaitsForItsObjectsAnimation) {
    auto* animation = figure->add_component<Animation>();
    animation->set_clip(clip("walk"));
    animation->play();
    auto* anchor = figure->add_component<UIAnchor>();
    frames(4, 0.25);
    EXPECT_TRUE(anchor->enabled());
    // The walk has used up its one second by now, but the anchor notices that only in the next
    // frame.
    frame();
    EXPECT_FALSE(anchor->enabled());
}

TEST_F(AnimationTest, ScriptsLoadClipsAndControllersAtOnce) {
    zClientProxy::instance = &SceneObject::create("driver")->transform();
    const auto bytes = tools::pack_bundle(animation_set());
    make_file(package + "/assetbundle/android/set.kessab", std::string(bytes.begin(), bytes.end()));
    expose("animator", figure->add_component<Animator>());
    EXPECT_EQ(lua("SyncResLoader.LoadAnimationClipFromBundle('jump', 'set.kessab').length"), "2");
    // The bundle does hold something called set, but it is no clip, so the script gets nil.
    EXPECT_EQ(lua("SyncResLoader.LoadAnimationClipFromBundle('set', 'set.kessab')"), "nil");
    lua("SyncResLoader.LoadAnimatorFromBundle(animator, 'set.kessab')");
    // The walk of the loaded controller starts by itself: 2.25 s are two rounds and a quarter, and
    // the hip is at 2.
    frames(9, 0.25);
    EXPECT_THAT(pose(), Shows(2, -2));
    lua("SyncResLoader.LoadAnimatorFromBundle(animator, 'none.kessab')");
    EXPECT_EQ(logged("SyncResLoader: LoadAnimatorFromBundle Failed. filePath = none.kessab"), 1);
}

}  // namespace
