#include "resources/download/download_server.h"

#include <algorithm>

namespace client {

std::optional<DownloadServer::Duration> DownloadServer::takes_next(Duration longest,
                                                                   Clock::time_point now) {
    const std::lock_guard guard(lock_);
    if (!absence_) return longest;
    if (now >= absence_->begin) {
        if (now < absence_->next_try) return {};
        absence_->next_try = now + kBetweenTries;
    }
    return std::min(longest, kShortPatience);
}

void DownloadServer::has_sent_a_file(Clock::time_point now) {
    const std::lock_guard guard(lock_);
    last_file_ = now;
    absence_.reset();
}

void DownloadServer::kept_silent(Duration how_long, Clock::time_point now) {
    const std::lock_guard guard(lock_);
    if (!absence_ && last_file_ <= now - how_long) absence_ = Absence{now + kShortPatience};
}

void DownloadServer::leave_out(Clock::time_point now) {
    const std::lock_guard guard(lock_);
    absence_ = Absence{now};
}

}  // namespace client
