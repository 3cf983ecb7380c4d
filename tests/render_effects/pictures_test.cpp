// The effects as they look, alone and together.

#include "render/effects/shadow_out_line.h"
#include "render/stack/depth_helper.h"
#include "tests/render_effects/screen_effects_fixture.h"
#include "tests/support/allocations.h"
#include "tests/support/picture.h"
#include "ui/framework/windows/game_ui_manager.h"
#include "ui/toolkit/sprites/ui_texture.h"

namespace client {
namespace {

class Effects : public ScreenEffectsTest {
public:
    static testing::AssertionResult shows(const std::string& name) {
        return looks_like(Graphics::capture(), name, "render_effects/pictures");
    }
    // Adding 0.5 rounds to the nearest value: pure green gives 149.685 + 0.5, cut to 150. The sum
    // is complete before the channels are overwritten. The pixels come by value, so the caller's
    // picture keeps its color.
    static Pixels grayed(Pixels pixels) {
        for (Color32& p : pixels) {
            p.r = p.g = p.b = std::uint8_t(0.299f * p.r + 0.587f * p.g + 0.114f * p.b + 0.5f);
        }
        return pixels;
    }
    // A green widget in the middle of the screen.
    static void put_up_sign() {
        UITexture* const sign = UITexture::Create(GameUIManager::instance->uiRoot.get());
        sign->set_mainTexture(make<Texture2D>(Image{2, 2, Pixels(4, {0, 255, 0, 255})}));
        sign->SetSize(300, 300);
    }
    // Looks at the middle pixel alone. A green sign that had gone through the gray effect would
    // have about 150 in red and fail.
    static bool has_sign(const Pixels& pixels) {
        const Color32 middle = pixels.at(kHeight / 2 * kWidth + kWidth / 2);
        return middle.r < 30 && middle.g > 225;
    }

