/*
 * Holds new files back from the first server as long as next_try_ lies ahead; hear sets and clears
 * that time, and takes_next lets one file through when it has passed.
 */
#include "resources/download/first_server.h"

namespace client {
namespace {

constexpr std::chrono::minutes kPause(1);

}  // namespace

bool FirstServer::takes_next(Clock::duration longest, Clock::time_point now) {
    const std::lock_guard guard(lock_);
    if (!next_try_) return true;
    if (now < *next_try_) return false;
    next_try_ = now + longest + kPause;  // one at a time waits for it
    return true;
}

void FirstServer::hear(bool success, bool time_out, Clock::time_point now) {
    const std::lock_guard guard(lock_);
    if (success) {
        last_success_ = now;
        next_try_.reset();
    } else if (next_try_ || (time_out && now - last_success_ > kPause)) {
        // Once the time is set, any failure puts it off, not only a time-out.
        next_try_ = now + kPause;
    }
}

}  // namespace client
