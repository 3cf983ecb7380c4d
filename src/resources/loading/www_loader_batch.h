// `WWWLoaderBatch`: the bundles that one piece of content needs, loaded together. Content comes
// this way, except for the little that can't wait, which `SyncResLoader` opens at once.
//
//     BatchManager& loads = BatchManager::Instance();
//     WWWLoaderBatch batch = loads.CreateBatchLoader("Lamp", [this](WWWLoaderBatch batch) {
//         if (!batch.CheckBatchValid()) return;                    // it has logged what is wrong
//         lamp_ = batch.dependentLoaderQueue()[0]->Instantiate();
//     });
//     loads.AddDependentLoaderToBatch(batch, Util::GetAssetPath("lamp.kessab"), DownloadPRI_High);
//     loads.AddDependentLoaderToBatch(batch, Util::GetAssetPath("glass.kessab"), DownloadPRI_High);
//     batch.CmpInsertElementToBatch();
//
// A batch has one holder at a time: who puts it together, then the manager while it loads, then the
// callback, which may move it on to keep it. It holds its loaders, and so keeps their bundles open,
// until it ends. To keep a single bundle open, copy its loader's pointer out of the queue.
//
// The callback is called once, when every bundle was opened or has failed. That can be within the
// very call that added a bundle or ended the insertion. A batch that ends before its insertion does
// is forgotten: nothing of it is called any more.
//
// A connection that is away for a moment fails a download, and so do servers that lack the file
// just now. Whoever can wait for it is patient, as long as somebody wants what is loaded:
//
//     {.patient = [lamp = Ref(lamp)] { return bool(lamp); }}
//
// Whoever has to answer soon hears of the failure, and uses `BatchManager::when_downloaded`.
#pragma once

#include <functional>
#include <limits>
#include <memory>
#include <string>
#include <vector>

#include "core/once.h"
#include "resources/loading/www_loader.h"

namespace client {

class WWWLoaderBatch {
public:
    using Loaders = std::vector<std::shared_ptr<WWWLoader>>;

    WWWLoaderBatch() = default;  // none
    WWWLoaderBatch(WWWLoaderBatch&&) noexcept = default;
    WWWLoaderBatch& operator=(WWWLoaderBatch other) noexcept {
        std::swap(load_, other.load_);
        return *this;
    }
    ~WWWLoaderBatch();

    explicit operator bool() const { return load_ != nullptr; }
    const std::string& GetBatchName() const;

    // In the order they were added.
    const Loaders& dependentLoaderQueue() const;
    int totalDependentAssetNumInQueue() const;

    // No more bundles will be added. The batch is the manager's from here on; this one is none.
    void CmpInsertElementToBatch();

    // Whether there are bundles and all of them are open; else it is logged.
    bool CheckBatchValid() const;

private:
    friend class BatchManager;
    friend class PendingBatch;
    explicit WWWLoaderBatch(std::shared_ptr<PendingBatch> load) : load_(std::move(load)) {}

    std::shared_ptr<PendingBatch> load_;
};

using BatchComplete = Once<void(WWWLoaderBatch batch)>;

inline constexpr double kAsLongAsWanted = std::numeric_limits<double>::infinity();

struct BatchOptions {
    // Completes as soon as it can, instead of in its turn: one batch a frame by default.
    bool immediateCallBack = false;
    // Called with the first bundle that has to be downloaded, before that begins.
    Once<void(const std::string& url)> not_found = nullptr;
    // Called for each bundle that is done, and for the end of the insertion: with these steps
    // divided by the number of bundles so far, up to (N + 1) / N.
    std::function<void(float progress)> progress = nullptr;
    // What a lost connection keeps away is asked for again after 1, 2, 4 ... 30 seconds, and what
    // the servers refuse after 8, 16 ..., as long as this says that somebody wants it; only then it
    // has failed. Nothing else is waited for.
    std::function<bool()> patient = nullptr;
    // For so many seconds the patient bear that the servers refuse a bundle. Whoever holds up
    // others takes less; who can do without it 0, which bears no login page either; who holds up
    // nobody, and stops wanting it some day, `kAsLongAsWanted`.
    double bears_refusals_for = 50;
};

// For `patient`, where nobody can lose interest: a script's callback waits as long as it takes.
inline bool for_good() { return true; }

}  // namespace client