    // Where only the lamp's brightness beyond 1 would tell two pictures apart.
    static constexpr int kLamp = 400;
};

TEST_F(Effects, EachShowsAndLeavesNoTrace) {
    // Taken before the first effect, so whatever one of them leaves behind also fails the rounds
    // after it.
    const Pixels plain = picture();
    for (const std::string name : {"gray", "blur", "radial_blur", "ring", "ring2", "wave", "mask",
                                   "bloom", "circle_bloom"}) {
        SCOPED_TRACE(name);
        EXPECT_GT(differing(picture("effects." + name + "(true)", 3), plain, 8), 200);
        EXPECT_TRUE(shows(name));
        EXPECT_EQ(differing(picture("effects." + name + "(false)"), plain), 0);
    }
    // fast is a Lua global, so that a later script can switch it off.
    picture(
        "fast = fx.GetMainCameraSceneObject():AddComponent(SceneBloomOptimized) "
        "fast:SetArg(0, 0, 0.7, 1, 1, 2)");
    EXPECT_TRUE(shows("fast_bloom"));
    // The script below turns the bloom off before the picture is taken, so that the outline is
    // seen without it.
    eye->object().add_component<ShadowOutLine>();
    picture("fast.enabled = false");
    EXPECT_TRUE(shows("outline"));
    // clearEffect has to remove the outline too, though it was added from C++.
    EXPECT_EQ(differing(picture("fx.clearEffect()", 2), plain), 0);
}

// Opens the effects at one size and closes them at the other, in both directions. Each closing is
// compared with the bare scene at the size then in force, so a texture still fitted to the old
// size would show.
TEST_F(Effects, ClosingAllGivesTheFirstPictureAlsoAfterAResize) {
    const Pixels plain = picture();
    Screen::set_size(200, 150);
    const Pixels other = picture({}, 2);
    picture("all(true)", 2);
    Screen::set_size(kWidth, kHeight);
    EXPECT_GT(differing(picture({}, 2), plain), 1000);
    EXPECT_EQ(differing(picture("all(false)"), plain), 0);
    picture("all(true)", 2);
    Screen::set_size(200, 150);
    EXPECT_EQ(differing(picture("all(false)", 2), other), 0);
}

TEST_F(Effects, CombinationsReachTheScreenUnderTheUi) {
    // The gray works on the wave's result, so graying the wave's picture by hand must give the
    // same, but for a rounding step of 1.
    const Pixels wave = picture("effects.wave(true)");
    EXPECT_EQ(differing(picture("effects.gray(true)"), grayed(wave), 1), 0);
    EXPECT_EQ(differing(picture("effects.gray(false) effects.ring2(true) effects.mask(true)", 2),
                        picture("effects.wave(false) effects.ring2(false)")),
              0)
        << "the later shows";

    eye->object().add_component<HDRHelper>()->set_OpenLinear(false);
    eye->object().add_component<DepthHelper>();
    // all(false) leaves the two helpers in place, so this is the scene without effects as the
    // stack draws it. Both comparisons below start from it.
    const Pixels stack = picture("all(false)", 2);
    // A captured picture can't hold more than 255, while the effect may still see the lamp
    // brighter than 1. Graying before and after that cut differs there, so fewer than kLamp pixels
    // may be off.
    EXPECT_LT(differing(picture("effects.gray(true)"), grayed(stack), 4), kLamp);
    EXPECT_EQ(
        differing(picture("effects.gray(false) fx.ScreenWaveEffect(true, 1, middle, 0, 0, 0, 1)"),
                  stack, 8),
        0)
        << "the lamp blooms as before, but for the rounding of packed floats";

    // With gray among the effects, the sign stays green only if the UI is drawn after them.
    put_up_sign();
    EXPECT_TRUE(has_sign(picture("all(true)", 3)));
}

TEST_F(Effects, TheAlphaMaskIsTheThingsOwn) {
    const Pixels plain = picture();
    // Both calls share this beginning and differ in one flag, so that flag alone decides whether
    // the distortion is seen.
    const std::string open = "fx.MaskScreenDistortionEffect(true, 0, 0.05, 0, 9, ";
    EXPECT_GT(differing(picture(open + "false, 'noise', 4, 1)"), plain), 200);
    EXPECT_EQ(differing(picture(open + "true, 'noise', 4, 1)"), plain), 0);
}

TEST_F(Effects, NoDivisorSpoilsThePicture) {
    // Each beside what it has to look like.
    const std::pair<const char*, const char*> cases[]{
        {"fx.BlurScreenEffect(true, 0, 1, 1)", "fx.BlurScreenEffect(true, 1, 1, 1)"},
        {"effects.radial_blur(true) b = fx.MotionBlurScreenEffect(true) b.DownSampleCount = -3 "
         "b:Reset()",
         "effects.radial_blur(true) b.DownSampleCount = 1 b:Reset()"},
        {"fx.ScreenWaveEffect(true, 0, middle, 60, 0, 1.5, 1)", "effects.wave(true)"},
        {"fx.MaskScreenDistortionEffect(true, 0, 0.05, 0, 9, false, 'noise', 0, 0)",
         "fx.MaskScreenDistortionEffect(true, 0, 0.05, 0, 9, false, 'noise', 1, 1)"},
        {"fx.ScreenDistortionEffect(true, middle, 0.1, 9, 0, 0, nil)", ""},
        {"fx.ScreenDistortionEffect2(true, middle, 0, 0.1, 9, 0, 0, 0, nil)", ""},
        {"fx.BloomAndFlare(true, 0, 0, 2, 1, 1, 0, 1)", ""},
    };
    // The odd script has to run first: the partner of the radial blur uses the Lua global b that
    // it sets.
    for (const auto& [odd, sound] : cases) {
        const Pixels got = picture(std::string("all(false) ") + odd);
        EXPECT_LT(differing(got, picture(std::string("all(false) ") + sound), 4), 20) << odd;
    }
}

TEST_F(Effects, ACaptureShowsTheSceneAlsoDuringAWave) {
    const Pixels wave = picture("effects.wave(true) effects.ring2(true) effects.ring2(false)");
    lua("backdrop = BlurScreen.GrepSceneWithoutBlur(1) backdrop:SetSize(1600, 900)");
    // Capturing must not leave the camera with a target.
    EXPECT_EQ(eye->target(), nullptr);
    // The wave itself is off by now, so only the backdrop lying over the screen can still show it.
    EXPECT_EQ(differing(picture("all(false)", 2), wave, 12), 0);

    // The argument scales the texture: 0.25 gives 64 by 36.
    lua("Engine.SceneObject.Destroy(backdrop.object) backdrop = "
        "BlurScreen.GrepSceneWithoutBlur(0.25)");
    EXPECT_EQ(lua("backdrop.mainTexture.width, backdrop.mainTexture.height"), "64, 36");
    picture("Engine.SceneObject.Destroy(backdrop.object)");

    put_up_sign();
    // The sign has to be drawn once before a capture can hold it.
    frames(2);
    // At depth 9 the backdrop lies over the sign, so green in the middle comes from the captured
    // picture and not from the widget.
    const std::string on_top = " backdrop:SetSize(1600, 900) backdrop.depth = 9";
    EXPECT_TRUE(has_sign(picture("backdrop = BlurScreen.GrepSceneAndUI(1, 2, 1)" + on_top, 2)));
    EXPECT_TRUE(shows("backdrop"));
    // DestroyNow removes the first backdrop before the second is made. GrepScene leaves the UI
    // out, and the new backdrop hides the sign itself.
    EXPECT_FALSE(
        has_sign(picture("Engine.SceneObject.DestroyNow(backdrop.object) "
                         "backdrop = BlurScreen.GrepScene(1, 2, 1)" +
                             on_top,
                         2)));

    // Without the camera GrepScene has nothing to give and returns nil, while GrepSceneWithoutBlur
    // still returns an object.
    eye->set_enabled(false);
    EXPECT_EQ(lua("BlurScreen.GrepScene(1, 2, 1, 0.5), BlurScreen.GrepSceneWithoutBlur(1).name"),
              "nil, Screen");
}

TEST_F(Effects, ATransitionLeadsFromTheFrameBeforeToTheNext) {
    const std::pair<const char*, const char*> cases[]{
        {"mask_transition", "TransitionMaskFX('V/Transition/Mask', mask_path, '')"},
        {"ripple_transition", "TransitionRippleFX('V/Transition/Ripple')"}};
    const Pixels after = picture("effects.gray(true)");
    for (const auto& [name, begin] : cases) {
        SCOPED_TRACE(name);
        // What the transition shows at its start. It must hold while the scene beneath turns gray,
        // and progress then leads over to that gray scene; 1.5 lies past the end and shows it
        // whole.
        const Pixels before =
            picture(std::string("effects.gray(false) veil = Veilcast.Instance veil:") + begin);
        EXPECT_EQ(differing(picture("effects.gray(true)"), before), 0);
        picture("veil:SetProgress(0.6)");
        EXPECT_TRUE(shows(name));
        EXPECT_EQ(differing(picture("veil:SetProgress(1.5)"), after), 0);
        // After cleanup a stray SetProgress(0) must not bring the old picture back.
        EXPECT_EQ(
            differing(picture("veil:SetProgress(0) veil:cleanup() veil:SetProgress(0)"), after), 0);
    }
    picture("effects.gray(false) veil:TransitionRippleFX('V/Transition/Ripple')");
    picture("effects.gray(true) veil:TransitionRippleFX('V/Transition/Ripple')");
    EXPECT_EQ(differing(picture(), after), 0) << "it has filmed the picture of the one before";
    lua("veil:cleanup()");
    // A shader that can't be found means no transition, and the scene goes on showing.
    EXPECT_EQ(differing(picture("veil:TransitionRippleFX('nobody', 1, 1)", 2), after), 0);
}

TEST_F(Effects, AScriptedEffectCoversTheViewAndHearsItsSteps) {
    const Pixels plain = picture();
    // note builds a callback that appends its word to self. The table heard is that self, so it
    // doubles as the log read at the end.
    const Pixels covered = picture(R"(
        heard = {}
        local function note(what) return function(self) self[#self + 1] = what end end
        function create()
            return ScreenEffectBase.Create(heard, note"before", note"enable", note"disable",
                note"destroy", note"after", note"update", note"late")
        end
        effect = create()
        local material = Engine.Material.New(ShaderManager.Instance:FindShader("V/ScreenEffect/MaskObj"))
        ScreenEffectBase.render.material = material)");
    EXPECT_EQ(differing(covered, Pixels(covered.size(), {255, 255, 255, 255})), 0);
    EXPECT_EQ(differing(picture("effect.enabled = false"), plain), 0);
    // While an effect exists, create returns the same one and switches it on again.
    lua("assert(create() == effect) Engine.SceneObject.DestroyNow(effect)");
    EXPECT_EQ(differing(picture("effect = create() effect:Clear() effect.enabled = false"), plain),
              0);
    // The first picture gives enable, update, late, before, after; switching off gives disable;
    // the second create gives enable; DestroyNow gives disable and destroy; the last create gives
    // enable. The final switching off isn't heard, because Clear came before it.
    EXPECT_EQ(lua("table.concat(heard, ' ')"),
              "enable update late before after disable enable disable destroy enable");
}

TEST_F(Effects, WithAllOnASteadyFrameMakesNothing) {
    if (!allocations_are_counted()) GTEST_SKIP();
    // The graphics driver's own allocations would count too.
    Graphics::set_device(nullptr);
    // Loading that still went on would be counted as the work of the bare frames.
    finish_loading();
    const long bare = allocations_of([&] { frames(4); });
    lua("all(true) local eye = fx.GetMainCameraSceneObject() "
        "eye:AddComponent(HDRHelper) eye:AddComponent(SceneBloomOptimized)");
    // Gives the effects time to make what they need once. After that, four frames may cost no more
    // than four without effects.
    frames(20);
    EXPECT_LE(allocations_of([&] { frames(4); }), bare);
}

}  // namespace
}  // namespace client
