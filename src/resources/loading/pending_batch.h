// `PendingBatch`: what a `WWWLoaderBatch` is made of. The loaders that it waits for know it, and
// keep it while nobody else does.
#pragma once

#include "resources/loading/www_loader_batch.h"

namespace client {

class PendingBatch : public std::enable_shared_from_this<PendingBatch> {
public:
    PendingBatch(std::string name, BatchComplete complete, BatchOptions options)
        : name(std::move(name)), complete(std::move(complete)), options(std::move(options)) {}

    void not_found(const std::string& url) { options.not_found(url); }
    bool waits_for(const WWWLoader& failed) const;  // for its next try
    bool is_given_up() const { return !options.patient || !options.patient(); }

    // One of its loaders is done, or the insertion has ended.
    void step();

    // Loads all assets that are to be there, then calls back.
    static engine::Routine finish(std::shared_ptr<PendingBatch> batch);

    // Its holder is gone.
    void forget();

    const std::string name;
    BatchComplete complete;
    BatchOptions options;
    WWWLoaderBatch::Loaders loaders;
    bool inserted = false;

private:
    std::size_t steps_ = 0;
};

}  // namespace client
