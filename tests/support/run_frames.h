// Runs frames until a condition holds, for tests that wait for threads or servers. After a minute
// without success the test has failed.
//
//     run_frames_until([&] { client.run_frame(); }, [&] { return client.finished(); });
#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

template <typename Frame, typename Condition>
void run_frames_until(Frame run_frame, Condition holds) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    while (!holds() && std::chrono::steady_clock::now() < end) {
        run_frame();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_TRUE(holds());
}
