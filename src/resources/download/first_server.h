// `FirstServer`: whether new files begin at the first server, or at the backup.
//
// A server that takes connections and never answers costs each file the whole time limit. So when
// one has timed out at the first server, and none has come from there for a minute, new files begin
// at the backup. One a minute still tries the first, and any success there brings the others back:
// backups are slow.
//
//     if (first_server.takes_next(time_limit)) {
//         ... ask it ...
//         first_server.hear(has_succeeded, has_timed_out);
//     }
//
// Any thread.
#pragma once

#include <chrono>
#include <mutex>
#include <optional>

namespace client {

class FirstServer {
public:
    using Clock = std::chrono::steady_clock;

    // `longest` is how long it may keep silent.
    bool takes_next(Clock::duration longest, Clock::time_point now = Clock::now());
    void hear(bool success, bool time_out, Clock::time_point now = Clock::now());

private:
    std::mutex lock_;
    Clock::time_point last_success_;
    std::optional<Clock::time_point> next_try_;  // while it keeps silent
};

}  // namespace client
