/*
 * Counts the finished loaders of a batch, and once the last is in, hands the batch to
 * BatchManager, which runs finish as a routine.
 */
#include "resources/loading/pending_batch.h"

#include <algorithm>

#include "core/settings/common_const.h"
#include "engine/content/bundle.h"
#include "engine/scene/routine.h"
#include "resources/loading/batch_manager.h"

namespace client {

// An outage is waited out without limit, a refusal only for bears_refusals_for; with 0 the first
// refusal ends the wait.
bool PendingBatch::waits_for(const WWWLoader& failed) const {
    const Absence& absence = failed.absence_;
    return failed.may_come_later() && options.patient &&
           (!absence.was_refused() || absence.refused_for() < options.bears_refusals_for);
}

void PendingBatch::step() {
    ++steps_;
    if (const auto progress = options.progress) {
        progress(static_cast<float>(steps_) /
                 static_cast<float>(std::max<std::size_t>(loaders.size(), 1)));
    }
    // The end of the insertion is a step too, so two loaders make three steps. Without it, a batch
    // whose first bundle is open already would complete before the second is added.
    if (inserted && steps_ == loaders.size() + 1) {
        BatchManager::Instance().on_loaded(shared_from_this());
    }
}

engine::Routine PendingBatch::finish(std::shared_ptr<PendingBatch> batch) {
    int started = 0;
    for (std::size_t i = 0; i < batch->loaders.size(); ++i) {
        WWWLoader& loader = *batch->loaders[i];
        // Loaders are shared, so another batch may have started the request already; the second
        // loop waits for it all the same.
        if (!loader.NeedLoadAssetsAsyc || loader.loadRequest || !loader.mAssetBundle) continue;
        loader.loadRequest = loader.LoadAllAsync();
        if (++started > CommonConst::LoadAssetAsyncCountPerFrame) {
            co_await engine::next_frame();
            started = 0;
        }
    }
    for (std::size_t i = 0; i < batch->loaders.size(); ++i) {
        const auto loading = batch->loaders[i]->loadRequest;
        if (loading && !loading->done()) co_await loading;
    }
    BatchComplete complete = std::move(batch->complete);
    batch->options = {};  // which may hold whoever keeps the batch
    complete(WWWLoaderBatch(std::move(batch)));
}

void PendingBatch::forget() {
    complete = nullptr;
    options = {};
    // Lowers the use counts of the loaders, which is what lets BatchManager close their bundles.
    loaders.clear();
}

}  // namespace client
