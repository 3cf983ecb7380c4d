/*
 * Gives the holder of a batch its view of the shared pending load. Ending the insertion passes
 * that load on, while destroying a holder that still has it makes the load forget the batch.
 */
#include "resources/loading/www_loader_batch.h"

#include <algorithm>

#include "core/log/vlog.h"
#include "resources/loading/pending_batch.h"

namespace client {

WWWLoaderBatch::~WWWLoaderBatch() {
    if (load_) load_->forget();
}

const std::string& WWWLoaderBatch::GetBatchName() const { return load_->name; }
const WWWLoaderBatch::Loaders& WWWLoaderBatch::dependentLoaderQueue() const {
    return load_->loaders;
}
int WWWLoaderBatch::totalDependentAssetNumInQueue() const {
    return static_cast<int>(load_->loaders.size());
}

void WWWLoaderBatch::CmpInsertElementToBatch() {
    // The pointer leaves this object before `step`, which may already run the callback, so the
    // destructor afterwards finds null and forgets nothing.
    const auto load = std::exchange(load_, nullptr);
    load->inserted = true;
    load->step();
}

bool WWWLoaderBatch::CheckBatchValid() const {
    if (!load_) {
        VLog::LogError("Batch Invalid:Batch is Null");
        return false;
    }
    const Loaders& loaders = load_->loaders;
    // `all_of` holds for an empty range, so emptiness is tested first.
    if (!loaders.empty() && std::ranges::all_of(loaders, [](const auto& loader) {
            return loader->isDone() && loader->loadedSuccess();
        })) {
        return true;
    }
    if (loaders.size() < 2) {
        VLog::LogError("Batch Invalid:Batch name = {0} ", load_->name);
    } else {
        VLog::LogError("Batch Invalid:Batch name = {0}, one res in batch = {1}", load_->name,
                       loaders.front()->url());
    }
    return false;
}

}  // namespace client
