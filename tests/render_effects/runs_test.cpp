// When effects begin and end, and what they draw with meanwhile.

#include "engine/lua/state.h"
#include "render/effects/blurs/motion_blur_screen_effect.h"
#include "render/effects/blurs/motion_blur_screen_effect_origin_ver.h"
#include "render/effects/gray_screen_effect.h"
#include "render/effects/image_effect_manager.h"
#include "render/screens/veilcast.h"
#include "tests/render_effects/screen_effects_fixture.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::FloatNear;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pointwise;

// Checks effects by the draws they issue, not by pixels: which shader and pass ran, into how wide
// a target, and with what values.
class Runs : public ScreenEffectsTest {
public:
    // At this size the widths below read as fractions of the screen: 960 is a half, 480 a quarter,
    // 240 an eighth.
    Runs() : ScreenEffectsTest(false) { Screen::set_size(1920, 1080); }

    // Members are set up before the constructor's body runs, so the recorder is there when the
    // screen is resized.
    Recorder& recorder = Recorder::install();

    // Those of the next frame with a shader whose name has this in it.
    std::vector<Recorder::Record> draws(std::string_view shader, double seconds = kFrameTime) {
        // Clearing leaves only the frame drawn next. Each call of draws, and so of passes, moves
        // time on by one frame, which the tests have to reckon with.
        recorder.clear();
        frame(seconds);
        auto found = recorder.draws();
        std::erase_if(found, [&](auto& draw) { return draw.shader.find(shader) == shader.npos; });
        return found;
    }
    // That value in each frame from now on, until the shader no longer draws.
    std::vector<float> course(std::string_view shader, Property value,
                              double seconds = kFrameTime) {
        std::vector<float> values;
        // An effect without an end stops here, so tests of steady effects expect exactly 100
        // values.
        while (values.size() < 100) {
            const auto found = draws(shader, seconds);
            // The frame that found nothing has gone by too, so the effect is already off when
            // course returns.
            if (found.empty()) break;
            values.push_back(found[0].get<float>(value));
        }
        return values;
    }
    Lines passes(std::string_view shader) {
        Lines names;
        // A pass without a name goes by its shader's, such as Hidden/BrightPassFilterForBloom
        // below.
        for (const auto& draw : draws(shader)) {
            names.push_back((draw.pass.empty() ? draw.shader : draw.pass) + " " +
                            std::to_string(draw.targets.color->width()));
        }
        return names;
    }
};

// Matches the shader of the second ring as well, since draws looks for a part of the name.
constexpr std::string_view kRing = "ScreenDistortionEffect";

TEST_F(Runs, GrayPulsesSwellAndEnd) {
    lua("fx.FadeInGrayScreenEffect(1, 0.8, true)");
    // 0.566 is 0.8 times the sine of 45 degrees: the second pulse is met half way up, at its peak
    // and half way down. The sixth frame draws nothing.
    const std::vector<float> twice{0.8f / 1.3f, 0, 0.566f, 0.8f, 0.566f};
    EXPECT_THAT(course("Gray", "_GrayPercent", 0.25), Pointwise(FloatNear(0.001f), twice));
    lua("fx.FadeInGrayScreenEffect(0.5, 0.8, false)");
    // Without pulses the strength is 0.8 from the start. The frame at 0.25 seconds draws; the one
    // at 0.5 reaches the end and no longer does.
    EXPECT_THAT(course("Gray", "_GrayPercent", 0.25), ElementsAre(0.8f));
    // Closing also drops the time at which the flash would have ended, so the gray opened next
    // stays.
    lua("fx.FadeInGrayScreenEffect(0.5, 0.8, false) effects.gray(false) effects.gray(true)");
    EXPECT_EQ(course("Gray", "_GrayPercent"), std::vector(100, 1.0f));
}

TEST_F(Runs, ASteadyGrayIsAsStrongAsItsShaderSays) {
    lua("effects.gray(true)");
    frame();
    // The new shader has a default of 0.4, so a steady gray that wrote a strength of its own would
    // be noticed.
    eye->object().component<GrayScreenEffect>()->shader = make<Shader>(ShaderDescription::parse(
        "shader \"Pale\"\nproperty _GrayPercent float 0.4\nvariant\npass \"Gray\""));
    lua("effects.gray(true)");
    EXPECT_EQ(draws("Pale").at(0).get<float>("_GrayPercent"), 0.4f);
    // The flash overwrites the shader's value with 0.8 for one frame of 0.25 seconds. At 0.5 it
    // ends and has to put 0.4 back, not switch the gray off.
    lua("fx.FadeInGrayScreenEffect(0.5, 0.8, false)");
    EXPECT_EQ(draws("Pale", 0.25).at(0).get<float>("_GrayPercent"), 0.8f);
    EXPECT_EQ(draws("Pale", 0.25).at(0).get<float>("_GrayPercent"), 0.4f) << "as before the flash";
}

