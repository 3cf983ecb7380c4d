/*
 * Learns from past requests how long to wait for a server, and holds requests back from one that
 * keeps falling silent. has_sent and kept_silent record what happened, patience and takes_next act
 * on it, all under one lock.
 */
#include "resources/download/download_server.h"

#include <algorithm>

namespace client {
namespace {

constexpr std::chrono::seconds kLeastPatience(10), kBetweenTries(20);

}  // namespace

// Retries 0 and 1 have the factor 1, then it doubles: with 10 s learnt and a limit of 60 s,
// retries 1 to 4 wait 10, 20, 40 and 60 s.
DownloadServer::Duration DownloadServer::patience(Duration longest, int retries) const {
    const std::lock_guard guard(lock_);
    return patience_ ? std::min(longest, *patience_ * (1 << std::clamp(retries - 1, 0, 9)))
                     : longest;
}

bool DownloadServer::takes_next(Clock::time_point now) {
    const std::lock_guard guard(lock_);
    if (!silence_ || !silence_->next_try) return true;
    if (now < *silence_->next_try) return false;
    silence_->next_try = now + kBetweenTries;
    return true;
}

bool DownloadServer::is_silent() const {
    const std::lock_guard guard(lock_);
    return silence_.has_value();
}

void DownloadServer::has_sent(Duration longest_wait, Clock::time_point now) {
    const std::lock_guard guard(lock_);
    patience_ = std::max<Duration>(4 * longest_wait, kLeastPatience);
    if (!silence_) return;
    if (now - silence_->end >= silence_->length) return silence_.reset();
    // It hasn't made up for its silence, but it answers: the next request may try at once.
    if (silence_->next_try) silence_->next_try = now;
}

void DownloadServer::kept_silent(Duration how_long, int retries, Clock::time_point now) {
    const std::lock_guard guard(lock_);
    patience_ = std::max<Duration>(patience_.value_or(kLeastPatience),
                                   retries > 1 ? how_long / 2 : Duration(0));
    // Requests that were silent at the same time tell of the same silence.
    if (silence_ && !silence_->next_try && now - how_long < silence_->end) return;
    // A first silence leaves this empty, and takes_next holds nobody back. A second sets it to
    // now: one request may try at once, the next 20 s later.
    std::optional<Clock::time_point> next_try;
    if (silence_) next_try = silence_->next_try.value_or(now);
    silence_ = Silence{now, how_long, next_try};
}

}  // namespace client
