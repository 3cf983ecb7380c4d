/*
 * Checks the lighting values that reach the shaders as globals, keywords and material properties.
 * A controller publishes its saved fields on waking, and later writes from Lua publish again, each
 * by its own rule. The quality level picks the entry of the fog arrays, so it has to be set before
 * the controller wakes. The period tests drive a second component that blends the controller's
 * arrays over time, and they follow it through the light intensity. Within a test the steps build
 * on each other, so their order matters.
 */
#include "render/lighting/light_probe_utility.h"
#include "render/lighting/scene_environment_ctrl.h"
#include "render/lighting/shader_global_ctrl.h"
#include "render/quality/hard_ware_quality.h"
#include "tests/lighting/lighting_fixture.h"

namespace client {
namespace {

using SceneValues = LightingTest;
constexpr float kInfinite = std::numeric_limits<float>::infinity();

Vector4 number(float value) { return {value, 0, 0, 0}; }

TEST_F(SceneValues, WakingPublishesWhatTheAuthorsSaved) {
    place<ShaderGlobalCtrl>(R"("fogStarts": [1, 2, 3, 4], "fogEnds": [9, 9, 13, 9],
        "fogWeights": [0, 0, 1], "fogHeights": [1, 1, 4, 1], "gTimeLightIntensity": 2,
        "gMainLightDir": [0, 3, 4], "gSceneRampSmooth": 0.25, "mOpenFlow": true,
        "gTerrainHeight": 4, "gShadowHeight": 2, "mCubemapIntensity": 0.5, "mOpenLut": false)");
    // The third entry of the fog arrays is used here: start 3, end 13, weight 1, height 4. The
    // shaders get reciprocals to multiply by, 1 / (13 - 3) = 0.1 and 1 / 4 = 0.25. The main
    // light's direction is normalised: (0, 3, 4) has length 5 and becomes (0, 0.6, 0.8).
    expect_globals({{"_GlobalFogStart", number(3)},
                    {"_GlobalFogEnd_Start_T", number(0.1f)},
                    {"_GlobalFogWeight", number(1)},
                    {"_GlobalFogHeight", number(4)},
                    {"_GlobalFogHeight_T", number(0.25f)},
                    {"_GlobalFogHeightWeight", number(0)},
                    {"_GlobalMainLightDir", {0, 0.6f, 0.8f, 0}},
                    {"_GlobalMainLightColor", Vector4(1.96f)},
                    {"_GlobalSpecularLightColor", Vector4(9)},
                    {"_GlobalModelTimeLightColor", Vector4(2)},
                    {"_GlobalCameraLightDir", {0.3f, 0.8f, -0.6f, 0}},
                    {"_GlobalSceneSpecularLight2", {0.5f, 0.5f, -0.5f, 0.5f}},
                    {"_SceneShadowColor", {0.6196f, 0.6196f, 0.6196f, 1}},
                    {"_SceneRampSmooth", number(0.25f)},
                    {"_SceneOutline", number(0.1f)},
                    {"_O1SceneRampSmooth", number(0.25f)},
                    {"_GlobalFlowGloss", number(0)},
                    {"_GlobalTerrainHeight", number(4)},
                    {"_SceneShadowOffsetY", number(2)},
                    {"_GlobalModelCubemapIntensity", number(0.5f)}});
    EXPECT_TRUE(keyword("_VFOG") && keyword("_FLOW_OFF") && !keyword("_FLOW_ON"));
    EXPECT_TRUE(keyword("_GAMMACORRECT_ON") && keyword("_COLORGRADING_OFF"));

    // The first controller goes at once, so that Lua sees no instance before the next one wakes.
    destroy_now(&ShaderGlobalCtrl::Instance()->object());
    EXPECT_EQ(lua("ShaderGlobalCtrl.Instance"), "nil");
    MeshRenderer* const box = show({0, 0, 0}, 1, {});
    SceneObject* const next = SceneObject::create();
    // An inactive object doesn't wake its component, which leaves time to fill the fields.
    // Activating it then publishes them.
    next->set_active(false);
    auto* const scene = next->add_component<ShaderGlobalCtrl>();
    scene->mSkybox = &box->object();
    scene->mSkyboxBlend = 0.5f;
    next->set_active(true);
    // Without saved fog arrays the range and the height are zero, and their reciprocals are
    // expected as infinity, not as zero or an error.
    expect_globals({{"_GlobalFogEnd_Start_T", number(kInfinite)},
                    {"_GlobalFogHeight_T", number(kInfinite)},
                    {"_GlobalTerrainHeight", number(0)},
                    {"_GlobalModelCubemapIntensity", number(1)}});
    EXPECT_TRUE(keyword("_COLORGRADING_ON") && !keyword("_COLORGRADING_OFF"));
    EXPECT_EQ(box->shared_material()->get<float>("_Duration"), 0.5f);

    // This one is given no blend. It takes 0.5 from the "_Duration" that the controller before it
    // wrote into the box's shared material.
    SceneObject* const without_blend = SceneObject::create();
    without_blend->set_active(false);
    without_blend->add_component<ShaderGlobalCtrl>()->mSkybox = &box->object();
    without_blend->set_active(true);
    EXPECT_EQ(ShaderGlobalCtrl::Instance()->mSkyboxBlend, 0.5f) << "its material has one";
}

TEST_F(SceneValues, EachWriteOfAScriptPublishesByItsRule) {
    place<ShaderGlobalCtrl>();
    lua("s = ShaderGlobalCtrl.Instance  gray = Color.New(0.5, 0.5, 0.5, 1)");
    // All steps run on one controller, so each starts from what the earlier ones left. Fog from 10
    // to 30 gives 1 / 20 = 0.05, and an end equal to the start gives infinity. Gray 0.5 times
    // intensity 2 is 1, with alpha 2; the main light is squared on top, which makes the alpha 4.
    // CloseHDRandLinear alone leaves that 4 standing until AllSet publishes the plain 2. After
    // InitEditorEnv the shadow colour is black, whatever a script writes.
    const std::pair<const char*, std::vector<Published>> steps[] = {
        {"s.FogEnd = 30  s.FogStart = 10", {{"_GlobalFogEnd_Start_T", number(0.05f)}}},
        {"s.FogEnd = 10", {{"_GlobalFogEnd_Start_T", number(kInfinite)}}},
        {"s.ModelAmbientIntensity = 2  s.ModelEnvColorLow = gray",
         {{"_GlobalModelAmbientColor", {1, 1, 1, 2}}}},
        {"s.MainLightColor = gray  s.MainLightIntensity = 2",
         {{"_GlobalMainLightColor", {1, 1, 1, 4}}, {"_GlobalMainLightColorLinear", {1, 1, 1, 2}}}},
        {"s:CloseHDRandLinear()", {{"_GlobalMainLightColor", {1, 1, 1, 4}}}},
        {"s:AllSet()",
         {{"_GlobalMainLightColor", {1, 1, 1, 2}}, {"_GlobalSpecularLightColor", Vector4(3)}}},
        {"s.CameraLightColor = gray",
         {{"_GlobalCameraLightColorLinear", {0.215f, 0.215f, 0.215f, 1}}}},
        {"s.SceneSpecularLightIntensity = 7",
         {{"_GlobalSceneSpecularLight", {0.3f, 0.8f, -0.6f, 7}}}},
        {"s.Flow2DirectAndSpeed = Vector4.New(1, 2, 3, 4)",
         {{"_GlobalFlow2DirectAndSpeed", {1, 2, 3, 4}}}},
        {"s.ShadowColor = gray", {{"_SceneShadowColor", {0.5f, 0.5f, 0.5f, 1}}}},
        {"ShaderGlobalCtrl.InitEditorEnv()  s.ShadowColor = gray",
         {{"_SceneShadowColor", {0, 0, 0, 1}}, {"_GlobalMainLightDir", {1, 1, 1, 0}}}},
    };
    for (const auto& [script, published] : steps) {
        SCOPED_TRACE(script);
        lua(script);
        expect_globals(published);
    }
    EXPECT_TRUE(keyword("_GAMMACORRECT_OFF") && keyword("_COLORGRADING_OFF"));
    // A script can't write the fog weight: the attempt raises an error.
    EXPECT_NE(lua_failure("s.FogWeight = 2"), "");
    // Reading level -1 gives the list of level 0, but writing to level 7 doesn't end up in the
    // list of level 3.
    EXPECT_EQ(lua("s:SetLayerCullDistanceByLevel(0, {5}) s:SetLayerCullDistanceByLevel(7, {6})"
                  "return s:GetLayerCullDistanceByLevel(-1)[1], #s.layerCullDistance3"),
              "5, 0");
}

TEST_F(SceneValues, ALevelChoosesFogShadersAndObjects) {
    // The controller reads the level as it wakes, so this comes before placing it.
    HardWareQuality::SetPlayerQualityLevel(1);
    const Transform& root = place(R"({"components": [{"class": "ShaderGlobalCtrl",
        "fogStarts": [10, 11, 12, 13], "fogWeights": [0, 0.5, 1, 1],
        "mLowNoShow": {"object": "a"}, "mLowAndMiddleNoShow": {"object": "b"}}],
        "children": [{"id": "a"}, {"id": "b"}]})")
                                ->transform();
    // Levels are clamped to 0 to 3: -4 becomes 0 and 9 becomes 3. Object a is hidden at level 0
    // only, b at levels 0 and 1, and both come back when the level rises.
    const struct {
        const char* script;
        int level;
        bool a, b;
    } cases[] = {{"assert(ShaderGlobalCtrl.Instance.Level == 1)", 1, true, false},
                 {"ShaderGlobalCtrl.Instance.Level = -4", 0, false, false},
                 {"ShaderGlobalCtrl.Instance.Level = 2", 2, true, true},
                 {"ShaderGlobalCtrl.Instance.Level = 9", 3, true, true}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.script);
        lua(c.script);
        // A new level publishes another fog start, 10 plus the level. The weight stays at 0.5, the
        // entry for the level 1 at which the controller woke.
        expect_globals(
            {{"_GlobalFogStart", number(float(10 + c.level))}, {"_GlobalFogWeight", number(0.5f)}});
        EXPECT_EQ(shader_globals().max_level, 200 + 100 * c.level);
        EXPECT_EQ(ShaderGlobalCtrl::HardWareLevel, c.level);
        EXPECT_EQ(root.children()[0]->object().active(), c.a);
        EXPECT_EQ(root.children()[1]->object().active(), c.b);
    }
}

