/*
 * Checks the clockwork that tweens share, then the kinds of tween that scripts start. Time moves
 * only by the steps handed to `frame`, so values at a given moment can be worked out exactly. The
 * middle tests deal with what listeners may do while a tween reports its end: start it again, call
 * another tween's end, destroy a third or call themselves.
 */
#include "engine/application/time.h"
#include "engine/graphics/cameras/camera.h"
#include "tests/support/ui_fixture.h"
#include "ui/toolkit/controls/tweens/tween_scale.h"
#include "ui/toolkit/ui_widget.h"

namespace client {
namespace {

using namespace testing;
using Tweens = UiTest;

// The new object has scale 1, so the value runs from 1 to 2 and its part above 1 is the progress.
TweenScale* grow(float duration = 1) {
    return TweenScale::Begin(SceneObject::create(), duration, Vector3(2));
}

TEST_F(Tweens, StepByStyle) {
    using Style = UITweener::Style;
    // The numbers are progress in eighths: a step of 0.25 s in a run of 2/3 s is 3/8. The third
    // step would reach 9, where Once stays at 8, Loop goes on at 1 and PingPong turns back to 7.
    // The delay is given in durations, here 1/3 s; it is over by the second step, which only
    // starts the clock, so movement shows in the third.
    const std::tuple<Style, float, std::array<float, 6>> cases[]{
        {Style::Once, 0, {3, 6, 8, 8, 8, 8}},
        {Style::Once, 0.5f, {0, 0, 3, 6, 8, 8}},
        {Style::Loop, 0, {3, 6, 1, 4, 7, 2}},
        {Style::PingPong, 0, {3, 6, 7, 4, 1, 2}}};
    // Tweens have to run on while the game's time stands still.
    engine::Time::set_scale(0);
    for (const auto& [style, delay, eighths] : cases) {
        TweenScale* const tween = grow(2.0f / 3);
        tween->style = style;
        tween->delay = delay * 2 / 3;
        for (const float eighth : eighths) {
            frame(0.25);
            // The frame has already updated the tweens; a second update within it must not move
            // them further.
            UITweener::UpdateTweener();
            EXPECT_NEAR(tween->value().x, 1 + eighth / 8, 1e-5);
        }
    }
}

TEST_F(Tweens, TellOfTheirEndInOrder) {
    std::string told;
    TweenScale *first = grow(0.1f), *nested = grow(9), *doomed = grow(0.1f);
    for (auto [tween, mark] :
         {std::pair(first, '1'), std::pair(nested, '2'), std::pair(doomed, '3')}) {
        tween->onfinishedDelegate = [&told, mark = mark] { told += mark; };
        tween->onfinishedCallBack = [&told](bool forward) { told += forward ? '>' : '<'; };
    }
    first->AddOnFinished([&] { told += UITweener::current == Ref(first) ? "a" : "?"; });
    // The `true` below makes this listener run once, so the way back adds no second 2.
    first->AddOnFinished(
        [&] {
            nested->OnFinishExcute();
            engine::destroy_now(&doomed->object());
            first->PlayReverse();
        },
        true);
    frame(0.2);
    // Listeners come before the callback. The callback receives the direction as it is by then,
    // already reversed by the listener, hence the '<'. `doomed` would have ended in the same frame
    // but was destroyed first, so its 3 never shows.
    EXPECT_EQ(told, "1a2<");
    frame(0.2);
    EXPECT_EQ(told, "1a2<1a<");
    EXPECT_FALSE(first->enabled());
}

TEST_F(Tweens, AnEndThatCallsItselfIsCutOff) {
    scripts();
    TweenScale* const tween = grow(0.1f);
    // Each call of the end runs this delegate again, so without a limit it would never return.
    tween->onfinishedDelegate = [tween] {
        tween->PlayForward();
        tween->OnFinishExcute();
    };
    frame(0.2);
    EXPECT_EQ(logged("there are infinite loop Possible"), 1);
}

TEST_F(Tweens, ScriptsMoveEverything) {
    expose("widget", add<UIWidget>());
    expose("eye", &camera->object());
    lua(R"(
        thing = widget.cachedSceneObject
        local goal = Engine.SceneObject.New("goal").transform
        goal.position = Vector3.New(8, 0, 0)
        follower = Engine.SceneObject.New("follower")
        TweenTransform.Begin(follower, 0.5, goal).parentWhenFinished = true
        TweenAlpha.Begin(thing, 0.5, 0).onFinishedCallBack = function() ended = widget.alpha end
        TweenPosition.Begin(thing, 0.5, Vector3.New(8, 0, 0)).method = 4
        TweenRotation.Begin(thing, 0.5, Quaternion.New(0, 0, 0.70710678, 0.70710678))
        TweenWidth.Begin(widget, 0.5, 101)
        TweenOrthoSize.Begin(eye, 0.5, 3):UpdateCB(function(value) size = value end)
        local grouped = TweenColor.Begin(thing, 0, Color.New(1, 0, 0, 1))
        grouped.tweenGroup = 1
        assert(widget.color.g == 0 and not grouped.enabled)
        assert(TweenColor.Begin(thing, 0, widget.color) ~= grouped and not TweenColor.Begin(nil, 1, widget.color))
    )");
    frame(0.25);
    // Half the time has passed. The follower is at 4 of 8, but the position with method 4 eases in
    // and is only at 2. The quaternion stands for 90 degrees, so 45 are reached. The width,
    // between 100 and 101, is still the whole number 100.
    EXPECT_EQ(lua("widget.alpha, thing.transform.localPosition.x, widget.width, size,"
                  "math.floor(thing.transform.eulerAngles.z + 0.5), follower.transform.position.x"),
              "0.5, 2, 100, 2, 45, 4");
    // Only now do the ends take effect: the callback sees alpha 0 and the follower becomes a child
    // of its goal.
    frames(2, 0.25);
    EXPECT_EQ(lua("ended, widget.width, follower.transform.parent.name"), "0, 101, goal");
}

}  // namespace
}  // namespace client
