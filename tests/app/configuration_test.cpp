/*
 * Checks how the client turns two Lua scripts, the platform table and the engine's ConfigTable,
 * into static settings that are spread over many classes. The fixture writes both scripts and
 * calls ClientInfo::ReadAllConfig, and the tests then look at the statics, at the log or at the
 * single-value readers that work on the loaded table. A second reading within a test starts from
 * what the first one left, and several expectations rest on that.
 */
#include <ctime>
#include <filesystem>

#include "core/host.h"
#include "core/settings/client_info.h"
#include "core/settings/common_const.h"
#include "core/settings/common_proxy.h"
#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "diag/console/console_server.h"
#include "diag/console/tcp_remote_server.h"
#include "diag/profilers/game_perform_test_module.h"
#include "net/http/http_accessor.h"
#include "platform/host_activity.h"
#include "platform/platform_msg_handler.h"
#include "resources/download/download_queue.h"
#include "resources/download/www_downloader2.h"
#include "script/lua_script_mgr.h"
#include "tests/platform/host_fixture.h"

namespace client {
namespace {

class ConfigurationTest : public HostTest {
protected:
    // `common` holds only the fields, since the table around them is added here, while `engine` is
    // a whole script and may be empty or broken. Each call overwrites the packaged scripts of the
    // call before.
    void read(const std::string& common, const std::string& engine, bool reload = false) {
        write("package/platform/platform.lua", "PlatformTable = { common = {" + common + "} }");
        // Which of the two is read depends on the build.
        write("package/scriptspak/engineconfig.lua", engine);
        write("package/scriptspak/engineconfig_debug.lua", engine);
        ClientInfo::ReadAllConfig(reload);
    }
    // Paths start at the test's folder, so a test can reach `writable/` as well as `package/`.
    void write(const std::string& path, const std::string& text) const {
        make_file(folder + "/" + path, text);
    }
};

TEST_F(ConfigurationTest, PutsEachKeyWhereItBelongs) {
    // The orientation is the host's answer and no key of either script, so it has to be set before
    // the reading.
    host->answers["GetOrientation"] = "landscape";
    read(R"(login_mode = "3", ditch_name = "shop", config_url = "http://a/", play_res_download = 1,
            logo_position_x = 7, log_report_server = "http://log", analysis_server = "http://a/",
            analysis_ftp_server = "ftp://a")",
         R"(ConfigTable = { EngineModule = { http_thread = 4, max_download_thread_count = 0,
                                              download_buffer_size = 4096 },
            PrintModule = { out_to_file = true }, res_download_timeout_second = 30,
            upload_engine_error = 1, lua_object_statistic = 1,
            lua_key_path = " keys\\a.txt " })");
    EXPECT_EQ(ClientInfo::LoginMode, 3);
    EXPECT_EQ(ClientInfo::DitchName, "shop");
    EXPECT_TRUE(CommonProxy::bPlayResDownload);
    EXPECT_TRUE(CommonProxy::bSceneResDownload) << "on unless the table says otherwise";
    EXPECT_EQ(ClientInfo::logoPositionX, 7);
    // The table gives only the x position, so this is the value that holds without a y.
    EXPECT_EQ(ClientInfo::logoPositionY, 90);
    EXPECT_TRUE(ClientInfo::IsHorizontal);
    EXPECT_EQ(PlatformMsgHandler::log_report_url, "http://log/report_k3game.php");
    EXPECT_EQ(PlatformMsgHandler::net_profiler_url, "") << "which isn't sent then";
    // This server is given with a slash at its end and the log server without one; either way a
    // single slash precedes the path. The FTP root gains the slash that it lacks.
    EXPECT_EQ(GamePerformTestModule::analysis_url, "http://a/api/analysisresult");
    EXPECT_EQ(GamePerformTestModule::ftp_root, "ftp://a/");
    EXPECT_EQ(HttpAccessor::threadNum, 4);
    EXPECT_EQ(WWWDownloader2::downloadBufferSize, 4096);
    EXPECT_TRUE(VLog::m_out_to_file);
    EXPECT_EQ(CommonProxy::ResDownloadTimeoutSecond, 30);
    // Lua reads the doubled backslash as one. The blanks around the path are cut off and the
    // backslash becomes a slash.
    EXPECT_EQ(CommonProxy::lua_key_path, "keys/a.txt");
    EXPECT_TRUE(zClientProxy::m_upload_engine_error);
    EXPECT_TRUE(CommonConst::LuaObjectStatistic());

    // What was taken out of the scripts since then falls back, or stays as it is.
    read("", "ConfigTable = { EngineModule = { http_thread = 0 } }", true);
    // Zero threads are not taken over, so the count is still 4. The missing switches go off, and
    // the missing timeout becomes 120 instead of keeping its 30.
    EXPECT_EQ(HttpAccessor::threadNum, 4);
    EXPECT_FALSE(VLog::m_out_to_file);
    EXPECT_FALSE(zClientProxy::m_upload_engine_error);
    EXPECT_EQ(CommonProxy::ResDownloadTimeoutSecond, 120);
}