TEST_F(SceneValues, TheShadersTimeLosesAThousandAFrame) {
    frame(2500.25);
    place<ShaderGlobalCtrl>();
    // The clock stands at 2500.5, 2500.75 and 2501. One thousand more is taken off in each frame
    // while the rest is still above a thousand: 1500.5, then 500.75, and then 501 with nothing
    // further taken.
    for (const float expected : {1500.5f, 500.75f, 501.0f}) {
        frame(0.25);
        EXPECT_FLOAT_EQ(shader_globals().get<float>("_GlobalTime"), expected);
    }
}

TEST_F(SceneValues, TheGradientKeepsItsPackings) {
    const Color sky{1, 0.5f, 0.25f, 1}, equator{0.2f, 0.2f, 0.2f, 1}, ground{0, 0.125f, 0, 1};
    // The same gradient with sky and ground exchanged, their factors along with them. Only the y
    // of the first three vectors may change its sign, so after flipping it back all seven must
    // agree.
    auto upside_down =
        LightProbeUtility::SetGradientAmbientSHCoefficients(ground, equator, sky, 2, 1, 1);
    for (std::size_t i = 0; i < 3; ++i) upside_down[i].y *= -1;
    // This call has to be the later one, because the globals checked below keep the values of the
    // last call.
    const auto upright =
        LightProbeUtility::SetGradientAmbientSHCoefficients(sky, equator, ground, 1, 1, 2);
    for (std::size_t i = 0; i < 7; ++i) expect_near(upright[i], upside_down[i], "vector ");
    expect_globals(
        {{"model_kovra_SHAg", upright[1]}, {"model_kovra_SHBb", {0, 0, upright[6].z, 0}}});

    PropertyBlock block;
    // The property block gets the last vector with y and z exchanged and 1 as its w, unlike the
    // order in the returned array.
    LightProbeUtility::SetSHCoefficients({5, 5, 5}, block);
    EXPECT_EQ(block.get<Vector4>("model_kovra_SHC"),
              Vector4(upright[6].x, upright[6].z, upright[6].y, 1));
    EXPECT_FLOAT_EQ(block.get<Vector4>("model_kovra_SHAr").z, 0.1f);
}

