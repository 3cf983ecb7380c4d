// `DownloadServer`: whether one of the studio's servers is worth asking, and how long to wait
// there.
//
// A server that takes connections and never answers costs each file the whole time limit. Once it
// has kept silent that long, it may only have coughed: so for ten more seconds it is still asked,
// and then left out. One request every 20 seconds tries whether it is back, and any file that comes
// from there brings it back.
//
//     if (const auto patience = server.takes_next(time_limit)) {
//         ... ask it, and wait for `*patience` at most ...
//         server.has_sent_a_file();                      // or kept_silent(*patience)
//     }
//
// Any thread.
#pragma once

#include <chrono>
#include <mutex>
#include <optional>

namespace client {

class DownloadServer {
public:
    using Clock = std::chrono::steady_clock;
    using Duration = std::chrono::milliseconds;

    // How long to wait for one that may be silent.
    static constexpr Duration kShortPatience = std::chrono::seconds(10);

    // None while it is left out.
    std::optional<Duration> takes_next(Duration longest, Clock::time_point now = Clock::now());

    void has_sent_a_file(Clock::time_point now = Clock::now());
    void kept_silent(Duration how_long, Clock::time_point now = Clock::now());
    void leave_out(Clock::time_point now = Clock::now());  // at once

private:
    static constexpr std::chrono::seconds kBetweenTries{20};

    struct Absence {
        Clock::time_point begin;
        Clock::time_point next_try = begin + kBetweenTries;
    };

    std::mutex lock_;
    Clock::time_point last_file_;
    std::optional<Absence> absence_;
};

// A backup that has other content is left out only where it stands in for the first server: what
// that one itself refuses is asked for at the backup all the same.
struct DownloadServers {
    DownloadServer first, backup, stand_in;
};

}  // namespace client