TEST_F(Runs, TheLastOrderCountsAlsoWhileTheCameraIsOff) {
    lua("fx.FadeInGrayScreenEffect(0.5, 0.8, false)");
    frame(0.25);
    // Comes half way through the flash, whose end must no longer close the effect.
    lua("effects.gray(true)");
    EXPECT_EQ(course("Gray", "_GrayPercent", 0.25), std::vector(100, 1.0f));

    // This time the steady gray was there first, so it's what has to remain when the pulses are
    // over.
    lua("fx.FadeInGrayScreenEffect(0.5, 0.8, true)");
    frame(0.1), frame(0.3), frame(0.6);
    EXPECT_EQ(course("Gray", "_GrayPercent", 0.25), std::vector(100, 1.0f)) << "gray as before";

    // Gives an order while the camera's object is inactive, lets a frame pass, and counts the gray
    // draws in the first frame after its return.
    const auto meanwhile = [this](const std::string& script) {
        eye->object().set_active(false);
        lua(script);
        frame();
        eye->object().set_active(true);
        return draws("Gray").size();
    };
    EXPECT_EQ(meanwhile("effects.gray(false)"), 0u);
    EXPECT_EQ(meanwhile("effects.gray(true)"), 1u);
    lua("effects.gray(false)");
    lua("fx.FadeInGrayScreenEffect(5, 0.8, false)");
    EXPECT_EQ(meanwhile(""), 0u) << "a flash doesn't stay";

    // Closed and opened again within one script, the blur must not take the closing for an end, or
    // done would raise ended.
    lua("local blur = fx.MotionBlurScreenEffect(true) blur.callBack = done "
        "fx.MotionBlurScreenEffect(false) fx.MotionBlurScreenEffect(true)");
    frames(3);
    EXPECT_EQ(lua("ended"), "0");
}

TEST_F(Runs, RingsGrowByFramesAndCallBackOnce) {
    lua("fx.ScreenDistortionEffect(true, middle, 0.01, 1.34, 0.1, 0, done)");
    std::vector<float> radii = course(kRing, "_Radius");
    EXPECT_EQ(radii.size(), 22u);
    radii.resize(3);
    // The step grows too: 0.015 to the second radius, 0.02 to the third.
    EXPECT_THAT(radii, Pointwise(FloatNear(1e-6f), std::vector{0.01f, 0.025f, 0.045f}));
    EXPECT_EQ(lua("ended"), "1");

    // The ring is already open with other values when this order comes, and the first frame must
    // show only the new ones. Its radius is 0.11, so one step has been added to the 0.01 before
    // drawing.
    lua("effects.ring2(true) fx.ScreenDistortionEffect2(true, Vector2(0.25, 0), 0.01, 1, 2, 0, "
        "done)");
    const auto first = draws(kRing).at(0);
    EXPECT_FLOAT_EQ(first.get<float>("_Radius"), 0.11f);
    EXPECT_EQ(first.get<float>("_CenterX"), 0.25f);
    EXPECT_FLOAT_EQ(first.get<float>("_WaveSize"), 3.1415927f);
    // The picture that the ring bends is half as wide as the screen.
    EXPECT_EQ(first.get<Texture*>("_MainTex")->width(), 960);
    frames(40);
    EXPECT_EQ(lua("ended"), "2");
    EXPECT_THAT(draws(kRing), IsEmpty());
}

