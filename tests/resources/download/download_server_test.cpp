/*
 * Feeds a DownloadServer with reports of data and silence, then checks how long it would wait and
 * whether it hands out another request. The tests move now by hand, so none of them really waits.
 * Earlier reports shape later answers, which makes the order of the calls part of each case.
 */
#include "resources/download/download_server.h"

#include <gtest/gtest.h>

namespace client {
namespace {

using std::chrono::seconds;

class PatienceWithAServer : public testing::Test {
protected:
    // In seconds.
    long patience(int retries = 0) const {
        return server.patience(seconds(120), retries).count() / 1000;
    }

    DownloadServer server;
    DownloadServer::Clock::time_point now = DownloadServer::Clock::now();
};

TEST_F(PatienceWithAServer, FollowsItsPace) {
    EXPECT_EQ(patience(), 120) << "nothing is known";
    // Four times the reported wait, held between 10 and 120: 4 gives 16, while 60 would give 240
    // and is cut to 120.
    for (const auto& [waited, expected] : {std::pair{0, 10}, {4, 16}, {14, 56}, {60, 120}}) {
        server.has_sent(seconds(waited), now);
        EXPECT_EQ(patience(), expected) << waited;
    }
}

TEST_F(PatienceWithAServer, GrowsUntilASlowOneIsHeard) {
    server.has_sent(seconds(0), now);
    long waited = 0;
    for (int file = 0; file < 4; ++file) {
        for (int retries = 0; retries < 4; ++retries) {
            waited = patience(retries);
            server.kept_silent(seconds(waited), retries, now += seconds(waited));
        }
        if (file == 0) EXPECT_EQ(waited, 40);
    }
    EXPECT_EQ(waited, 120);
}

TEST_F(PatienceWithAServer, EndsWhenItKeepsSilentAgain) {
    const auto keep_silent = [this] { server.kept_silent(seconds(10), 0, now += seconds(10)); };
    keep_silent();
    server.kept_silent(seconds(10), 0, now);  // at the same time
    // The two silences at one moment counted as one, so both calls still pass.
    server.has_sent(seconds(0), now += seconds(1));
    EXPECT_TRUE(server.takes_next(now) && server.takes_next(now)) << "a connection was lost";

    keep_silent();
    EXPECT_TRUE(server.takes_next(now));
    EXPECT_FALSE(server.takes_next(now)) << "one tries it";
    keep_silent();
    // Nine seconds after a silence of ten is too early; the tenth second lifts the limit.
    server.has_sent(seconds(0), now += seconds(9));
    EXPECT_TRUE(server.takes_next(now));
    EXPECT_FALSE(server.takes_next(now));
    server.has_sent(seconds(0), now += seconds(1));
    EXPECT_TRUE(server.takes_next(now) && server.takes_next(now)) << "it has made up for it";
}

}  // namespace
}  // namespace client
