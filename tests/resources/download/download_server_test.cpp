#include "resources/download/download_server.h"

#include <gtest/gtest.h>

namespace client {
namespace {

using std::chrono::seconds;

class SilentServer : public testing::Test {
protected:
    // In seconds; -1 while it is left out.
    long patience() {
        const auto patience = server.takes_next(seconds(120), now);
        return patience ? std::chrono::duration_cast<seconds>(*patience).count() : -1;
    }

    DownloadServer server;
    DownloadServer::Clock::time_point now = DownloadServer::Clock::now();
};

TEST_F(SilentServer, IsAskedSeldomUntilAFileComes) {
    EXPECT_EQ(patience(), 120);
    server.kept_silent(seconds(120), now);
    now += seconds(9);
    EXPECT_EQ(patience(), 10) << "it may only have coughed";
    now += seconds(9);
    server.kept_silent(seconds(10), now);
    EXPECT_EQ(patience(), -1);
    now += seconds(20);
    EXPECT_EQ(patience(), 10);
    EXPECT_EQ(patience(), -1) << "one tries it";
    now += seconds(20);
    EXPECT_EQ(patience(), 10);
    server.has_sent_a_file(now);
    EXPECT_EQ(patience(), 120);
    now += seconds(30);
    server.kept_silent(seconds(120), now);
    EXPECT_EQ(patience(), 120) << "others have come meanwhile";
}

// With nobody else to ask, one that only answers late is heard in the end.
TEST_F(SilentServer, IsGivenMoreTimeTheLongerItIsAway) {
    const auto patience = [this] { return server.takes_anyway(seconds(120), now) / seconds(1); };
    EXPECT_EQ(patience(), 120);
    server.leave_out(seconds(60), now);
    EXPECT_EQ(patience(), 10);
    now += seconds(59);
    EXPECT_EQ(this->patience(), -1);
    EXPECT_EQ(patience(), 59);
    now += seconds(100);
    EXPECT_EQ(this->patience(), 10);
    EXPECT_EQ(patience(), 120);
}

}  // namespace
}  // namespace client