TEST_F(Runs, ADelayEndsOnItsThresholdOrWithTheClosing) {
    // Two frames of 0.01 just reach the delay of 0.02, and reaching it is enough to start.
    lua("fx.ScreenDistortionEffect(true, middle, 0.01, 1.34, 0.1, 0.02, done)");
    frame(0.01);
    EXPECT_EQ(draws(kRing, 0.01).size(), 1u);
    for (const std::string ring : {"fx.ScreenDistortionEffect", "fx.ScreenDistortionEffect2"}) {
        const std::string open =
            "all(false) " + ring + "(true, middle, 0.01, 1.34, 0.1, 0.5, done) ";
        lua(open);
        EXPECT_THAT(draws(kRing, 0.25), IsEmpty());
        frame(0.25);
        EXPECT_EQ(draws(kRing).size(), 1u);
        // Closes the ring while it still waits. Thirty frames of 0.25 go far beyond the delay of
        // 0.5, yet nothing may appear, and done must not be called for a ring that never showed.
        lua(open + ring + "(false, middle, 0, 0, 0, 0, nil)");
        for (int i = 0; i < 30; ++i) EXPECT_THAT(draws(kRing, 0.25), IsEmpty());
    }
    EXPECT_EQ(lua("ended"), "0");
}

TEST_F(Runs, AnEndCallbackMayOpenTheEffectAgain) {
    // Nothing in these scripts defines after: each is pasted into the body of open below and so
    // uses its parameter.
    for (const std::string open :
         {"fx.ScreenDistortionEffect(true, middle, 0.5, 1, 0.1, 0, after)",
          "fx.ScreenDistortionEffect2(true, middle, 0.5, 1, 0.1, 0, after)",
          "local blur = fx.MotionBlurScreenEffect(true) blur.callBack = after "
          "blur.strengthCurve = Engine.Curve.Linear(0, 1, 0.03, 0) blur:Reset()"}) {
        // The end of the first run opens a second, and only the end of that one calls done. An
        // effect that tidied up after its callback would switch off the run just opened, and ended
        // would stay 0.
        lua("ended = 0 local function open(after) " + open +
            " end open(function() open(done) end)");
        frames(4);
        EXPECT_EQ(lua("ended"), "0") << open;
        frames(10);
        EXPECT_EQ(lua("ended"), "1") << open;
    }
}

TEST_F(Runs, AClearedEffectOpensAgainAtOnce) {
    // No frame lies between clearing and opening, so the second order must not be lost on the
    // effect that is being removed.
    lua("effects.gray(true) fx.clearEffect() effects.gray(true)");
    frame();
    EXPECT_EQ(draws("Gray").size(), 1u);
}

TEST_F(Runs, RadialBlursLastAsTheyAreTold) {
    lua(R"(blur = fx.MotionBlurScreenEffect(true)
           assert(blur.m_duration == 0)
           blur.distanceCurve = Engine.Curve.Linear(0, 1, 0.5, 0.5)
           blur.strengthCurve = Engine.Curve.Linear(0, 1, 0.75, 1)
           blur:Reset())");
    // The distance falls from 1 to 0.5 within half a second, so it is 0.75 at 0.25 and 0.5 at 0.5.
    // It then holds its last value, because the strength curve runs on to 0.75. With m_duration at
    // 0, the longer curve sets the length.
    EXPECT_THAT(course("MotionBlur", "_SampleDist", 0.25), ElementsAre(0.75f, 0.5f, 0.5f));
    ImageEffectManager::PlayMotionBlurScreenEffect(eye->object(), {}, {}, 8, 0);
    // The 8 divides the width: 1920 / 8 = 240. This call uses up the first frame of the run,
    // before course reads the rest.
    EXPECT_THAT(passes("MotionBlur"), ElementsAre("Streaks 240", "Combine 1920"));
    // Empty curves leave the distance at a steady 0.26.
    EXPECT_EQ(course("MotionBlur", "_SampleDist", 0.25), std::vector(4, 0.26f));

    auto* const older = eye->object().add_component<MotionBlurScreenEffectOriginVer>();
    older->init(4, 0.26f, 2, 0.2f, 0);
    const std::vector<float> distances = course("MotionBlur", "_SampleDist", 0.125);
    EXPECT_EQ(distances.size(), 2u + 12u);  // it holds, fades, and is off in the 13th frame
    // Switching it on again starts the whole run anew with the values given to init.
    older->set_enabled(true);
    EXPECT_EQ(course("MotionBlur", "_SampleDist", 0.125), distances);
}

