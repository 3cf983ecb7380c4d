#include "core/log/vlog.h"

#include <gmock/gmock.h>

#include "core/text/text.h"
#include "tests/core/log/vlog_fixture.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::EndsWith;
using testing::IsEmpty;
using testing::MatchesRegex;

TEST_F(VLogTest, RotatesThePreviousFileThroughItsIndex) {
    VLog::OpenLog(folder);
    const std::string name = log_name();
    EXPECT_THAT(name, MatchesRegex("log_[0-9]{4}_[0-9]{2}_[0-9]{2}\\.log"));
    EXPECT_EQ(read_file("log.in"), name + "\n");
    VLog::Log("first run");

    write_file("last_log.log", "older");
    VLog::OpenLog(folder);
    EXPECT_THAT(lines("last_log.log"), ElementsAre(EndsWith("first run")));
    EXPECT_EQ(read_file(name), "");
    EXPECT_EQ(read_file("log.in"), name);

    write_file("log.in", "log_gone.log\r\n");
    for (int start = 0; start < 2; ++start) {
        VLog::OpenLog(folder);
        EXPECT_EQ(read_file("log.in"), "log_gone.log\n" + name);
    }
}

TEST_F(VLogTest, SendsNoFileThatIsNoLog) {
    const std::filesystem::path outside = folder.parent_path() / "outside.log";
    std::ofstream(outside) << "secret";
    write_file("preferences.json", "secret");
    for (const std::string& named :
         {outside.string(), "../" + outside.filename().string(), std::string("preferences.json")}) {
        write_file("log.in", named);
        VLog::OpenLog(folder);
        EXPECT_EQ(read_file("log.in"), log_name()) << named;
        EXPECT_FALSE(std::filesystem::exists(folder / "last_log.log")) << named;
    }
}

TEST_F(VLogTest, SendsEachLineWhereTheSwitchesSay) {
    record_hooks();
    VLog::m_log_to_xcode_logcat = true;
    VLog::m_log_by_stream_write = true;
    VLog::Log("before {0}", "opening");
    EXPECT_THAT(printed, ElementsAre(MatchesRegex("\\[....-..-.. ..:..:..\\] Engine \\(Info\\): "
                                                  "before opening")));

    VLog::OpenLog(folder);
    VLog::m_log_by_agent = false;
    VLog::LogWarning("{0}");
    VLog::LuaLog(kError, "oops");
    VLog::PerformanceLog("fast");
    EXPECT_THAT(lines(log_name()), ElementsAre(EndsWith("] Engine (Warn): {0}"),
                                               EndsWith("] Lua (Error): oops"), "fast"));

    VLog::m_log_by_stream_write = false;
    VLog::m_log_by_agent = true;
    VLog::EngineLog(kLogLevelCount, "too detailed");
    VLog::PerformanceLog("no agent for this");
    VLog::LogError("from {0}", "agent");
    VLog::DebugLog(kDebug, "LuaLog {0}", std::vector<FormatArg>{1, true});
    EXPECT_EQ(lines(log_name()).size(), 4u);
    EXPECT_THAT(lines(log_name()).back(), MatchesRegex("\\[.* Engine 1\\] from agent"));
    EXPECT_THAT(lines("game_debug.log"), ElementsAre(EndsWith("LuaLog {0} 1 True")));

    VLog::m_out_to_file = false;
    printed.clear();
    echoed.clear();
    VLog::Log("only echoed");
    EXPECT_THAT(printed, IsEmpty());
    EXPECT_THAT(echoed, ElementsAre("only echoed"));
    EXPECT_THAT(alerts, ElementsAre("lua+oops", "engine+from agent"));
}

// Otherwise whoever captures the engine's errors for this log would get its own back.
TEST_F(VLogTest, ErrorsReachTheEnginesConsoleAsPlainLines) {
    record_hooks();
    VLog::m_log_to_xcode_logcat = true;
    VLog::LogError("broken");
    EXPECT_THAT(printed, ElementsAre("broken"));
}

TEST_F(VLogTest, AsksItsSwitchesForTheSpecialLines) {
    record_hooks();
    VLog::LogDebug("closed");
    VLog::getOpenLogDebug = [] { return true; };
    VLog::LogDebug("open {0}", 1);
    VLog::IfLog("off");
    VLog::debugUILog = true;
    VLog::IfLog("on");
    VLog::LogWarningOrError("warning");
    VLog::m_up_bug_log_level = true;
    VLog::LogWarningOrError("error");
    VLog::LogTest("{0}", "x");
    EXPECT_THAT(echoed, ElementsAre("open 1", "on", "warning", "error", "TestTag: x"));
    EXPECT_THAT(alerts, ElementsAre("engine+error"));
}

TEST_F(VLogTest, CutsLongLinesForTheAgents) {
    record_hooks();
    VLog::OpenLog(folder);
    // The character that would straddle the first cut goes to the second piece.
    const std::string text = std::string(2047, 'a') + "😀" + std::string(2951, 'b');
    VLog::LuaLog(kError, text);
    std::vector<std::size_t> sizes;
    for (const std::string& line : lines(log_name())) {
        sizes.push_back(utf16_length(line.substr(line.find("] ") + 2)));
    }
    EXPECT_THAT(sizes, ElementsAre(2047, 2048, 905));
    EXPECT_THAT(alerts, ElementsAre("lua+" + text));
}

TEST_F(VLogTest, HidesATextAmongMarks) {
    const std::string text = "nine 路 un";
    for (int run = 0; run < 50; ++run) {
        std::string hidden = VLog::Confusion(text);
        const std::size_t mark = hidden.find("xxx{");
        if (mark != std::string::npos) {
            const std::string whole = hidden.substr(mark, 13);
            EXPECT_THAT(whole, MatchesRegex("xxx\\{[0-9a-zA-Z]{5}\\}xxx"));
            for (std::size_t at; (at = hidden.find(whole)) != std::string::npos;) {
                hidden.erase(at, whole.size());
            }
        }
        EXPECT_EQ(hidden, text);
    }
    EXPECT_EQ(VLog::GetRandomString(3, false, false, false, false, "😀"), "😀😀😀");
    EXPECT_EQ(VLog::GetRandomString(3, false, false, false, false, ""), "");
}

}  // namespace
}  // namespace client
