/*
 * Timers, debug switches, the queue for the error window, uploads of errors and the low memory
 * step are tested here, partly through Lua. A logged error goes through VLog to StatHelper, which
 * may queue it for the window or post it as a form to error_url, as mErrorPrint and
 * m_upload_lua_error decide. These switches and the url are static state, so a test sets them
 * before the errors it counts. Posts need HttpAccessor's OnUpdate, which the waiting loops call in
 * each turn.
 */
#include "diag/stats/stat_helper.h"

#include <thread>

#include "core/log/vlog.h"
#include "core/settings/common_proxy.h"
#include "engine/application/time.h"
#include "engine/scene/scene.h"
#include "net/game_server/protocal.h"
#include "net/http/http_accessor.h"
#include "platform/zdevice.h"
#include "render/quality/hard_ware_quality.h"
#include "tests/support/allocations.h"
#include "tests/support/game_fixture.h"
#include "tools/studio_service/http_service.h"
#include "ui/toolkit/text/ui_label.h"

namespace client {
namespace {

using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

using Stats = ClientTest;

TEST_F(Stats, TimersLogWhatPassed) {
    lua("stats = StatHelper.Instance() stats:BeginTimer('login')");
    frame(1.5);
    // Seconds are returned and milliseconds logged: 1.5 becomes 1500.00ms. A name that was not
    // begun gives 0 and is logged all the same.
    EXPECT_EQ(lua("stats:EndTimer('login')"), "1.5");
    frame(1);
    EXPECT_EQ(lua("stats:EndTimer('login')"), "2.5") << "the start stays";
    EXPECT_EQ(lua("stats:EndTimer('never')"), "0");
    EXPECT_EQ(logged("[key_stat] login: 1500.00ms"), 1);
    EXPECT_EQ(logged("[key_stat] never: 0.00ms"), 1);
}

TEST_F(Stats, SwitchesReachThoseThatReadThem) {
    // The switch is asked when a debug line is written, so a line that comes too early is lost,
    // not kept for later.
    VLog::getOpenLogDebug = StatHelper::GetOpenLogDebug;
    VLog::LogDebug("too early");
    lua("StatHelper.Instance():SetOpenLogDebug(true)");
    VLog::LogDebug("in time");
    EXPECT_EQ(logged("too early"), 0);
    EXPECT_EQ(logged("in time"), 1);
    EXPECT_EQ(logged("set log debug : True"), 1);
}

// Up to six of the scripts' errors wait. The engine's own never do.
TEST_F(Stats, ErrorsWaitForTheWindow) {
    VLog::LuaLog(kError, "before");
    StatHelper::mErrorPrint = true;
    VLog::LogError("the engine's");
    // The first six stay; the seventh and eighth are dropped. The error from before the switch,
    // the engine's own and the warning are not queued at all.
    for (int i = 1; i <= 8; ++i) VLog::LuaLog(kError, "error " + std::to_string(i));
    VLog::LuaLog(kWarn, "a warning");
    Lines waiting;
    for (; StatHelper::NeedShowErrorWindow(); StatHelper::RemoveFirstErrorInfo()) {
        waiting.push_back(StatHelper::GetFirstErrorInfo());
    }
    EXPECT_EQ(waiting, (Lines{"error 1", "error 2", "error 3", "error 4", "error 5", "error 6"}));
    // Removing from the empty queue changes nothing, and its first entry reads as an empty text.
    StatHelper::RemoveFirstErrorInfo();
    EXPECT_EQ(StatHelper::GetFirstErrorInfo(), "");
}

// The url has to be in place before the first error is logged: a text that found none is used up
// and is not sent later.
class Uploads : public ClientTest {
public:
    Uploads() {
        HttpAccessor::Instance().Start();
        StatHelper::Instance();
        StatHelper::m_upload_lua_error = true;
        CommonProxy::error_url = studio.url("/error.php");
        studio.answer("/error.php", {.body = "ok"});
    }
    ~Uploads() override { end_client(); }  // before the service

    std::vector<std::vector<std::pair<std::string, std::string>>> forms() const {
        std::vector<std::vector<std::pair<std::string, std::string>>> all;
        for (const service::Request& sent : studio.requests("/error.php"))
            all.push_back(sent.form());
        return all;
    }
    // Counts requests that reached the service. The answer may still be on its way, so a test
    // about the answer waits for its log line as well.
    void until_posted(std::size_t count) {
        frames_until([&] {
            HttpAccessor::Instance().OnUpdate();
            return studio.requests("/error.php").size() >= count;
        });
    }