TEST_F(Runs, TheMaskWaitsRunsAndCanRunAgain) {
    for (int run = 0; run < 2; ++run) {
        // Waits 0.5 seconds and then runs for 0.75. In frames of 0.25 nothing is drawn at 0.25,
        // the mask is drawn at 0.5, 0.75 and 1.0, and at 1.25 it is off.
        lua("fx.MaskScreenDistortionEffect(true, 1, 0.5, 0.5, 0.75, false, 'noise', 4, 1)");
        EXPECT_THAT(draws("Mask", 0.25), IsEmpty());
        EXPECT_EQ(course("MaskScreen", "_DistortStrength", 0.25), std::vector(3, 0.5f));
        EXPECT_THAT(draws("Mask"), IsEmpty());
    }
    // The second run has to use the child made by the first instead of adding another.
    EXPECT_EQ(eye->transform().children().size(), 1u);
}

TEST_F(Runs, TheWaveTakesThePlaneShadowsAlong) {
    auto* const shadows = SceneObject::create()->add_component<Camera>();
    int depth_bits = 0;
    ResCommon& hooks = ResCommon::instance();
    hooks.getOpenPlaneShadow = [] { return true; };
    hooks.getPlaneShadowCamera = [=] { return shadows; };
    // The hook switches the shadow camera off, so if it is on at the end, closing the wave must
    // have done that.
    hooks.handlePlaneShadowCamForPostEffect = [&](RenderTexture* into) {
        shadows->set_enabled(false);
        depth_bits = into->format().depth_bits;
    };
    lua("effects.wave(true)");
    frame();
    EXPECT_EQ(depth_bits, 24);
    lua("effects.wave(false)");
    EXPECT_TRUE(shadows->enabled());
}

TEST_F(Runs, BloomsGoThroughTheirPasses) {
    lua("fx.BloomAndFlare(true, 0, 0, 0, 1, 0.5, 0, 1.5)");
    EXPECT_FALSE(eye->allow_hdr);
    EXPECT_THAT(passes("Hidden/B"),
                ElementsAre("Shrink 480", "Hidden/BrightPassFilterForBloom 480", "Screen 1920"));
    EXPECT_EQ(draws("BrightPass").at(0).get<Vector4>("threshold"), Vector4(0.5f, 2, 0, 0));
    // The vertical blur comes first. The horizontal offset is multiplied by 9/16, the inverse of
    // 1920 / 1080, so that both reach equally far in pixels: 1.5 / 512 * 1080 is about 3.16, and
    // so is the other with 1920.
    const auto blurs = draws("Separable");
    ASSERT_EQ(blurs.size(), 2u);
    EXPECT_FLOAT_EQ(blurs[0].get<Vector4>("offsets").y, 1.5f / 512);
    EXPECT_FLOAT_EQ(blurs[1].get<Vector4>("offsets").x, 1.5f / 512 * 9 / 16);

    // Bright parts are taken at a quarter of the width, spread at an eighth and joined at a
    // quarter; only the last step, adding them to the picture, has the full width.
    lua("fx.BloomAndFlareUseCircleBloom(true, 0, 0, 1, 1, 0.5, 0, 1.5)");
    EXPECT_THAT(passes("Moblie"), ElementsAre("BrightParts 480", "Spread 240", "Combine 480"));
    EXPECT_THAT(passes("Hidden/Blend"), ElementsAre("Add 1920"));

    lua("fast = fx.GetMainCameraSceneObject():AddComponent(SceneBloomOptimized) "
        "fast.blurIterations = 0");
    // Without iterations the bright parts go straight to the combining pass.
    EXPECT_THAT(passes("FastBloom"), ElementsAre("BrightParts 480", "Combine 1920"));
    // Two iterations give two pairs of blur passes, and the work is now done at half the width
    // instead of a quarter.
    lua("fast:SetArg(1, 1, 0.25, 0.75, 3, 2)");
    EXPECT_THAT(passes("FastBloom"),
                ElementsAre("BrightParts 960", "VerticalSgx 960", "HorizontalSgx 960",
                            "VerticalSgx 960", "HorizontalSgx 960", "Combine 1920"));
    // Draw 3 is the vertical pass of the second pair. Its first number is 4, one more than the 3
    // given to SetArg, while 0.25 and 0.75 arrive unchanged.
    EXPECT_EQ(draws("FastBloom").at(3).get<Vector4>("_Parameter"), Vector4(4, 0, 0.25f, 0.75f));
}

