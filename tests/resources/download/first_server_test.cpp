/*
 * Checks when a FirstServer is offered again after time-outs, with a clock moved by hand and
 * results reported through hear.
 */
#include "resources/download/first_server.h"

#include <gtest/gtest.h>

namespace client {
namespace {

using std::chrono::seconds;

TEST(FirstServer, IsTriedOnceAMinuteWhileItKeepsSilent) {
    FirstServer server;
    auto now = FirstServer::Clock::now();
    const auto takes_next = [&] { return server.takes_next(seconds(120), now); };
    const auto hear = [&](bool success, bool time_out) { server.hear(success, time_out, now); };
    hear(true, false);
    now += seconds(30);
    // The success 30 seconds ago lies within the 120 that a request may wait, so this time-out
    // does not count.
    hear(false, true);
    EXPECT_TRUE(takes_next()) << "others have come meanwhile";
    now += seconds(90);
    hear(false, false);
    EXPECT_TRUE(takes_next()) << "who refuses at once costs no time";

    hear(false, true);
    EXPECT_FALSE(takes_next());
    now += seconds(60);
    EXPECT_TRUE(takes_next());
    // The try granted at 60 seconds may itself last 120, so at 119 nobody else gets one.
    now += seconds(119);
    EXPECT_FALSE(takes_next()) << "one waits for it";
    hear(false, true);
    now += seconds(60);
    EXPECT_TRUE(takes_next());
    EXPECT_FALSE(takes_next());
    hear(true, false);
    EXPECT_TRUE(takes_next());
    EXPECT_TRUE(takes_next());
}

}  // namespace
}  // namespace client
