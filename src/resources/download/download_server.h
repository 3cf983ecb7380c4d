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

    static constexpr std::chrono::seconds kBetweenTries{20};

    // How long to wait there at most; nothing while it is left out.
    std::optional<Duration> takes_next(Duration longest, Clock::time_point now = Clock::now());

    // The same where no other can be asked: the longer it has been away, the longer. So one that
    // has become slow is heard, too.
    Duration takes_anyway(Duration longest, Clock::time_point now = Clock::now());

    void has_sent_a_file(Clock::time_point now = Clock::now());
    void kept_silent(Duration how_long, Clock::time_point now = Clock::now());
    // At once, and until it is tried again after that time.
    void leave_out(Duration rest, Clock::time_point now = Clock::now());

private:
    struct Absence {
        Clock::time_point begin, next_try;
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
