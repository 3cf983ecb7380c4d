// What moves by itself: `HUDText`, `UIFollowTarget`, `ScrollUVHelper`.
#include "engine/application/time.h"
#include "engine/graphics/cameras/camera.h"
#include "tests/ui_panels/plain_pictures_fixture.h"
#include "ui/framework/panels/scroll_uv_helper.h"
#include "ui/framework/panels/ui_follow_target.h"
#include "ui/toolkit/sprites/ui_sprite.h"

namespace client {
namespace {

using testing::IsEmpty;

// The script global `ends` counts the calls of `count`, so a test can tell an animation that ended
// from one that was only stopped or replaced. `line(t0, v0, t1, v1)` is a straight curve. A frame
// lasts 1/64 s, so `frames(64)` is one second.
class Hud : public PlainPicturesTest {
public:
    // `number` is already made when this body runs, although it is declared further down, because
    // member initializers come before the constructor's body.
    Hud() {
        expose("number", &number->object());
        lua("ends = 0  function count() ends = ends + 1 end  line = Engine.Curve.Linear");
        forget_log();
    }
    UIWidget* number = add<UIWidget>(nullptr, {10, 20});

    // Rounded, so that the tests can compare whole numbers without float residue.
    Vector3 place() const { return glm::round(number->transform().local_position()); }
};

TEST_F(Hud, RunsOnRealTimeAndEndsOnceAfterItsLastPose) {
    // With game time standing still, only an animation that runs on real time can move at all.
    engine::Time::set_scale(0);
    // A scale other than 1 shows that the curve sets the scale and doesn't multiply it: a quarter
    // of the way it is 1.25, not 3.75.
    number->transform().set_local_scale(Vector3(3));
    lua("hud = HUDText.begin(number, 1, nil, line(0, 0, 1, 100), line(0, 1, 1, 2), "
        "line(0, 1, 1, -1), count)");
    // 16 frames are a quarter of the second: y is 20 + 25, and the alpha is 1 - 2 * 0.25 = 0.5.
    frames(16);
    EXPECT_EQ(place(), Vector3(10, 45, 0));
    EXPECT_FLOAT_EQ(number->alpha(), 0.5f);
    EXPECT_FLOAT_EQ(number->transform().local_scale().x, 1.25f);
    // Frame 65 is just past the end. The last pose stands, with the curve's alpha of -1 held at 0,
    // but the end function has not been called yet.
    frames(49);
    EXPECT_EQ(place(), Vector3(10, 120, 0));
    EXPECT_EQ(number->alpha(), 0);
    EXPECT_EQ(lua("ends"), "0");
    frames(9);
    EXPECT_EQ(lua("ends"), "1");

    // Restart puts the first pose in place at once, without waiting for a frame. Of the two
    // restarts here only one may count an end, since the first is stopped on its way.
    lua("hud:Restart()");
    EXPECT_EQ(place(), Vector3(10, 20, 0));
    lua("hud:stop()");
    frames(80);
    lua("hud:Restart()");
    frames(80);
    EXPECT_EQ(lua("ends"), "2");
    // 0/0 is NaN, which no comparison with a running time would ever reach; such an animation
    // still has to end, and within a few frames.
    lua("HUDText.begin(number, 0/0, nil, nil, nil, nil, count)");
    frames(3);
    EXPECT_EQ(lua("ends"), "3");
}

TEST_F(Hud, TheLongFormsTurnAndZoom) {
    Camera* const lens = add<Camera>(number);
    // The camera is there only for its size to be changed; the zoom has to reach it although it is
    // disabled.
    lens->set_enabled(false);
    // `at` gives a constant curve, so that one frame is enough to see each value. The quarter turn
    // about y carries the x offset of 8 over to z as -8.
    lua("local function at(v) return line(0, v, 1, v) end "
        "HUDText.begin(number, 1, at(8), nil, nil, nil, nil, nil, at(30), nil, at(2), nil)"
        ".rotateYAngle = 90");
    frame();
    EXPECT_EQ(place(), Vector3(10, 20, -8));
    EXPECT_NEAR(number->transform().local_euler_angles().z, 30, 0.01);
    EXPECT_EQ(lens->orthographic_size(), 7);
}

TEST_F(Hud, ANewAnimationBlendsFromTheRunningOneAroundTheSameOrigin) {
    lua("HUDText.begin(number, 3, line(0, 0, 3, 300), nil, nil, nil, count).lerp = 0.5");
    frames(64);
    // This begins while the number stands at x = 110. It must still count from 10, or each new
    // animation would carry the widget further away.
    lua("HUDText.begin(number, 2, line(0, 0, 2, 0), nil, nil, nil, nil)");
    frames(32);
    EXPECT_EQ(place().x, 10 + 200 / 2);  // the old one at 2 s, with half its weight
    // One second into the new animation the old one has no weight left, and the new curve is 0
    // throughout. The replaced animation never calls its end function, which the last check of
    // `ends` confirms.
    frames(32);
    EXPECT_EQ(place().x, 10);

    // A form with a camera's curve ends a blend.
    lua("HUDText.begin(number, 2, line(0, 50, 2, 50), nil, nil, nil, nil) "
        "HUDText.begin(number, 2, line(0, 70, 2, 70), nil, nil, nil)");
    frame();
    // 10 + 70: nothing of the curve at 50 is mixed in.
    EXPECT_EQ(place().x, 80);
    EXPECT_EQ(lua("ends"), "0");
}

TEST_F(Hud, AnEndFunctionMayEndOthersAndBeginTheNext) {
    // All three last 0.1 s, about 6.4 frames, and so are due together. The first one's end
    // function changes the set of running animations while the others are waiting for their turn.
    lua(R"(
        local gone, last = Engine.SceneObject.New("gone"), Engine.SceneObject.New("last")
        HUDText.begin(number, 0.1, nil, nil, nil, nil, function()
            Engine.SceneObject.DestroyNow(gone)
            HUDText.begin(number, 0.1, line(0, 0, 0.1, 5), nil, nil, nil, count)
        end)
        HUDText.begin(gone, 0.1, nil, nil, nil, nil, count)
        HUDText.begin(last, 0.1, nil, nil, nil, nil, count))");
    frames(8);
    // Only `last` has counted: `gone` was destroyed before its end, and the animation begun by the
    // end function is still running.
    EXPECT_EQ(lua("ends"), "1");
    frames(9);
    EXPECT_EQ(lua("ends"), "2");
    EXPECT_EQ(place().x, 15);
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Hud, AFollowerStandsOverItsTargetHidesBehindTheCameraAndEndsAfterIt) {
    Camera* const eye = SceneObject::create()->add_component<Camera>();
    eye->object().set_tag("MainCamera");
    eye->set_field_of_view(90);
    eye->transform().set_position({700, 0, 700});
    Transform& head = SceneObject::create()->transform();
    head.set_position({705, 2.5f, 710});
    const Ref<SceneObject> plate = WDGTTools::AddChild(&root->object());
    UIFollowTarget::Create(&plate->transform(), &head);
    plate->component<UIFollowTarget>()->delayTime = 0.5f;
    frame();
    // With a view of 90 degrees, half the height at depth 10 is 10 units, shown on 360 units of
    // the interface. The head is 5 to the right and 2.5 up, which gives 180 and 90.
    EXPECT_EQ(glm::round(plate->transform().local_position()), Vector3(180, 90, 0));
    eye->set_viewport({0, 0, 0.5f, 1});
    frame();
    // The left half of the screen has its middle at -320, and -320 + 180 = -140.
    EXPECT_EQ(glm::round(plate->transform().local_position()), Vector3(-140, 90, 0));

    Camera* const other = SceneObject::create()->add_component<Camera>();
    other->set_field_of_view(90);
    other->transform().set_position(head.position() - Vector3(0, 0, 5));
    SceneObject* const second = WDGTTools::AddChild(&root->object());
    UIFollowTarget::Create(&second->transform(), &head);
    second->component<UIFollowTarget>()->gameCamera = other;
    frame();
    EXPECT_EQ(glm::round(second->transform().local_position()), Vector3(0));
    EXPECT_EQ(glm::round(plate->transform().local_position()), Vector3(180, 90, 0));
    engine::destroy_now(second);

    // The head is now at z 690, behind the eye at 700. Its projection would be meaningless there,
    // so the plate is moved far out of sight.
    head.set_position({705, 2.5f, 690});
    frame();
    EXPECT_NEAR(plate->transform().position().z, -100000, 1);

    engine::destroy_now(&head.object());
    // `delayTime` of 0.5 s is 32 frames: the plate outlives its target by that long and then
    // destroys itself, which empties the `Ref`.
    frames(32);
    EXPECT_TRUE(plate);
    frames(3);
    EXPECT_FALSE(plate);
}

TEST_F(Hud, AShineStreamsByAndIsAsFullAsItsBar) {
    auto* const bar = add<UISprite>();
    auto* const shine = add<UITexture>(bar);
    shine->set_uvRect({0.3f, 0, 2, 1});
    bar->set_fillAmount(0.3f);
    bar->object().add_component<ScrollUVHelper>()->speedY = 0.5f;
    frames(64);
    // After one second x is 0.1 and not 0.4, so the rectangle's first x of 0.3 is not kept, while
    // its width is.
    EXPECT_NEAR(shine->uvRect().x, 0.1f, 0.001f);
    EXPECT_EQ(shine->uvRect().y, 0.5f);
    EXPECT_EQ(shine->uvRect().width, 2);
    EXPECT_EQ(shine->fillAmount(), 0.3f);

    // One frame of thirty days. At 0.1 a second the way is about 259200, where neighbouring floats
    // are 1/64 apart; a step of 0.1/64 added to such a sum would be lost.
    frame(30 * 24 * 3600);
    const float days_later = shine->uvRect().x;
    frames(64);
    EXPECT_NEAR(shine->uvRect().x - days_later, 0.1f, 0.001f);
}

}  // namespace
}  // namespace client
