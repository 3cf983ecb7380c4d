/*
 * Shares one flag and a list of wake functions between a source, its tokens and its callbacks,
 * through a common state that lives as long as one of them holds it.
 */
#include "engine/threads/stop.h"

#include <atomic>
#include <mutex>
#include <vector>

namespace engine {

struct StopState {
    std::atomic<bool> requested = false;
    std::mutex lock;
    std::vector<const std::function<void()>*> sleepers;
};

bool StopToken::stop_requested() const { return state_ && state_->requested; }

StopSource::StopSource() { token_.state_ = std::make_shared<StopState>(); }

void StopSource::request_stop() {
    StopState& state = *token_.state_;
    const std::lock_guard guard(state.lock);
    if (state.requested.exchange(true)) return;
    for (const auto* wake : state.sleepers) (*wake)();
}

StopCallback::StopCallback(StopToken token, std::function<void()> wake)
    : state_(std::move(token.state_)), wake_(std::move(wake)) {
    if (!state_) return;
    const std::lock_guard guard(state_->lock);
    // Done under the lock that request_stop() takes: either that finds this in the list, or the
    // flag is already set here, so a stop calls wake_ once and not twice.
    state_->sleepers.push_back(&wake_);
    if (state_->requested) wake_();
}

StopCallback::~StopCallback() {
    if (!state_) return;
    const std::lock_guard guard(state_->lock);
    std::erase(state_->sleepers, &wake_);
}

}  // namespace engine
