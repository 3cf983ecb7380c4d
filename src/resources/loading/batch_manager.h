// `BatchManager`: opens the bundles that batches ask for, each once for all of them, a few at a
// time and the most urgent first. `www_loader_batch.h` shows how to use it.
//
// A bundle that nobody holds any more is closed after `CommonConst::BundleDelayUnLoadFrame` frames,
// unless somebody asks for it again. One that can't be downloaded just now is tried again for the
// patient, and for whoever else asks after a second. The driver ticks the manager at the end of
// each frame's updates. While the game is paused, and shortly after, no batch completes at once and
// no bundle is closed.
//
// Everything here may be called from everywhere, also from the callbacks of a load. Main thread.
#pragma once

#include <deque>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/singleton.h"
#include "resources/loading/www_loader_batch.h"

namespace client {

class BatchManager : public Singleton<BatchManager> {
public:
    ~BatchManager();

    // `name` is for the log.
    WWWLoaderBatch CreateBatchLoader(std::string name, BatchComplete complete,
                                     BatchOptions options = {});

    // Bundles of the priorities `DownloadPRI_FromFile` and `DownloadPRI_Layout` are opened within
    // the call if their turn has come. With `loadAllAsync`, the batch completes only after all
    // assets of this bundle are loaded too. Null when there is no batch or no path.
    WWWLoader* AddDependentLoaderToBatch(WWWLoaderBatch& batch, const std::string& assetUrl,
                                         AssetPRI assetPRIType, bool loadAllAsync = false);

    // For whoever has told of a failed load already, and loads anew once what it lacks is there.
    // Calls `done` once: with false when it is no longer wanted, and at once with false when it
    // won't come by itself.
    void when_downloaded(const WWWLoaderBatch::Loaders& failed, std::function<bool()> wanted,
                         Once<void(bool came)> done);

    // Closes the bundles that nobody else holds before it returns.
    void TryReleaseBatchImmediate(WWWLoaderBatch batch);

    // After an update: whoever asks for a bundle from now on gets the file as it is by then, while
    // those who hold the one from before keep that.
    void forget_open_bundles();
    // An update stops all downloads: those that bundles wait for begin anew.
    void restart_downloads();

    void OnLateUpdate();

    // Whether batches may complete at once.
    bool CanBatchCallBack() const;

private:
    friend class Singleton<BatchManager>;
    friend class PendingBatch;
    friend class WWWLoader;
    using Loader = std::shared_ptr<WWWLoader>;

    BatchManager();

    void on_loaded(std::shared_ptr<PendingBatch> batch);
    void OnOneWWWLoaderComplete(const WWWLoader& loader);
    void stop_sharing(const WWWLoader& loader);

    int opening() const;
    void begin(const Loader& loader);
    void start(const Loader& loader);
    void start_waiting();
    void try_downloads_again();
    void unload_released();

    std::unordered_map<std::string, Loader> mWWWAssetLoaderQueueTotalDict;  // by path
    std::vector<Loader> mWWWAssetLoaderQueueWaitList;
    std::vector<Loader> mWWWAssetLoaderQueueLoadingList;
    std::deque<std::shared_ptr<PendingBatch>> mWaitCallBackBatchQueue;
    int mOneFrameCompleteWWWCount = 0;  // loaders that had waited and were started in this frame
    bool starting_ = false;

    int pause_listener_;
    bool paused_ = false;
    std::int64_t mResumeFrameCount;
};

}  // namespace client
