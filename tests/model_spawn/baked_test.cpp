// Baked figures, from the writer to the picture.

#include "engine/graphics/commands/recorder.h"
#include "model/anim/gpu_skinning_player_component.h"
#include "resources/loading/batch_manager.h"
#include "tests/model_spawn/spawn_fixture.h"
#include "tests/support/allocations.h"
#include "tests/support/picture.h"

namespace client {
namespace {

using testing::IsEmpty;

// Ten frames a second is what the frame numbers expected further down rest on.
constexpr const char* kBaked = R"({"baked": {"parts": ["body"], "fps": 10,
    "material": {"shader": {"asset": "baked1", "bundle": "shaderEX.kessab"}}}})";

class BakedModels : public SpawnTest {
protected:
    BakedModels() : SpawnTest(true) {
        lua(R"(CommonConst.OpenAnimationInstance = true
               function baked(name)
                   local look = VisualPropertyInfo.New()
                   look:setPrefabName('model/characters/' .. name .. '_baked.kessab')
                   return look
               end
               local eye = ImageEffectManager.GetMainCameraSceneObject().transform
               eye.position = Vector3(0, 1.2, -2.6)
               eye:LookAt(Vector3(0, 0.7, 0)))");
    }

    engine::Renderer& renderer(const std::string& name) {
        return *model(name).GetInstanceObj()->component<engine::Renderer>();
    }
    // What the renderer is told to draw: x is the frame within the clip, y the pixel of the
    // texture where the clip begins.
    engine::Vector4 shown(const std::string& name) {
        return renderer(name).property_block()->get<engine::Vector4>(
            "_GPUSkinning_FrameIndex_PixelSegmentation");
    }
    // The pixels of the screen with only that model on it.
    std::vector<engine::Color32> picture_of(const std::string& name) {
        // This touches just "a" and "b", so both must exist, and another model would stay in the
        // picture. The frames take no time, so pictures taken one after the other show the same
        // moment.
        for (const char* other : {"a", "b"}) renderer(other).set_enabled(name == other);
        frames(2, 0);
        return engine::Graphics::screen_image()->pixels;
    }
};

