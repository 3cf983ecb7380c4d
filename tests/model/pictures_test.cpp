// Models as the player sees them.

#include "tests/model/model_fixture.h"
#include "tests/support/picture.h"
#include "tests/support/process.h"
#include "tools/model_writer/model_writer.h"

namespace client {
namespace {

using testing::IsEmpty;

class ModelPictures : public ModelTest {
protected:
    // The crate's 2 x 2 square at scale 20 makes a ground of 40 x 40. It is created first, so it
    // has the first key in these tests.
    ModelPictures() : ModelTest(true) {
        make("ground", "prop('crate')");
        lua(R"(ground:SetScale(20) ground:SetLayer(CommonConst.TerrainLayer)
               local eye = ImageEffectManager.GetMainCameraSceneObject().transform
               eye.position = Vector3(0, 2.2, -4)
               eye:LookAt(Vector3(0, 0.7, 0)))");
    }
    void expect_picture(const std::string& name) {
        // The frames have no time step, so animations hold their pose and the picture comes out
        // the same in each run.
        frames(2, 0);
        EXPECT_TRUE(engine::looks_like(engine::Graphics::capture(), name, "model/pictures"));
        // Checked after the capture, so that errors from drawing count too.
        EXPECT_THAT(errors(), IsEmpty());
    }
};

// From the left: over a shadow; another coat; outlined; seen through; tinted; and as it was.
TEST_F(ModelPictures, EachOfOneTemplateLooksItsOwnWay) {
    // The six share one look, so a change that reached the common template would show on its
    // neighbours.
    for (const char* name : {"a", "b", "c", "d", "e", "f"}) make(name, "hero()");
    // They stand one apart, from 1 - 3.5 = -2.5 to 2.5. The last is changed twice and then reset,
    // so it should look like an untouched one.
    lua(R"(for i, model in ipairs({ a, b, c, d, e, f }) do stand(model, i - 3.5) end
           a:OpenCircleShadow(true)
           b:ChangeElement(parts(nil, 'hero_coat2'), tell('changed'))
           c:ConstantHighLightOn(Color(1, 0.8, 0, 1))
           d:ChangeMaterialAlpha(0.45)
           e:ChangeMaterialColor('_Color', Color(0.4, 1, 0.4, 1))
           f:ChangeMaterialFloat('_intensity', 3) f:ChangeMaterialAlpha(0.1) f:SetNormalEffect())");
    // The new coat arrives later, through a callback; without the wait the picture could show the
    // old one.
    wait_for("changed");
    expect_picture("looks");
}

// The flat light on the left, the projector's on the right.
TEST_F(ModelPictures, HeadLightsGoWithTheirModels) {
    make("a", "hero()");
    make("b", "hero()");
    // Both lights are opened before their models are moved, so they have to follow to -1.5 and
    // 1.5. The switch to the projector comes between the two, as it decides which kind the next
    // light is.
    lua(R"(CommonConst.WaterHeight, CommonConst.deltaHeight = 0, 1
           a:OpenHeadLight(0.5, 0.5, 0, 0, Color(1, 0.7, 0.3, 1), 1, Vector3.zero)
           stand(a, -1.5)
           CommonConst.Use2DHeadLight = false
           b:OpenHeadLight(1.5, 0.8, 6, 0, Color(0.4, 0.7, 1, 1), 1, Vector3(0, 3, 0))
           stand(b, 1.5))");
    expect_picture("head_lights");
}

// Baked figures need a device that has drawn.
TEST_F(ModelPictures, TheNextBakedFigureHasItsOwnPace) {
    lua(R"(CommonConst.OpenAnimationInstance = true
           look = VisualPropertyInfo.New()
           look:setPrefabName('model/characters/beast_baked.kessab'))");
    make("a", "look");
    // The first figure ends stopped and paused. If that state stayed with what the second takes
    // over, its time would remain at 0 below.
    lua("a:SetAnimationSpeed(0) a:PauseAnimation() a:Destroy()");
    make("b", "look");
    frames(2, 0.2);
    EXPECT_EQ(lua("b:GetCurrentAnimationNormalizedTime() > 0"), "true");
    EXPECT_GT(model("b").GetModelHeight(), 1);
}

// To the right.
TEST_F(ModelPictures, AnArtistsBisonWalksWhereItIsSent) {
    const std::string file = folder + "/bison.glb";
    // The test needs the assimp program and its sample models on the machine; a failed export ends
    // it here.
    ASSERT_EQ(Process({"/usr/bin/assimp", "export", "/usr/share/assimp/models/X/Testwuson.X", file,
                       "-fglb2"})
                  .end(),
              0);
    const char* const recipe = R"({
        "material": {"shader": {"asset": "character", "bundle": "shader/model.kessab"},
                     "numbers": {"_Color": [0.7, 0.45, 0.25, 1]}},
        "parts": {"body": {"mesh": "Wuson"}},
        "clips": {"walk": {"from": "Wuson_Walk", "loop": true}}})";
    // The look below asks for bison_bone, bison_anim, bison_body and bison_body_mat, so the
    // bundles written here must bear those names.
    for (const auto& [name, files] : tools::kModelRecipe.write(
             "bison", {{"bison.glb", content(file)}, {"model.json", recipe}})) {
        install("model/characters/" + name, files);
    }
    make("bison", "parts('bison', 'bison_body')");
    lua("bison:SmoothDir(Vector3(1, 0, 0)) bison:SetAnimation('walk', Wrap.Loop, Fade.False, 0)");
    // 13 steps of 1/32 make 0.40625 seconds. A power of two adds up without rounding, so the walk
    // stops at the same pose each time.
    frames(13, 1.0 / 32);
    expect_picture("bison");
}

}  // namespace
}  // namespace client
