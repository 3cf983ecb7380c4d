// `SceneObjectPool`: spare copies of scene objects, by the template they were made from, so that
// the next one needn't be made anew.
//
//     SceneObjectPool pool([](engine::SceneObject* object) { destroy(object); }, 80);
//     if (!pool.AddCache("fire", object)) destroy(object);
//     engine::SceneObject* next = pool.TryHitCache("fire");      // null: make one
//     pool.Update();                                             // each frame
//
// The pool never destroys anything: what it sheds goes to the owner's release function, which may
// use the pool again. Copies that ended elsewhere are forgotten. Templates that nobody has asked
// for within `mWornTime` of the device's quality record lose their copies little by little.
#pragma once

#include <deque>
#include <functional>
#include <list>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/object/ref.h"

namespace engine {
class AnimationClip;
class SceneObject;
}  // namespace engine

namespace client {

class SceneObjectPool {
public:
    using ReleaseCacheHandle = std::function<void(engine::SceneObject*)>;

    // From `maxCacheCount` copies on, each further one makes room first.
    SceneObjectPool(ReleaseCacheHandle releaser, int maxCacheCount);

    // False without a key or an object, and for one that is there already.
    bool AddCache(const std::string& key, engine::SceneObject* value);
    // The copy that was added first; null when there is none.
    engine::SceneObject* TryHitCache(const std::string& key);

    bool IsContainCacheInfo(const std::string& key) const { return pool_.contains(key); }
    int GetAllCacheCount() const;
    int GetCacheCountByKey(const std::string& key) const;
    std::vector<std::string> GetPoolKeyList() const;  // in the order they were first used

    // A clip that was loaded late takes the place of its stand-in, which is called as it is with
    // "_tmp" behind: in one object whose animator has an override controller, which is true then,
    // or in all copies of a template.
    static bool add_late_clip(engine::SceneObject& object, engine::AnimationClip& clip);
    void AddAnimClipToAllPoolObject(const std::string& key, engine::AnimationClip* clip);

    void ClearCacheByKey(const std::string& key);
    void ClearAllCache();
    void TryFixPool();  // a third of each template's copies goes

    // How many copies of a worn template go at a time, by how many there are for each one in use.
    void CalShrinkSpeed(const std::string& key, int objectCount);

    void Update();  // render/scene_object_pool_update.cpp

private:
    struct CachedObjectInfo {
        std::string key;
        double mLastUseTime;
        std::deque<engine::Ref<engine::SceneObject>> objects;  // the oldest first

        int shrink_speed() const;
    };
    using Records = std::list<CachedObjectInfo>;

    CachedObjectInfo& record(const std::string& key);
    void shrink(CachedObjectInfo& record, int count);
    void remove(Records::iterator record);

    const ReleaseCacheHandle releaseHandle;
    const int mCacheBlockMaxCount;
    double mLastUpdateTime;
    bool mImmediateCheck = false;  // the last pass left work for the next frame
    Records records_;              // in the order they were made
    std::unordered_map<std::string, Records::iterator> pool_;
    std::unordered_map<std::string, int> shrinkSpeed;
};

}  // namespace client
