// The update has failed. The player is told why, and nothing is downloaded any more. Once a missing
// network is back, the update begins anew by itself; after an error that an outage, a full disk or
// a new release can cause, it does so ten seconds later. Downloads that fail again and again are
// tried ever more seldom, as long as nothing comes, since that may cost the player's data. What has
// brought much wrong content rests for two seconds for each megabyte of it, two minutes at most.
#pragma once

#include <cstdint>

#include "resources/update/loading_error.h"
#include "resources/update/steps/update_state.h"

namespace client {

class UpdateErrorState : public UpdateState {
public:
    UpdateErrorState() : UpdateState("UpdateError") {}

    LoadingError UpdateError{};
    int failed_downloads = 0;  // in a row, since somebody wanted the update

protected:
    void enter() override;
    void update(float seconds) override;

private:
    float rest_ = 0;                                // seconds until it begins anew
    std::int64_t kept_size_ = 0, wasted_size_ = 0;  // bytes, up to the last error
};

}  // namespace client