    service::HttpService studio;
};

TEST_F(Uploads, TellTheStudioOfEachErrorOnce) {
    Protocal::g_read_msg_type = 301;
    // Quotes, &, = and Chinese characters would spoil a form that was not encoded; the text must
    // come back unchanged.
    const std::string text = "attempt to index 'hero' & 'herd' = 你好";
    VLog::LuaLog(kError, text);
    VLog::LuaLog(kError, text);
    until_posted(1);
    auto form = forms().at(0);
    ASSERT_EQ(form.size(), 7u);
    // The time differs from run to run, so its shape is checked and the field emptied before all
    // seven are compared in order.
    EXPECT_THAT(form[5].second, testing::MatchesRegex("....-..-.. ..:..:.."));
    form[5].second.clear();
    EXPECT_THAT(
        form, ElementsAre(std::pair("sys_type", ZDevice::Instance().getDeviceModel()),
                          std::pair("res_ver", "120375"), std::pair("code_type", "lua"),
                          std::pair("error_id", StatHelper::StrToMD5(text)), std::pair("msg", text),
                          std::pair("cur_time", ""), std::pair("code_ver", "0000")));
    EXPECT_EQ(logged("start upload lua error"), 1);
    EXPECT_EQ(logged("upload error NetId = 301"), 1);
    frames_until([] {
        HttpAccessor::Instance().OnUpdate();
        return logged("upload error log success, Http Status Code: 200") > 0;
    });
}

// Two long errors that differ late count as one. Characters are counted, not bytes.
TEST_F(Uploads, KnowAnErrorByItsFirstCharacters) {
    std::string most;
    for (int i = 0; i < 199; ++i) most += "你";
    // The first text has 200 characters and is hashed whole. The other two have 201 and are known
    // by their first 199, so they share an id and the third is not sent. The message itself goes
    // out uncut.
    VLog::LogError(most + "a");
    VLog::LogError(most + "ab");
    VLog::LogError(most + "cd");
    until_posted(2);
    ASSERT_EQ(forms().size(), 2u);
    EXPECT_EQ(forms()[0][3].second, StatHelper::StrToMD5(most + "a"));
    EXPECT_EQ(forms()[1][3].second, StatHelper::StrToMD5(most));
    EXPECT_EQ(forms()[1][4].second, most + "ab");
    EXPECT_EQ(forms()[1][2].second, "engine");
}

TEST_F(Uploads, ThatFailAreNotRepeated) {
    // Without a url the upload still counts as started and the text as seen, so its repeat is
    // ignored once the url is set. The refused text makes the second start, and its three requests
    // are tries of one post.
    CommonProxy::error_url.clear();
    VLog::LuaLog(kError, "nowhere to go");
    EXPECT_EQ(logged("Have not get the CommonProxy.error_url, can't send wwwform"), 1);
    CommonProxy::error_url = studio.url("/error.php");
    studio.answer("/error.php", {.status = 500});
    VLog::LuaLog(kError, "nowhere to go");
    VLog::LuaLog(kError, "refused");
    frames_until([] {
        HttpAccessor::Instance().OnUpdate();
        return logged("upload error log failed: ") > 0;
    });
    EXPECT_EQ(studio.requests("/error.php").size(), 3u) << "the engine's tries";
    VLog::LuaLog(kError, "refused");
    frames(3);
    EXPECT_EQ(logged("start upload lua error"), 2);
}

// With everything off, an error takes no lock and a frame no memory.
TEST_F(Stats, CostNothingWhileTheyAreOff) {
    if (!allocations_are_counted()) GTEST_SKIP() << "needs a sanitizer";
    StatHelper::Instance();
    frames(3);
    EXPECT_EQ(allocations_of([this] { frame(); }), 0);
    EXPECT_EQ(allocations_of([] { StatHelper::AlertWindow("lua", "an error", true); }), 0);
}

using InTheGame = GameTest;

TEST_F(InTheGame, TheConfigurationBringsErrorsToTheWindow) {
    for (const char* name : {"engineconfig", "engineconfig_debug"}) {
        make_file(writable + "/scriptspak/" + name + ".lua",
                  "ConfigTable = {upload_lua_error = 1, PrintModule = {error_printer = 1}}");
    }
    VLog::alertWindow = nullptr;  // as in a game without a test
    // lost is cleared before the error is raised, so one error comes out however many frames
    // follow.
    start_game_with("function update() if lost then lost = nil error('no sword') end end");
    EXPECT_TRUE(StatHelper::m_upload_lua_error);
    lua("lost = true");
    frames(3);
    const engine::SceneObject* const text = engine::Scene::find("ErrorPanel/Scroll");
    ASSERT_TRUE(text);
    EXPECT_THAT(text->component_in_children<UILabel>()->text(), HasSubstr("no sword"));
    EXPECT_EQ(logged("start upload lua error"), 1);
}

TEST_F(InTheGame, LowMemoryHalvesEveryTimeWithoutALimit) {
    start_game_with("");
    const float models = CommonConst::ModelResCacheTime,
                worn = HardWareQuality::GetQualityInfo().mWornTime;
    CommonConst::TemplateFactoryCacheTime = 20;
    CommonConst::SceneTileResMaxCacheCnt = 100;
    CommonConst::SceneTileResMinCacheCnt = 10;
    lua("StatHelper.Instance():DoLowMemory()");
    // The maximum comes down from 100 to 40 and the minimum goes up from 10 to 20. With a maximum
    // of 12 the minimum becomes 12 instead, so it does not end above the maximum.
    EXPECT_EQ(CommonConst::SceneTileResMaxCacheCnt, 40);
    EXPECT_EQ(CommonConst::SceneTileResMinCacheCnt, 20);
    CommonConst::SceneTileResMaxCacheCnt = 12;
    lua("StatHelper.Instance():DoLowMemory()");
    EXPECT_EQ(CommonConst::SceneTileResMinCacheCnt, 12);
    // Halved twice, from 20 to 10 to 5; cleaning the caches afterwards leaves it there.
    EXPECT_EQ(CommonConst::TemplateFactoryCacheTime, 5);
    EXPECT_EQ(CommonConst::ModelResCacheTime, models / 4);
    EXPECT_EQ(HardWareQuality::GetQualityInfo().mWornTime, worn / 4);
    lua("StatHelper.Instance():CleanAllTemplateCaches()");
    EXPECT_EQ(CommonConst::TemplateFactoryCacheTime, 5);
}

}  // namespace
}  // namespace client