TEST_F(BakedModels, LookLikeAnimatedOnes) {
    make("a", "beast()");
    make("b", "baked('beast')");
    EXPECT_EQ(renderer("b").shared_material()->shader()->name(), "V/Character/Baked4");
    const auto standing = picture_of("a");
    for (const char* clip : {"walk", "graze"}) {
        lua(format(
            "for _, m in ipairs({{a, b}}) do m:SetAnimation('{0}', Wrap.Loop, Fade.False, 0) end",
            clip));
        frames(2, 0.101);
        const auto animated = picture_of("a");
        // Without this lower bound the next comparison would also pass if both models had ignored
        // the clip and gone on standing.
        EXPECT_GT(differing(animated, standing, 24), 500) << clip;
        EXPECT_LT(differing(animated, picture_of("b"), 24), 60) << clip;
    }
    // Its pose stays while it is seen through.
    lua("a:ChangeMaterialAlpha(0.6) b:ChangeMaterialAlpha(0.6)");
    EXPECT_LT(differing(picture_of("a"), picture_of("b"), 24), 60);
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(BakedModels, ComeAtAnyTime) {
    // The other tests make their models without this wait; here the shaders have been reported
    // complete before the first baked model asks for one.
    wait([] { return logged("Load All ShaderEx complete") > 0; });
    make("b", "baked('beast')");
    ASSERT_TRUE(renderer("b").shared_material()->shader());
    EXPECT_EQ(renderer("b").shared_material()->shader()->name(), "V/Character/Baked4");
}

// From the left: grazing; outlined; half way from grazing to standing; seen through.
TEST_F(BakedModels, EachHasItsOwnPose) {
    for (const char* name : {"a", "b", "c", "d"}) make(name, "baked('beast')");
    // The models stand at x = -2.25, -0.75, 0.75 and 2.25. The first and third graze, the second
    // and fourth walk, and then the third starts its fade to standing.
    lua(R"(CommonConst.GlobalGpuSkinCrossFadeSwitch = true
           for i, model in ipairs({ a, b, c, d }) do
               model:SetPosition(Vector3((i - 2.5) * 1.5, 0, 1.5))
               model:ImmediateDir(Vector3(1, 0, -1.2))
               model:SetAnimation(i % 2 == 1 and 'graze' or 'walk', Wrap.Loop, Fade.False, 0)
           end
           b:ConstantHighLightOn(Color(1, 0.8, 0, 1))
           c:SetAnimation2('stat', Wrap.Loop, Fade.True, 0, 0.5)
           d:ChangeMaterialAlpha(0.5))");
    // Two steps of 0.125 make 0.25 of the fade's 0.5 seconds, which is the half way of the third
    // model. The frame after them adds no time.
    frames(2, 0.125);
    frame(0);
    EXPECT_TRUE(engine::looks_like(engine::Graphics::capture(), "herd", "model_spawn/pictures"));
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(BakedModels, AHerdIsOneDrawAndAsksForNoMemory) {
    // Each gets a place of its own, since instances that differ in place must still go into one
    // draw.
    lua("for i = 1, 500 do create(baked('beast'), 'm' .. i):SetPosition(Vector3(i / 500, 0, 5)) "
        "end");
    wait_for("m500");
    frame(0.1);
    make("a", "baked('beast')");
    // One model plays another clip than the rest. It must stay in the same draw, as its frame
    // travels in the property block and not in the material.
    lua("a:SetAnimation('walk', Wrap.Loop, Fade.False, 0)");
    const engine::Mesh* const mesh = renderer("a").mesh();
    engine::Recorder& recorder = engine::Recorder::install();
    frame(0.1);
    std::vector<std::size_t> instances;
    // Draws of other meshes are passed over. A herd split over two draws would give two numbers
    // here, so the single 501, the 500 and "a", proves both the count and the sharing.
    for (const auto& draw : recorder.draws()) {
        if (draw.mesh == mesh) instances.push_back(draw.places.size());
    }
    EXPECT_THAT(instances, testing::ElementsAre(501));
    // By now the models have been through several frames, so this measures the steady update and
    // not the making.
    EXPECT_EQ(allocations_of([] { GPUSkinningPlayerComponentManager::instance().update(); }), 0);
}

TEST_F(BakedModels, AfterAnUpdateNewOnesAreNewAndOldOnesStay) {
    install_all(figure("f", kBaked));
    make("a", "baked('f')");
    const auto old = renderer("a").shared_material();
    // The same content under the same names: just the new age and the forgotten bundles can tell
    // the new material from the old.
    install_all(figure("f", kBaked));
    ContentAge::begin_next();
    BatchManager::Instance().forget_open_bundles();
    for (const char* name : {"b", "c"}) make(name, "baked('f')");
    EXPECT_EQ(renderer("a").shared_material(), old);
    EXPECT_NE(renderer("b").shared_material(), old);
    // New models share among themselves again, or each would cost a draw after an update.
    EXPECT_EQ(renderer("b").shared_material(), renderer("c").shared_material());
}

TEST_F(BakedModels, AFinishedClipHoldsItsLastFrame) {
    install_all(figure("f", kBaked));
    make("a", "baked('f')");
    // The clip has ten frames, 0 to 9, and lasts one second. After 1.5 seconds it must hold frame
    // 9, neither starting over nor reading the pixels behind its own, which begin at 60.
    lua("a:SetAnimation('lower', Wrap.Once, Fade.False, 0)");
    frames(15, 0.1);
    const engine::Vector4 last(9, 10 * 2 * 3, 0, 0);
    EXPECT_EQ(shown("a"), last);
    // These calls touch the material and the effects while the clip is paused. No frame runs
    // before the check, so the shown frame must survive the calls themselves.
    lua("a:PauseAnimation() a:ChangeMaterialColor('_Color', Color(1, 0, 0, 1)) "
        "a:SetNormalEffect()");
    EXPECT_EQ(shown("a"), last);

    // Played backwards from its start, the loop comes to -0.25 seconds, which wraps to 0.75 and so
    // to frame 7. The clip's pixels begin at 0.
    lua("a:SetAnimation('stat', Wrap.Loop, Fade.False, 0) a:SetAnimationSpeed(-1)");
    frame(0.25);
    EXPECT_EQ(shown("a"), engine::Vector4(7, 0, 0, 0));
}

TEST_F(BakedModels, ALoopsEndIsHeardAlsoWhenAFrameMissesIt) {
    install_all(figure("f", kBaked));
    make("a", "baked('f')");
    lua(R"(function hear_the_end()
               heard = {}
               a:RegisterAnimCallback('stat', tell('end'), ModelData.AnimCBMode.AnimCBOnce, 1.0)
           end
           hear_the_end() a:SetAnimation('stat', Wrap.Loop, Fade.False, 0))");
    // Steps of 0.35 pass the end at 1.0 between 0.7 and 1.05 without landing on it. The clock then
    // stands at 1.4.
    frames(4, 0.35);
    EXPECT_EQ(events(), "end");
    lua("hear_the_end()");
    // At 1.75 the second round is still running. A callback registered after an end has passed
    // must wait for the next one, at 2.0, which the step from 1.75 to 2.1 crosses.
    frame(0.35);
    EXPECT_EQ(events(), "") << "the next round's";
    frames(2, 0.35);
    EXPECT_EQ(events(), "end");
}

TEST(BakedClips, NeverLeaveTheirFrames) {
    using enum GPUSkinningWrapMode;
    // At 10 frames a second each clip with a length here has the whole frames 0 to 9. Time 1.02
    // falls on frame 10, which doesn't exist: Once stays on 9, Loop goes on to 0. A loop at
    // exactly its length still shows 9, a time before the start is held at 0 or wrapped, and a
    // clip without length gives 0 instead of dividing by it.
    const struct {
        GPUSkinningWrapMode mode;
        float length;
        double time;
        int frame;
    } cases[]{{Once, 1.05f, 1.02, 9}, {Loop, 1.05f, 1.02, 0}, {Once, 1, -3, 0},
              {Loop, 1, -0.05, 9},    {Loop, 0, 7, 0},        {Loop, 1, 1, 9},
              {Once, 1, 1e30, 9}};
    for (const auto& [mode, length, time, frame] : cases) {
        GPUSkinningClip clip;
        clip.length = length, clip.fps = 10, clip.wrapMode = mode;
        EXPECT_EQ(clip.frame_at(time), frame) << length << " at " << time;
    }
}

TEST_F(BakedModels, WhatTheyShareEndsWithTheLast) {
    make("a", "baked('beast')");
    make("b", "baked('beast')");
    // A Ref turns false when its object is destroyed, which is how this test sees the materials
    // and the texture end.
    const engine::Ref plain = renderer("a").shared_material();
    // Becoming transparent gives "a" another material, while "b" must keep the plain one that both
    // had.
    lua("a:ChangeMaterialAlpha(0.5) a:PauseAnimation()");
    frame();
    const engine::Ref own = renderer("a").shared_material();
    EXPECT_EQ(own->shader()->name(), "V/Character/ModelTransparent");
    EXPECT_EQ(renderer("b").shared_material(), plain.get());
    lua("b:ChangeMaterialAlpha(0.5)");
    const engine::Ref others = renderer("b").shared_material();
    lua("b:Destroy()");
    frame();
    // The transparent material of "b" ends with "b", but the one of "a" is in use and must not be
    // taken along.
    EXPECT_FALSE(others);
    EXPECT_EQ(renderer("a").shared_material(), own.get());

    const engine::Ref matrices = own->get<engine::Texture*>("_GPUSkinning_TextureMatrix");
    ASSERT_TRUE(matrices);
    // The last user goes, and with it must go the plain material that nobody shows any more, the
    // transparent one and the texture of matrices behind them.
    lua("a:Destroy(false)");
    frame();
    EXPECT_FALSE(plain || own || matrices);
}

TEST_F(BakedModels, WhatScriptsMakeOfOneIsItsOwnAndStays) {
    for (const char* name : {"a", "b"}) make(name, "baked('beast')");
    const engine::Ref shared = renderer("a").shared_material();
    // Asking for the shader's name is reading. It must not give the model a material of its own,
    // as the changes below do.
    EXPECT_EQ(lua("a:GetCurrentShaderName()"), shared->shader()->name());
    EXPECT_EQ(renderer("a").shared_material(), shared) << "or a crowd would be many draws";

    // The first change parts "a" from the shared material. From here each further change must land
    // in this same copy and not start another.
    lua("a:EnableMaterialKeyword('FROST', true)");
    const engine::Ref own = renderer("a").shared_material();
    frame();
    // Changes by model call and by way of GetMaterials, and then a fade, which adds a keyword of
    // its own. None may replace the copy or undo what an earlier one set.
    lua(R"(a:ChangeMaterialTextureArg('_MainTex', Vector2(2, 3), Vector2.zero)
           a:ChangeMaterialShader(ShaderManager.Instance:FindShader('V/Character/Baked2'))
           a:GetMaterials()[1]:SetFloat('_intensity', 9)
           CommonConst.GlobalGpuSkinCrossFadeSwitch = true
           a:SetAnimation2('walk', Wrap.Loop, Fade.True, 0, 0.5))");
    frames(2, 0.1);
    EXPECT_EQ(renderer("a").shared_material(), own);
    EXPECT_EQ(own->shader()->name(), "V/Character/Baked2");
    EXPECT_EQ(own->texture_scale(), engine::Vector2(2, 3));
    EXPECT_EQ(own->get<float>("_intensity"), 9);
    EXPECT_THAT(own->keywords().names(),
                testing::UnorderedElementsAre("FROST", "ROOTOFF_BLENDON_CROSSFADEROOTOFF"));
    EXPECT_EQ(renderer("b").shared_material(), shared);

    // The shader is changed while the model is transparent. The second alpha must find it still
    // transparent, with FROST carried over from the opaque copy and the keyword of the fade left
    // behind.
    lua(R"(a:ChangeMaterialAlpha(0.5)
           a:ChangeMaterialShader(ShaderManager.Instance:FindShader('V/Character/Baked4'))
           a:ChangeMaterialAlpha(0.4))");
    const engine::Ref see_through = renderer("a").shared_material();
    EXPECT_EQ(see_through->shader()->name(), "V/Character/ModelTransparent");
    EXPECT_THAT(see_through->keywords().names(),
                testing::UnorderedElementsAre("FROST", "ROOTOFF_BLENDOFF"))
        << "no fade stays in it";

    // Back to normal, the model returns to the shared material and both of its own ones end, so it
    // can be drawn with the others again.
    lua("a:SetNormalEffect()");
    frames(2, 1);
    EXPECT_EQ(renderer("a").shared_material(), shared);
    EXPECT_FALSE(own || see_through);
}

TEST_F(BakedModels, AnExposedBoneHasOneJointAlsoAfterThePool) {
    Bundles bundles = figure("f", kBaked);
    std::string& text = file(bundles["f_baked"], "f_baked_record.record.json");
    auto record = nlohmann::json::parse(text);
    // merge_patch replaces the named keys and leaves the bone's other values, so the record stays
    // valid.
    record["bones"][0].merge_patch({{"isExposed", true}, {"name", "Socket"}, {"guid", "s"}});
    text = record.dump();
    install_all(bundles);
    // The second round may get the object that the first gave back. A joint added again on top of
    // the old one would make the count 2.
    for (int round = 0; round < 2; ++round) {
        make("a", "baked('f')");
        EXPECT_EQ(lua("a:GetTransform().childCount, a:GetBoneByName('Socket') ~= nil"), "1, true");
        lua("a:Destroy()");
    }
}

TEST_F(BakedModels, ARecordThatDoesNotFitGivesOneErrorAndNoPlayer) {
    // Each place in the record is paired with a value that doesn't fit there, and each round
    // damages just one, so its error can't come from another fault.
    const std::pair<const char*, const char*> faults[]{
        {"/textureWidth", "-8"},           {"/textureHeight", "3"},
        {"/rootBoneIndex", "2"},           {"/bones", "[{}]"},
        {"/bones/0/parentBoneIndex", "7"}, {"/clips/0/wrapMode", "2"},
        {"/clips/0/frames", "[]"},         {"/clips/1/pixelSegmentation", "100"},
        {"/clips/0/length", "1e30"},       {"/clips/0/rootMotionEnabled", "true"}};
    for (int i = 0; const auto& [place, value] : faults) {
        // A new name for each round, f0 to f9, keeps a record cached by an earlier round from
        // being used in place of the damaged one.
        const std::string name = "f" + std::to_string(i++);
        Bundles bundles = figure(name, kBaked);
        // A reference into the bundles, so that assigning to it below changes what is installed.
        std::string& text = file(bundles[name + "_baked"], name + "_baked_record.record.json");
        auto record = nlohmann::json::parse(text);
        record[nlohmann::json::json_pointer(place)] = nlohmann::json::parse(value);
        text = record.dump();
        install_all(bundles);
        forget_log();
        const ModelData& made = make("a", "baked('" + name + "')");
        // ElementsAre with one matcher also fails on a second error, so these frames prove that
        // the refused record isn't reported again with each update.
        frames(2);
        EXPECT_FALSE(made.GetInstanceObj()->component<GPUSkinningPlayerComponent>()->Player());
        EXPECT_THAT(errors(), testing::ElementsAre(testing::HasSubstr(name + "_baked"))) << place;
    }
}

}  // namespace
}  // namespace client
