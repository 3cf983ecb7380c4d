/*
 * Shrinks the pools whose keys have gone unused for `mWornTime`, with a sweep at most once in
 * `mUpdateFrequency` seconds. A sweep that reaches the release cap stops early and sets
 * `mImmediateCheck`, so the next call goes on without the wait.
 */
#include "core/pools/scene_object_pool.h"
#include "core/settings/common_const.h"
#include "engine/application/time.h"
#include "render/quality/hard_ware_quality.h"

namespace client {

void SceneObjectPool::Update() {
    const HardWareQuality::QualityInfo& quality = HardWareQuality::GetQualityInfo();
    const double now = engine::Time::real();
    if (!mImmediateCheck && now - mLastUpdateTime < quality.mUpdateFrequency) return;
    mImmediateCheck = false;
    mLastUpdateTime = now;

    std::vector<std::string> worn;
    for (const CachedObjectInfo& record : records_) {
        if (now - record.mLastUseTime >= quality.mWornTime) worn.push_back(record.key);
    }

    int released = 0;
    for (const std::string& key : worn) {
        const auto found = pool_.find(key);
        if (found == pool_.end()) continue;
        const auto speed = shrinkSpeed.find(key);
        // A speed of 0 counts as no entry, and the pool's own speed applies.
        const int count = speed != shrinkSpeed.end() && speed->second != 0
                              ? speed->second
                              : found->second->shrink_speed();
        shrink(*found->second, count);
        if (GetCacheCountByKey(key) < 1) ClearCacheByKey(key);
        // Counts what was asked for: with a cap of 10 and speeds of 4, the third pool ends the
        // sweep at 12.
        released += count;
        if (released >= CommonConst::MaxSceneObjectReleaseOneFrame) {
            mImmediateCheck = true;
            return;
        }
    }
}

}  // namespace client