// Three periods with the light intensities 1, 2 and 3; the last has no fog colour.
class Periods : public LightingTest {
public:
    Periods() {
        place(R"({"components": [{"class": "SceneEnvironmentCtrl", "speed": 1, "intensity": 0},
            {"class": "ShaderGlobalCtrl", "sunIntensitys": [1, 2, 3], "skyboxBlends": [0, 0.5, 1],
             "sunColors": [[1, 1, 1, 1], [1, 1, 1, 1], [1, 1, 1, 1]],
             "fogColors": [[0, 0, 0, 1], [1, 0, 0, 1]]}]})");
        lua("periods = SceneEnvironmentCtrl.Instance()");
    }
    // Reads the first component only, which is enough because the sun colours are white and the
    // intensity fills all components alike.
    static float light() { return shader_globals().get<float>("_GlobalTimeLightColor"); }
};

TEST_F(Periods, GoRoundByTheRealClock) {
    lua("periods:SetLoop(true)");
    // At speed 1 a period lasts one second, so a quarter adds 0.25. From the last period it goes
    // straight back to the first, 3 to 1 in one second, which takes off 0.5 a frame.
    for (const float expected :
         {1.25f, 1.5f, 1.75f, 2.0f, 2.25f, 2.5f, 2.75f, 3.0f, 2.5f, 2.0f, 1.5f, 1.0f}) {
        frame(0.25);
        EXPECT_FLOAT_EQ(light(), expected);
    }
    // At speed 0 the light stays where the round ended.
    lua("periods.speed = 0");
    frame();
    EXPECT_FLOAT_EQ(light(), 1);
}