TEST_F(Runs, WithoutTheirShadersEffectsLeaveThePictureAlone) {
    // From here on no shader is found, whatever its name.
    ResCommon::instance().findShader = [](auto) { return nullptr; };
    lua("all(true) fx.ScreenDistortionEffect2(true, middle, 0.1, 1, 0.1, 0, done) "
        "fx.GetMainCameraSceneObject():AddComponent(SceneBloomOptimized)");
    frame();
    // The scene is drawn straight to the screen, with no texture between that a missing effect
    // would have to pass on.
    EXPECT_EQ(draws("Test/Checks").at(0).targets.color, Graphics::screen());
    frames(10);
    // A ring that can't draw still runs to its end and calls back, so a script waiting for it goes
    // on.
    EXPECT_EQ(lua("ended"), "1");
    for (const char* line : {"ScreenDistortionEffect material create failed",
                             "V/FX/ScreenDistortionEffect2 shader create failed",
                             "V/ScreenEffect/ScreenWave shader create failed",
                             "V/ScreenEffect/MaskObj shader create failed",
                             "The image effect Main Camera has been disabled"}) {
        // Eleven frames have gone by, so a complaint made in every frame would be counted more
        // than once.
        EXPECT_EQ(logged(line), 1) << line;
    }
}

TEST_F(Runs, WithoutItsLayerTheMaskStaysOff) {
    // The mask finds its layer by name, so renaming it is enough to make it missing.
    Layers::set_name(Layers::find("AirWall"), "Other");
    for (int run = 0; run < 2; ++run) {
        lua("effects.mask(true)");
        EXPECT_THAT(draws("Mask"), IsEmpty());
    }
    // Tried twice, but reported once.
    EXPECT_THAT(errors(), ElementsAre(HasSubstr("AirWall")));
    forget_log();
}

TEST_F(Runs, ATransitionTellsWhenItShowsAndEnds) {
    std::string told;
    Veilcast::onScreenObscured.add([&] { told += "shows "; });
    Veilcast::onTransitionComplete.add([&] { told += "ends "; });
    // With this off, Veilcast.cleanup lets the instance go. The script checks that Instance then
    // gives another one; ~= is Lua's "not equal".
    Veilcast::keepVeilcastInstance = false;
    // The mask transition takes the place of the ripple before a frame is drawn. Listeners still
    // hear of one showing and one end, not two.
    lua("veil = Veilcast.GetInstance() veil:TransitionRippleFX('V/Transition/Ripple', 1, 1) "
        "veil:TransitionMaskFX('V/Transition/Mask', mask_path, '') veil:SetProgress(0.5)");
    frame();
    // 0.25 is 0.5 squared: the shader doesn't get the progress as it was set.
    EXPECT_EQ(draws("Transition").at(0).get<float>("_Progress"), 0.25f);
    lua("veil:cleanup() Veilcast.cleanup() assert(Veilcast.Instance ~= veil)");
    EXPECT_EQ(told, "shows ends ");
}

TEST_F(Runs, AThousandRoundsLeaveNoMoreThanOne) {
    Graphics::set_device(nullptr);
    Screen::set_size(16, 9);
    finish_loading();
    // open starts things that hold callbacks, textures or scene objects, and close has to let go
    // of them by the usual ways that scripts have.
    lua(R"(function open()
               all(true)
               fx.MotionBlurScreenEffect(true).callBack = function() end
               backdrop = BlurScreen.GrepScene(1, 2, 1)
               scripted = ScreenEffectBase.Create({}, done, done, done, done, done, done, done)
               Veilcast.Instance:TransitionMaskFX("V/Transition/Mask", mask_path, "")
           end
           function close()
               all(false)
               Engine.SceneObject.Destroy(backdrop.object)
               scripted.enabled = false
               Veilcast.Instance:cleanup()
           end)");
    const auto left_after = [&](int rounds) {
        for (int i = 0; i < rounds; ++i) {
            lua("open()");
            // No time passes in this frame, so nothing runs out by itself and what ends does so
            // through close.
            frame(0);
            lua("close()");
        }
        frames(20, 0);  // the pool lets go
        // Both are counted, as a Lua callback that is still held wouldn't show among the objects.
        return std::pair(Objects::alive(), lua::State::live()->references());
    };
    // The first round also makes what is made once and then kept, so its count is the measure. A
    // thousand more rounds must end on the same numbers; a single object left by each would show
    // as a thousand.
    const auto one = left_after(1);
    EXPECT_EQ(left_after(1000), one);
}

}  // namespace
}  // namespace client
