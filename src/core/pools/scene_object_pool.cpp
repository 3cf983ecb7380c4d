/*
 * Stores scene objects by key and hands them out again, the longest stored first. Each key has one
 * record in a list, and a map of iterators into that list finds it, so the two must change
 * together. Objects that are shed or cleared go to the release callback, while those handed out
 * simply leave the pool. The callback may call back into the pool, so no iterator from before a
 * release is used after it.
 */
#include "core/pools/scene_object_pool.h"

#include <algorithm>

#include "core/settings/common_const.h"
#include "engine/animation/animator.h"
#include "engine/application/time.h"
#include "engine/scene/scene_object.h"

namespace client {
namespace {

bool contains(const auto& objects, engine::SceneObject* object) {
    return std::find(objects.begin(), objects.end(), object) != objects.end();
}

}  // namespace

SceneObjectPool::SceneObjectPool(ReleaseCacheHandle releaser, int maxCacheCount)
    : releaseHandle(std::move(releaser)),
      mCacheBlockMaxCount(maxCacheCount),
      mLastUpdateTime(engine::Time::real()) {}

// A duplicate is looked for under this key only; the same object under another key is not noticed.
bool SceneObjectPool::AddCache(const std::string& key, engine::SceneObject* value) {
    if (key.empty() || !value) return false;
    const auto found = pool_.find(key);
    if (found != pool_.end() && contains(found->second->objects, value)) return false;
    if (GetAllCacheCount() >= mCacheBlockMaxCount) TryFixPool();
    // Looked up afresh, because the releases in `TryFixPool` may have changed the records since
    // `found`. The limit is soft: the object is added even if nothing could be shed.
    record(key).objects.emplace_back(value);
    return true;
}

engine::SceneObject* SceneObjectPool::TryHitCache(const std::string& key) {
    const auto found = pool_.find(key);
    if (found == pool_.end()) return nullptr;
    auto& objects = found->second->objects;
    while (!objects.empty()) {
        engine::SceneObject* object = objects.front().get();
        objects.pop_front();
        // The object has ended elsewhere; its empty reference is dropped and the next one tried.
        if (!object) continue;
        found->second->mLastUseTime = engine::Time::real();
        return object;
    }
    return nullptr;
}

// References to objects that have ended still count until they are taken out.
int SceneObjectPool::GetAllCacheCount() const {
    int count = 0;
    for (const CachedObjectInfo& record : records_)
        count += static_cast<int>(record.objects.size());
    return count;
}

int SceneObjectPool::GetCacheCountByKey(const std::string& key) const {
    const auto found = pool_.find(key);
    return found == pool_.end() ? 0 : static_cast<int>(found->second->objects.size());
}

std::vector<std::string> SceneObjectPool::GetPoolKeyList() const {
    std::vector<std::string> keys;
    for (const CachedObjectInfo& record : records_) keys.push_back(record.key);
    return keys;
}

bool SceneObjectPool::add_late_clip(engine::SceneObject& object, engine::AnimationClip& clip) {
    const auto* const animator = object.component<engine::Animator>();
    auto* const set =
        animator ? engine::as<engine::OverrideController>(animator->controller()) : nullptr;
    // A clip called "run" is set as the override for "run_tmp".
    if (set) set->set_override(clip.name() + "_tmp", &clip);
    return set != nullptr;
}

void SceneObjectPool::AddAnimClipToAllPoolObject(const std::string& key,
                                                 engine::AnimationClip* clip) {
    const auto found = pool_.find(key);
    if (found == pool_.end() || !clip) return;
    // Reaches only the objects stored now, not those handed out or added later.
    for (const auto& object : found->second->objects) {
        if (object) add_late_clip(*object, *clip);
    }
}

void SceneObjectPool::ClearCacheByKey(const std::string& key) {
    const auto found = pool_.find(key);
    if (found != pool_.end()) remove(found->second);
}

// Starts from the front each time, since a release may add or remove records and leave a kept
// iterator dangling.
void SceneObjectPool::ClearAllCache() {
    while (!records_.empty()) remove(records_.begin());
}

void SceneObjectPool::TryFixPool() {
    // Walks a copy of the keys and finds each again, as a release may have removed its record.
    for (const std::string& key : GetPoolKeyList()) {
        const auto found = pool_.find(key);
        if (found == pool_.end()) continue;
        // Rounds down: of 10 objects 3 go, of 2 none.
        shrink(*found->second, static_cast<int>(found->second->objects.size()) / 3);
    }
}

void SceneObjectPool::CalShrinkSpeed(const std::string& key, int objectCount) {
    const auto found = pool_.find(key);
    // A count of zero would be a division by zero below.
    if (objectCount == 0 || found == pool_.end()) return;
    const int spare = static_cast<int>(found->second->objects.size());
    // 12 spare objects and a count of 5 give 2, before the cap; fewer spare objects than the count
    // give 1.
    shrinkSpeed[key] =
        std::min(std::max(spare / objectCount, 1), CommonConst::MaxSceneObjectReleaseOneFrame);
}

int SceneObjectPool::CachedObjectInfo::shrink_speed() const {
    const int spare = static_cast<int>(objects.size());
    // Before the cap, 5 spare objects give 1, 9 give 3 and 11 give 4.
    return spare < 5 ? 1 : std::min((spare - 3) / 2, CommonConst::MaxSceneObjectReleaseOneFrame);
}

SceneObjectPool::CachedObjectInfo& SceneObjectPool::record(const std::string& key) {
    const auto found = pool_.find(key);
    if (found != pool_.end()) return *found->second;
    // Adding to the list leaves iterators to the other records valid, which is what lets the map
    // keep them.
    records_.push_back({key, engine::Time::real(), {}});
    return *(pool_[key] = std::prev(records_.end()));
}

// The copies are taken out before the owner hears of them, who may use the pool again.
void SceneObjectPool::shrink(CachedObjectInfo& record, int count) {
    auto& objects = record.objects;
    const auto end = objects.begin() + std::clamp<int>(count, 0, static_cast<int>(objects.size()));
    const std::vector<engine::Ref<engine::SceneObject>> shed(objects.begin(), end);
    objects.erase(objects.begin(), end);
    for (const auto& object : shed) {
        // Tested at its turn, as an earlier release may have ended this object too.
        if (object) releaseHandle(object.get());
    }
}

void SceneObjectPool::remove(Records::iterator record) {
    // Must come first, while the record and its key are still in place.
    pool_.erase(record->key);
    Records removed;
    // Moves the record out without copying it, so it outlives the releases but the pool no longer
    // knows it. An object added under the same key meanwhile gets a new record.
    removed.splice(removed.begin(), records_, record);
    shrink(removed.front(), static_cast<int>(removed.front().objects.size()));
}

}  // namespace client
