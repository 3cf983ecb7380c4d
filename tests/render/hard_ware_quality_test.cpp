/*
 * Tests how the client settles on a quality level, what that level sets in the engine, and what is
 * reported of the device. The fixture describes one phone to the host and to the engine, and the
 * tests then alter that phone, the records or the static settings before they ask. Level, records
 * and answers are static state, so the order within a test matters: Init reads the device anew,
 * while the decision on animation is kept from its first asking.
 */
#include "render/quality/hard_ware_quality.h"

#include "core/settings/common_const.h"
#include "engine/application/device.h"
#include "engine/application/quality.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/object/describe.h"
#include "platform/bridge_text.h"
#include "script/lua_script_mgr.h"
#include "tests/platform/host_fixture.h"

namespace client {
namespace {

using Quality = HardWareQuality;
using testing::ElementsAre;
using testing::EndsWith;

class HardWareQualityTest : public HostTest {
protected:
    HardWareQualityTest() {
        // The frequency is answered in kHz and logged as 2775.00(MHz), which is 2841600 / 1024 and
        // not / 1000.
        host->answers = {{"GetNumberOfCPUCores", "8"}, {"GetCPUMaxFreqKHz", "2841600"}};
        engine::Device& device = engine::Device::current();
        device.model = "phone";
        device.processor = "ARM64";
        device.processors = 8;
        device.memory = 1024;
        device.graphics.name = "gpu";
        device.graphics.version = "ES 3.2";
    }
};

TEST_F(HardWareQualityTest, LevelSetsUpTheEngineAndTheTuning) {
    struct Case {
        int asked, preset, detail, materials;
        Quality::Record record;
        bool model_astc, scene_astc;
    };
    // Levels beyond the ends are brought back to them: -2 becomes 0 and 7 becomes 3. Level 3 has
    // no record of its own and shares mHighQuality. The material count doesn't rise with the
    // level: 1 at both ends, 2 between.
    const Case cases[] = {
        {-2, 0, 200, 1, Quality::mLowQuality, false, false},
        {1, 1, 300, 2, Quality::mMediumQuality, true, false},
        {2, 2, 400, 2, Quality::mHighQuality, true, true},
        {7, 3, 500, 1, Quality::mHighQuality, true, true},
    };
    for (const Case& expected : cases) {
        Quality::SetPlayerQualityLevel(expected.asked);
        EXPECT_EQ(Quality::GetPlayerQualityLevel(), expected.preset);
        EXPECT_EQ(engine::Quality::preset, expected.preset);
        EXPECT_EQ(engine::Quality::pixel_lights, 2);
        EXPECT_EQ(engine::shader_globals().max_level, expected.detail);
        EXPECT_EQ(Quality::GetParseSceneMatCntPerFrame(), expected.materials);
        // Compares addresses, since two records could hold equal values.
        EXPECT_EQ(&Quality::GetQualityInfo(), expected.record.get());
        EXPECT_EQ(Quality::ModelCanLoadASTCTexture(), expected.model_astc);
        EXPECT_EQ(Quality::SceneCanLoadASTCTexture(), expected.scene_astc);
    }
    EXPECT_THAT(log().back(),
                EndsWith("---------PlayerQualityLevel: Movie -level ---------------"));
    // Without this check even the lowest level, refused in the first row, may load ASTC.
    CommonConst::OpenTextureFormatASTCCheck = false;
    Quality::SetPlayerQualityLevel(Quality::Low);
    EXPECT_TRUE(Quality::ModelCanLoadASTCTexture());
}

TEST_F(HardWareQualityTest, RecordInPlaceOfAnotherHoldsAtOnce) {
    const auto record = std::make_shared<Quality::QualityInfo>();
    record->mTargetFrameRate = 60;
    // No SetPlayerQualityLevel follows, so the getter has to look the record up anew instead of
    // keeping values from when the level was set.
    Quality::SetLowQualityInfo(record);
    EXPECT_EQ(Quality::GetTargetFrameRate(), 60);
    // A null record is allowed; the rate is then 30.
    Quality::SetLowQualityInfo(nullptr);
    EXPECT_EQ(Quality::GetTargetFrameRate(), 30);
}

TEST_F(HardWareQualityTest, ScriptsFillAndReplaceRecords) {
    LuaScriptMgr& scripts = Singleton<LuaScriptMgr>::Instance();
    lua_State* L = scripts.GetL();
    // Puts the globals table on the stack for the class to be bound into; the pop below takes it
    // off again.
    lua_pushvalue(L, LUA_GLOBALSINDEX);
    scripts.state().classes().bind(L, engine::class_of<Quality>(), "HardWareQuality");
    lua_pop(L, 1);
    // The three values are written by three routes: the new record, the getter and the static
    // field. They meet in one object only if Lua hands on the record itself and not a copy.
    scripts.DoString(R"(
        local info = HardWareQuality.QualityInfo.New()
        info.mTargetFrameRate = 45
        HardWareQuality.SetLowQualityInfo(info)
        HardWareQuality.GetQualityInfo().mWornTime = 90
        HardWareQuality.mLowQuality.mPlayerCount = 7
        HardWareQuality.SetPlayerQualityLevel(0)
    )");
    const Quality::QualityInfo& info = Quality::GetQualityInfo();
    EXPECT_EQ(info.mTargetFrameRate, 45);
    EXPECT_EQ(info.mWornTime, 90);
    EXPECT_EQ(info.mPlayerCount, 7);
}

TEST_F(HardWareQualityTest, AnimationOnTheGraphicsProcessorIsDecidedOnce) {
    EXPECT_FALSE(Quality::SupportAnimationInstance());
    EXPECT_THAT(log().back(), EndsWith("[Key-Path] : Lua close AnimationInstance"));
    // Comes too late, as the first answer stands.
    CommonConst::OpenAnimationInstance = true;
    EXPECT_FALSE(Quality::SupportAnimationInstance());
    CommonConst::OpenAnimationInstance = false;
}

TEST_F(HardWareQualityTest, DeviceIsAskedAndLogged) {
    engine::Device::current().graphics.astc_rgba = false;
    Quality::Init();
    EXPECT_FALSE(Quality::SupportTextureFormatASTC());
    EXPECT_TRUE(ZDevice::Instance().Is1024M());
    Quality::PrintDeviceInfo();
    // ElementsAre covers the whole log, so nothing else may be written, not even by Init.
    EXPECT_THAT(
        log(), ElementsAre(
                   EndsWith("This Device's cpuName = ARM64, devcieModel = phone"),
                   EndsWith("processorCount = 8, cpuCores = 8, processorFreq = 2775.00(MHz)"),
                   EndsWith("graphicsDeviceName = gpu, graphicsDeviceVersion = ES 3.2, "
                            "isMetalGraphicAPI = False, graphicsPixelFillrate = -1"),
                   EndsWith("systemMemorySize = 1024, graphicsMemorySize = 0"),
                   EndsWith("SupportImmageEffct = True, SupportRenderTexture = True, "
                            "SupportStencilBuffer = 1"),
                   EndsWith("supportRenderTextureARGBHalf = True, "
                            "supportRenderTextureRGB111110Float = True， "
                            "supportRenderTextureDefaultHDR = True, supportTextureRGBAHalf = True"),
                   EndsWith("supportInstancing = True, supportTextureFormatASTC = False")));

    // 1024 is the last size that Is1024M accepts. Init has to run again to take in both changes.
    engine::Device::current().memory = 1025;
    engine::Device::current().graphics.version = "METAL 2";
    Quality::Init();
    EXPECT_FALSE(ZDevice::Instance().Is1024M());
    EXPECT_TRUE(Quality::IsMetalGraphicAPI());

    // A missing answer isn't replaced by a default; the error leaves Init.
    host->answers.erase("GetNumberOfCPUCores");
    EXPECT_THROW(Quality::Init(), AnswerError);
}

}  // namespace
}  // namespace client
