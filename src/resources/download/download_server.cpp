#include "resources/download/download_server.h"

#include <algorithm>

namespace client {
namespace {

constexpr std::chrono::seconds kShortPatience(10);

}  // namespace

std::optional<DownloadServer::Duration> DownloadServer::takes_next(Duration longest,
                                                                   Clock::time_point now) {
    const std::lock_guard guard(lock_);
    if (!absence_) return longest;
    if (now >= absence_->begin) {
        if (now < absence_->next_try) return {};
        absence_->next_try = now + kBetweenTries;
    }
    return std::min<Duration>(longest, kShortPatience);
}

DownloadServer::Duration DownloadServer::takes_anyway(Duration longest, Clock::time_point now) {
    const std::lock_guard guard(lock_);
    if (!absence_) return longest;
    const auto away = std::chrono::duration_cast<Duration>(now - absence_->begin);
    return std::min(longest, std::max<Duration>(away, kShortPatience));
}

void DownloadServer::has_sent_a_file(Clock::time_point now) {
    const std::lock_guard guard(lock_);
    last_file_ = now;
    absence_.reset();
}

void DownloadServer::kept_silent(Duration how_long, Clock::time_point now) {
    const std::lock_guard guard(lock_);
    if (absence_ || last_file_ > now - how_long) return;
    const Clock::time_point begin = now + kShortPatience;
    absence_ = Absence{begin, begin + kBetweenTries};
}

void DownloadServer::leave_out(Duration rest, Clock::time_point now) {
    const std::lock_guard guard(lock_);
    absence_ = Absence{now, now + rest};
}

}  // namespace client
