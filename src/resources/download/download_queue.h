// `DownloadQueue`: which resource is downloaded next, and who hears of it.
//
// Waiting requests go out by priority, then as they came: each frame at most one, and one of the
// background as long as few run. A path is downloaded once for all who ask for it. Only who asks
// for a newer version than the one on its way waits for a download of its own. A failed download is
// tried again, from the backup server, before anybody hears of it: at once, but if the connection
// was lost there too, after 2, 4 seconds and so on, so that a lift or a tunnel isn't the end of it.
// A large file that came with other content is tried again only once, at the backup, since each try
// costs the player's data.
//
// A callback may ask for further downloads, or clear the queue. Main thread.
#pragma once

#include <compare>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/once.h"
#include "engine/reset.h"
#include "resources/download/download_server.h"
#include "resources/download/www_downloader2.h"

namespace client {

class DownloadQueue {
public:
    static inline int m_download_thread_num = 6;
    static inline int m_download_max_retry_time = 3;  // after the first attempt

    explicit DownloadQueue(WWWDownloader2::TakeIn take_in)
        : take_in_(take_in), foreground_(take_in, servers_) {}

    void add(DownResInfo request);
    void update();  // each frame; nothing goes out before `start`

    // Also goes on with what the threads had left.
    void start();
    // Threads for the background alone. Without them it shares the others.
    void start_background(int threads);
    void stop_threads();
    void shut_down();

    // Nobody hears of what was asked for so far, and what hasn't gone out never does.
    void clear();

    // Called once, as soon as nothing waits or runs.
    void when_idle(Once<void()> call) { when_idle_ = std::move(call); }

    const WWWDownloader2& foreground() const { return foreground_; }

private:
    // A request together with everybody who waits for it.
    struct Quest {
        DownResInfo info;
        std::vector<DownloadFileCompleteCallback> callbacks;  // nobody else holds them

        explicit Quest(DownResInfo request);
        void join(Quest other);  // takes its askers over, and what it asks for if that is newer
    };
    struct Running {
        Quest quest;
        std::optional<Quest> newer;  // to follow
    };
    struct Resting {
        Quest quest;
        double until;
    };
    struct Place {
        bool background;
        int priority;
        std::uint64_t arrival;
        auto operator<=>(const Place&) const = default;
    };

    const WWWDownloader2::TakeIn take_in_;
    DownloadServers servers_;
    WWWDownloader2 foreground_;
    std::unique_ptr<WWWDownloader2> background_;
    int background_threads_ = 0;
    bool started_ = false;

    // By path, what runs, rests and waits; each path is in one at most.
    std::unordered_map<std::string, Running> running_;
    std::unordered_map<std::string, Resting> resting_;
    std::unordered_map<std::string, Place> places_;
    std::map<Place, Quest> waiting_;
    std::uint64_t arrivals_ = 0;
    Once<void()> when_idle_;

    void wait(Quest quest);
    void wake_rested();
    void send(std::map<Place, Quest>::iterator next, WWWDownloader2& downloader);
    void finish(DownResInfo result);
    static const engine::Reset reset_;
};

}  // namespace client