// Otherwise a single wrong number in a downloaded script would end all updates.
TEST_F(ConfigurationTest, TakesOnlyNumbersThatTheClientCanStartWith) {
    // One number serves all three settings. The doubled braces are format's way to write the
    // single ones that Lua needs.
    const auto script = [](const std::string& number) {
        return format(R"(ConfigTable = {{ thread_stack_size = {0},
                EngineModule = {{ http_thread = {0}, max_download_thread_count = {0} }} }})",
                      number);
    };
    // -1 is below every limit, 1 is a fair number of threads but far too small a stack, and
    // 2000000000 still fits an int but exceeds both upper limits. Stacks have to end up between
    // 524288 and 67108864 bytes.
    for (const char* number : {"-1", "1", "2000000000"}) {
        read("", script(number));
        EXPECT_THAT(HttpAccessor::threadNum, testing::AllOf(testing::Ge(1), testing::Le(32)));
        EXPECT_EQ(DownloadQueue::m_download_thread_num, HttpAccessor::threadNum);
        EXPECT_GE(HttpAccessor::threadStackSize, 1 << 19);
        EXPECT_LE(HttpAccessor::threadStackSize, 1 << 26);
        EXPECT_EQ(WWWDownloader2::threadStackSize, HttpAccessor::threadStackSize);
    }
}

TEST_F(ConfigurationTest, GoesOnWithWhatItHas) {
    // ditch_name needs text and gets a number. What was read before it stays, here login_mode, and
    // config_url isn't reached. The engine text is no Lua at all, so each script logs an error of
    // its own, and the call still returns.
    read("login_mode = 1, ditch_name = 5, config_url = 'http://late/'", "this is no script");
    EXPECT_EQ(ClientInfo::LoginMode, 1);
    EXPECT_EQ(ClientInfo::ConfigUrl, "") << "the reading ended at the name";
    EXPECT_THAT(log(), testing::Contains(testing::HasSubstr("Load platform error, stop the game")));
    EXPECT_THAT(log(), testing::Contains(testing::HasSubstr("Load engineconfig error, stop the")));
}

TEST_F(ConfigurationTest, APlatformScriptThatFailsHalfwayIsntRead) {
    ClientInfo::DitchName = "before";
    // The text closes the fixture's table early and opens another for the braces that the fixture
    // adds, so the whole script parses. It fails only when run, after PlatformTable has been
    // filled with 'half', which must not be used all the same.
    read("ditch_name = 'half' } } error('disk') x = {{", "");
    EXPECT_EQ(ClientInfo::DitchName, "before");
    EXPECT_THAT(log(), testing::Contains(
                           testing::ContainsRegex("Load platform error, stop the game : .*disk")));
}

TEST_F(ConfigurationTest, AWritableScriptThatFailsGivesWayToThePackagedOne) {
    // An unclosed table can't be parsed. Both names are spoilt because either may be the one that
    // the build reads; the 9 can then come only from the package.
    write("writable/scriptspak/engineconfig.lua", "ConfigTable = {");
    write("writable/scriptspak/engineconfig_debug.lua", "ConfigTable = {");
    read("", "ConfigTable = { res_download_timeout_second = 9 }");
    EXPECT_EQ(CommonProxy::ResDownloadTimeoutSecond, 9);
}

