// `DownloadServer`: how long to wait for one of the studio's servers, and whether to ask it at all.
//
// A request waits four times as long as the server's last file kept us waiting for its next bytes,
// but ten seconds at least, and the time limit at most. While nothing is known of a server, that
// limit holds. From a file's second retry on its patience doubles each time, so that a server is
// heard which has become slow. A server may keep silent once: a connection was lost. If it does so
// again before it has delivered for as long, one request at a time tries it, and the others take
// the other server.
//
//     if (server.takes_next()) {
//         ... ask it, and wait for `server.patience(time_limit, retries)` at most ...
//         server.has_sent(longest_wait);                 // or kept_silent(how_long, retries)
//     }
//
// Any thread.
#pragma once

#include <atomic>
#include <chrono>
#include <mutex>
#include <optional>

namespace client {

class DownloadServer {
public:
    using Clock = std::chrono::steady_clock;
    using Duration = std::chrono::milliseconds;

    Duration patience(Duration longest, int retries) const;
    bool takes_next(Clock::time_point now = Clock::now());
    bool is_silent() const;  // has been, and hasn't made up for it

    void has_sent(Duration longest_wait, Clock::time_point now = Clock::now());
    void kept_silent(Duration how_long, int retries, Clock::time_point now = Clock::now());

private:
    struct Silence {
        Clock::time_point end;
        Duration length;
        std::optional<Clock::time_point> next_try;  // once it wasn't the first
    };

    mutable std::mutex lock_;
    std::optional<Duration> patience_;
    std::optional<Silence> silence_;
};

struct DownloadServers {
    DownloadServer first, backup;
    // It had something old in place of the first server.
    std::atomic<DownloadServer::Clock::time_point> backup_is_behind_until{};
};

}  // namespace client
