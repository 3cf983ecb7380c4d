// The effects on models as the player sees them.

#include <cmath>
#include <numbers>

#include "engine/application/time.h"
#include "engine/graphics/particles/line_renderer.h"
#include "resources/loading/sync_res_loader.h"
#include "tests/effects/effects_fixture.h"
#include "tests/support/picture.h"

namespace client {
namespace {

// Opens effects on models through Lua, lets a fixed number of frames of chosen length pass, and
// compares the captured screen with a stored picture. The constructor sets the scene the tests
// share: a crate scaled up as ground, and the camera's transform in the Lua global `eye`, which a
// test may move again. What a picture shows depends on the time that has passed, so the lengths
// and order of the frames are as much part of a test as its scripts.
class ModelEffectPictures : public EffectsTest {
protected:
    ModelEffectPictures() : EffectsTest(true) {
        make("ground", "prop('crate')");
        lua(R"(ground:SetScale(20) ground:ChangeMaterialColor('_Color', Color(0.2, 0.25, 0.2, 1))
               eye = ImageEffectManager.GetMainCameraSceneObject().transform
               eye.position = Vector3(0, 2, -3.6)
               eye:LookAt(Vector3(0, 0.7, 0)))");
    }
    void expect_picture(const std::string& name) {
        EXPECT_TRUE(
            engine::looks_like(engine::Graphics::capture(), name, "effects_model/pictures"));
        // A picture that matches is not enough: an effect that logged an error on the way still
        // fails the test.
        EXPECT_THAT(errors(), testing::IsEmpty());
    }
};

// From the left: blink, rim light, back emission, flash, fade, wave and dissolve.
TEST_F(ModelEffectPictures, ARowOfMaterialEffects) {
    for (const char* name : {"a", "b", "c", "d", "e", "f", "g"}) make(name, "hero()");
    // The waves go by the game's clock, however long the loads took. The fade steps by this frame.
    const double period = 2 * std::numbers::pi / 8;
    // A wave of angular speed 8 repeats every 2π/8, about 0.785 seconds, so the clock is brought
    // to a multiple of that. At time 1.0 the remainder is 0.215, and four frames of about 0.143
    // cover the missing 0.571. With the frames of 0.125 that follow, the capture comes 0.625
    // seconds after the multiple.
    frames(4, (period - std::fmod(engine::Time::now(), period)) / 4);
    frame(0.125);
    // The seven offsets run from -2.55 to 2.55 in steps of 0.85, with `d` in the middle at 0.
    lua(R"(for i, model in ipairs({ a, b, c, d, e, f, g }) do
               stand(model, (i - 4) * 0.85)
               model:SetAnimation('walk', Wrap.Loop, Fade.False, 0)
           end
           a:SetBlinkEffect(1, 6)
           b:SetBlinkEffectRimLight(1, 1.5, Color(0, 0, 0, 1), Color(1, 0.8, 0.1, 1))
           c:SetBackEmissionEffect(1, -0.5, 0.3, 3, Color(1, 0, 0, 1))
           d:OpenFlashEffect(Color(0.3, 1, 0.3, 1), Color(0.3, 1, 0.3, 1), 2)
           e:SetFadeOutEffect(1, 0, 1, nil)
           f:SetWaveFadeEffect(0.05, 16, 2, nil)
           g:SetDynamicDissloveEffect(0.11, 0, 1, Vector4(2.5, 1.8, 0, 1.8), 'model/dissolve.kessab', nil))");
    frames(4, 0.125);
    expect_picture("materials");
}

// The baked one stands on the left.
TEST_F(ModelEffectPictures, ABakedBeastDissolvesLikeAnyOther) {
    // `look` is a global because `make` evaluates its second argument in a later script, where a
    // local would be gone.
    lua(R"(CommonConst.OpenAnimationInstance = true
           look = VisualPropertyInfo.New()
           look:setPrefabName('model/characters/beast_baked.kessab'))");
    make("a", "look");
    make("b", "beast()");
    // Without this the picture could match while both beasts were animated in the ordinary way,
    // and the baked case would go untested.
    ASSERT_TRUE(model("a").IsGPUSkinPlayerValid());
    lua(R"(for i, beast in ipairs({ a, b }) do
               beast:SetPosition(Vector3(i * 3 - 4.5, 0, 0))
               beast:ImmediateDir(Vector3(1, 0, -0.3))
               beast:SetDynamicDissloveEffect(0.1, 0, 1, Vector4(0, 0, 0, 0), 'model/dissolve.kessab', nil)
           end)");
    frames(4, 0.125);
    expect_picture("dissolve");
    // Asked after both beasts have dissolved: the material that the bundle hands out must still
    // carry the ordinary shader, whatever the baked beast was drawn with.
    EXPECT_EQ(
        SyncResLoader::LoadMaterialFromBundle("model/dissolve.kessab", false)->shader()->name(),
        "V/ModelEffect/Dissolve");

    // The ghost and the blink are still open when the model is destroyed, and the two frames after
    // that must log nothing.
    lua("a:OpenMotionGhost(false, Color(1, 1, 1, 1), 0, 2, 0) a:SetBlinkEffect(1, 6)");
    frames(6, 0.125);
    lua("a:Destroy()");
    frames(2);
    EXPECT_THAT(errors(), testing::IsEmpty());
}

// On the left, the soul's trail of one who walks; on the right, the row of a skill.
TEST_F(ModelEffectPictures, Afterimages) {
    make("a", "hero()");
    make("b", "hero()");
    // The loop turns both models along x; the later call turns `b` alone towards the camera, so it
    // has to come after the loop.
    lua(R"(for _, model in ipairs({ a, b }) do
               model:ImmediateDir(Vector3(1, 0, 0))
               model:SetAnimation('walk', Wrap.Loop, Fade.False, 0)
           end
           a:SetPosition(Vector3(-7.5, 0, 0)) b:SetPosition(Vector3(3.2, 0, 1))
           b:ImmediateDir(Vector3(0, 0, -1))
           a:OpenMotionGhost(true, Color(0.3, 0.7, 1, 0.9), 0.125, 4, 1)
           b:OpenSkillGhost(0.5, 3, 9, 1, 0.2, 0.8))");
    // The 23 steps of 0.32 add up to 7.36, against a start at x -7.5, and take 1.4375 seconds.
    for (int i = 0; i < 23; ++i) {
        lua("a:SetPositionByDistance(Vector3(0.32, 0, 0))");
        frame(0.0625);
    }
    expect_picture("afterimages");
}

TEST_F(ModelEffectPictures, LightningAnArcAndATrail) {
    preload("lightning");
    make("a", "hero()");
    make("b", "beast()");
    lua(R"(eye.position = Vector3(0, 3.2, -2.8)
           eye:LookAt(Vector3(0, 0.8, 0))
           stand(a, -1.4) a:SetRotateZ(-150) stand(b, 1.7) a:OpenWeaponTrail()
           bolt = place('lightning', { spawnPos = Vector3(-0.3, 2, 1) })
           arc = attach(a, 'lightning', Stick.Follow))");
    frame();
    lua(R"(bolt:SetLightningEffect(b:GetTransform(), Vector3(0, 1, 0), Color(1, 1, 1, 1), 0.25, 5, 0.14)
           arc:SetBezierLine(b:GetTransform(), Vector3(0, 1.5, 0), Vector3.zero, Vector3.zero, 0))");
    // The widths are set on the arc's own line renderer, from 0.05 at one end to 0.15 at the
    // other.
    object_of("arc").component<engine::LineRenderer>()->set_widths(0.05f, 0.15f);
    // The model turns before each frame, so the trail has a new pose to follow in all ten, about
    // 0.34 seconds together.
    for (int i = 0; i < 10; ++i) {
        lua("a:SetRotateZ(22)");
        frame(1.0 / 29);
    }
    expect_picture("lines");
}

}  // namespace
}  // namespace client
