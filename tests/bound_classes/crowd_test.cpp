// Objects of all classes meet on the sample's island: this calls any members on old and new ones in
// any order, while time passes, and in the end the client ends. It makes the same calls in every
// run; for others say
//
//     bound_classes_tests --gtest_filter='Crowd.*' --gtest_random_seed=7
#include <unistd.h>

#include "tests/bound_classes/caller.h"
#include "tests/bound_classes/script_text.h"

namespace walk {
namespace {

constexpr int kCalls = 750, kCallsOfACast = 75;

TEST(Crowd, TakesAnyCalls) {
    Watched watched;
    const std::string fault = watched.run([&] {
        Caller caller(watched.progress);
        caller.frames_until([&] {
            caller.note("-- a frame");
            return caller.lua("require('game/maps').current") != "nil";
        });
        caller.begin_story();
        AnyCalls calls(GTEST_FLAG_GET(random_seed));
        for (int call = 1; call <= kCalls; ++call) {
            caller.run(calls.next());
            if (calls.one_in(8)) caller.run_frame(calls.one_in(4) ? 0.3 : Caller::kFrameTime);
            if (call % kCallsOfACast == 0) calls.change_cast();
        }
        caller.end();
        if (HasFailure()) _exit(1);
    });
    EXPECT_EQ(fault, "") << "at the last of these lines:\n" << watched.progress.last_lines;
}

}  // namespace
}  // namespace walk