TEST_F(ConfigurationTest, TheStoresReviewEndsWithItsLastDay) {
    // Gives the local date `offset` days from today as eight digits, which the script holds as a
    // plain number.
    const auto day = [](int offset) {
        const std::time_t time = std::time(nullptr) + offset * 86400;
        char text[16];
        std::strftime(text, sizeof text, "%Y%m%d", std::localtime(&time));
        return std::string(text);
    };
    // Today as the last day still counts, yesterday doesn't, and a day to come does.
    for (const auto& [last, on] : {std::pair(0, true), {-1, false}, {2, true}}) {
        read("is_ios_shenhe = 1, shenhe_end_time = " + day(last), "");
        EXPECT_EQ(CommonConst::IsIosShenhe, on) << last;
    }
    // The last case leaves this static switched on, which would outlast the test.
    CommonConst::IsIosShenhe = false;
}

TEST_F(ConfigurationTest, ReadersConvertAndTellWhatTheyCant) {
    read("", R"(ConfigTable = { a = "12", b = 2.5, c = true, d = {}, v = {1, 2, 3, 4},
                M = { x = 3.5 } })");
    int number = 5;
    ClientInfo::ReadConfigNumber("a", number);
    EXPECT_EQ(number, 12);
    // 2.5 becomes 2 and 3.5 becomes 4. The dot in the next name leads into the table M.
    EXPECT_EQ(ClientInfo::ReadConfigNumber("b"), 2) << "halves go to the even neighbour";
    EXPECT_EQ(ClientInfo::ReadConfigNumber("M.x"), 4);
    EXPECT_TRUE(ClientInfo::ReadConfigBool("c"));
    float real = 1;
    // A missing key does write: the 1 gives way to 0. A value that can't be converted, as below,
    // leaves the variable alone.
    ClientInfo::ReadConfigFloat("missing", real);
    EXPECT_EQ(real, 0);
    float four[4] = {};
    ClientInfo::ReadConfigVector4("v", four);
    EXPECT_EQ(four[3], 4);

    number = 5;
    forget_log();
    ClientInfo::ReadConfigNumber("d", number);
    // There is no table None, and the error names only the last part of the path, `key`.
    ClientInfo::ReadConfigNumber("None.key", number);
    EXPECT_EQ(number, 5);
    EXPECT_THAT(log(), testing::Contains(testing::ContainsRegex("Read Config Error.*table = d")));
    EXPECT_THAT(log(), testing::Contains(testing::ContainsRegex("Read Config Error.*table = key")));
}

TEST_F(ConfigurationTest, OpensTheRemoteConsoleOnlyWhenToldTo) {
    const auto echo = VLog::remote_echo.load();
    // A port alone opens nothing and isn't even taken over: the listener's port is still 9096.
    read("", "ConfigTable = { remote_listener_port = 9100 }");
    EXPECT_FALSE(TCPRemoteServer::Started);
    EXPECT_EQ(VLog::remote_echo.load(), echo) << "log lines are offered to nobody";
    EXPECT_EQ(TCPRemoteServer::listenerPort, 9096);
    EXPECT_EQ(logged("Open RemoteDebug:False"), 1);

    // Port 0 lets the system choose a free port. The listener is a temporary that ends with this
    // statement, which frees the port for the client.
    const int port = ConsoleServer::open(0)->port();
    read("", format("ConfigTable = {{ enable_remote_debug = true, remote_listener_port = {0} }}",
                    port));
    EXPECT_EQ(TCPRemoteServer::listenerPort, port);
    EXPECT_FALSE(ConsoleServer::open(port)) << "somebody listens there now";

    // Read again after an update.
    read("", "ConfigTable = { enable_remote_debug = true, remote_listener_port = -1 }", true);
    EXPECT_EQ(TCPRemoteServer::listenerPort, port);
}

}  // namespace
}  // namespace client
