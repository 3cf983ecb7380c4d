// `LoadProgress`: how much has come of what a look needs. Its textures come after everything else,
// and each one that is counted is reported, whatever becomes of it. The counts run on over all
// loads.
#pragma once

namespace client {

struct LoadProgress {
    bool mFinishedLoadAsset = false;
    int mTotalThreadTextureCount = 0, mCompleteThreadTextureCount = 0;

    bool AsyncTextureComplete() const {
        return mCompleteThreadTextureCount >= mTotalThreadTextureCount;
    }
    bool AllDependAssetAreReady() const { return mFinishedLoadAsset && AsyncTextureComplete(); }
};

}  // namespace client