TEST_F(Periods, GoOnWithTheSameOneAfterABreak) {
    lua("periods:SetLoop(true)");
    frames(3, 0.25);
    lua("periods:SetLoop(false)");
    frame(0.25);
    // The loop had come to 1.75. Starting again keeps the period but not the progress in it: 0.125
    // seconds lead from 1 to 1.125.
    lua("periods:SetLoop(true)");
    frame(0.125);
    EXPECT_FLOAT_EQ(light(), 1.125f);
}

TEST_F(Periods, ChangeAtOnceOrOverTime) {
    MeshRenderer* const box = show({0, 0, 0}, 1, {});
    expose("box", &box->object());
    lua("periods:GetShaderGlobalCtrl().Skybox = box  periods:SetColorByTime(1, false, 0)");
    // Without a blend the values of period 1 are there before any frame has run: red fog, light 2
    // and the skybox blend 0.5.
    expect_globals({{"_GlobalFogColor", {1, 0, 0, 1}}, {"_GlobalTimeLightColor", Vector4(2)}});
    EXPECT_EQ(box->shared_material()->get<float>("_Duration"), 0.5f);
    // Three periods have the indices 0 to 2. Index 3 is reported once and leaves CurTime at 0.
    EXPECT_EQ(
        lua("periods.CurTime = 3  periods:SetColorByTime(3, false, 0)  return periods.CurTime"),
        "0");
    EXPECT_EQ(logged("[WeatherTimeCtrl] SetColorByTime time is error time:3"), 1);

    // The blend starts from the light that is shown, 2, although CurTime is 0. A frame covers 0.25
    // / 0.625 = 0.4 of the way, and the third would overshoot, so it stops at 3.
    lua("periods:SetColorByTime(2, true, 0.625)");
    for (const float expected : {2.4f, 2.8f, 3.0f}) {
        frame(0.25);
        EXPECT_FLOAT_EQ(light(), expected);
    }
    EXPECT_EQ(lua("periods.CurTime"), "2");
    // Period 2 has no fog colour, so the red of period 1 stays.
    expect_globals({{"_GlobalFogColor", {1, 0, 0, 1}}});

    lua("periods:SetColorByTime(0, true, 1)");
    frame(0.25);
    EXPECT_FLOAT_EQ(light(), 2.5f);
    lua("periods:SetColorByTime(2, true, 1)");  // it turns back half-way
    // A new blend starts at the value reached, 2.5, not at a whole period. Half of the way to 3 is
    // 2.75.
    frame(0.5);
    EXPECT_FLOAT_EQ(light(), 2.75f);
    // An immediate change also has to end the running blend, or the next frame would move the
    // light away from 1.
    lua("periods:SetColorByTime(0, false, 0)");
    frame(0.25);
    EXPECT_FLOAT_EQ(light(), 1) << "nothing leads away from it any more";
}

}  // namespace
}  // namespace client
