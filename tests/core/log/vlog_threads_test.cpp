#include <list>
#include <map>

#include "engine/threads/thread.h"
#include "tests/core/log/vlog_fixture.h"

namespace client {
namespace {

TEST_F(VLogTest, KeepsTheLinesOfManyThreadsWhole) {
    constexpr int kThreads = 4, kLines = 200;
    VLog::OpenLog(folder);
    VLog::m_log_by_stream_write = true;
    {
        std::list<engine::Thread> threads;
        for (int thread = 0; thread < kThreads; ++thread) {
            threads.emplace_back([thread] {
                for (int line = 0; line < kLines; ++line) {
                    VLog::Log("<{0}>", std::string(100 + thread, static_cast<char>('a' + thread)));
                    VLog::Confusion("text");
                }
            });
        }
    }
    std::map<std::string, int> counts;
    for (const std::string& line : lines(log_name())) ++counts[line.substr(line.find('<'))];
    ASSERT_EQ(counts.size(), std::size_t{kThreads});
    for (const auto& [line, count] : counts) {
        EXPECT_EQ(line, "<" + std::string(line.size() - 2, line[1]) + ">");
        EXPECT_EQ(count, 2 * kLines);  // once by the stream, once by the agent
    }
}

}  // namespace
}  // namespace client
