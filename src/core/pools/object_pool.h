// `ObjectPool<T>`: objects that are made once and lent out again and again.
//
//     ObjectPool<Record> pool;
//     pool.Initialize(5, 40);                    // 5 in stock; it shrinks beyond 40 idle ones
//     Record* record = pool.RentObject();
//     pool.GiveBackObject(pool.KeyOf(record));
//
// The pool owns its objects, idle or lent, and knows each by a key that no other object of it ever
// has. One that derives from `IPooledObjSupporter` is reset when it comes back. When more than the
// shrink point are idle, idle ones are destroyed until fewer than half of that are left, or only
// the minimum stock remains. `Dispose` destroys lent objects too. Main thread only.
//
// A pool of another kind of objects derives from this: `Held` is how it holds on to one, tests as
// false once the object has ended elsewhere, and has `get`.
#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <exception>
#include <memory>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "core/log/vlog.h"
#include "core/text/type_name.h"

namespace client {

class IPooledObjSupporter {
public:
    virtual void Reset() = 0;

protected:
    ~IPooledObjSupporter() = default;
};

template <typename T, typename Held = std::unique_ptr<T>>
class ObjectPool {
public:
    using Key = std::int32_t;
    static constexpr Key kNoKey = 0;

    ObjectPool() = default;
    virtual ~ObjectPool() = default;
    ObjectPool(const ObjectPool&) = delete;
    ObjectPool& operator=(const ObjectPool&) = delete;

    // Makes the minimum stock; at least 1 of each. Only the first call counts: later ones are
    // false.
    bool Initialize(int minNum, int shrinkPoint) {
        if (std::exchange(mInited, true)) return false;
        mMinObjCount = std::max(minNum, 1);
        mShrinkPoint = std::max(shrinkPoint, 1);
        for (int i = 0; i < mMinObjCount; ++i) {
            if (const Key key = CreateOneObject()) {
                mObjMap.at(key).idle = true;
                mIdleKeyStack.push_back(key);
            }
        }
        return true;
    }

    // An idle object, or else a new one; null when that can't be made.
    T* RentObject() {
        while (!mIdleKeyStack.empty()) {
            const Key key = mIdleKeyStack.back();
            mIdleKeyStack.pop_back();
            Entry& entry = mObjMap.at(key);
            entry.idle = false;
            if (entry.object) return lent(entry);
            forget(key);
        }
        const Key key = CreateOneObject();
        return key ? lent(mObjMap.at(key)) : nullptr;
    }

    void GiveBackObject(Key key) {
        const auto found = mObjMap.find(key);
        if (found == mObjMap.end() || !found->second.object) return;
        Entry& entry = found->second;
        if (entry.idle) return on_given_back_twice(key);

        // In stock only after its reset: that may give back others, and so shrink the pool.
        entry.idle = true;
        T& object = *entry.object.get();
        if constexpr (std::derived_from<T, IPooledObjSupporter>) object.Reset();
        on_given_back(object);
        mIdleKeyStack.push_back(key);
        if (CanShrink()) Shrink();
    }

    // Destroys an object that will not come back.
    void KickOutObjectFromPool(Key key) {
        const auto found = mObjMap.find(key);
        if (found == mObjMap.end()) return;
        if (found->second.idle) std::erase(mIdleKeyStack, key);
        DestroyOneObject(key);
    }

    // The object, idle or lent, or null.
    T* GetObjByKey(Key key) const {
        const auto found = mObjMap.find(key);
        return found == mObjMap.end() ? nullptr : found->second.object.get();
    }
    // The key of an object of this pool; `kNoKey` for any other.
    Key KeyOf(const T* object) const {
        const auto found = mKeys.find(object);
        return found == mKeys.end() ? kNoKey : found->second;
    }

    bool CanShrink() const { return IdleObjCount() > mShrinkPoint; }

    void Shrink() {
        while (!mIdleKeyStack.empty()) {
            const Key key = mIdleKeyStack.back();
            mIdleKeyStack.pop_back();
            DestroyOneObject(key);
            if (IdleObjCount() < mShrinkPoint / 2 || mMinObjCount >= TotalObjCount()) return;
        }
    }

    void Dispose() {
        mIdleKeyStack.clear();
        while (!mObjMap.empty()) DestroyOneObject(mObjMap.begin()->first);
    }

    std::string PoolTypeName() const { return type_name(typeid(T)); }
    int TotalObjCount() const { return static_cast<int>(mObjMap.size()); }
    int IdleObjCount() const { return static_cast<int>(mIdleKeyStack.size()); }
    int ShrinkPoint() const { return mShrinkPoint; }

    void PrintPoolStatus() const {
        VLog::Log("Object Type:{0} -> (Current:{1} /Idle:{2})", PoolTypeName(), TotalObjCount(),
                  IdleObjCount());
    }

protected:
    // What another kind of pool does in its own way. `make` may give nothing, or throw.
    virtual Held make() {
        if constexpr (std::is_same_v<Held, std::unique_ptr<T>>) return std::make_unique<T>();
        return {};
    }
    virtual void unmake(Held) {}
    virtual void on_rented(T&) {}
    virtual void on_given_back(T&) {}
    virtual void on_given_back_twice(Key key) {
        VLog::LogWarning(
            "ObjectPool GiveBackObject failed, check object had been destroyed multiply times or "
            "not. key={0}, type={1}",
            key, PoolTypeName());
    }

private:
    struct Entry {
        Held object;
        const T* address;
        bool idle = false;
    };

    Key CreateOneObject() {
        try {
            Held object = make();
            if (!object) return kNoKey;
            const T* const address = object.get();
            mKeys[address] = ++mLastKey;
            mObjMap.try_emplace(mLastKey, Entry{std::move(object), address});
            return mLastKey;
        } catch (const std::exception& error) {
            PrintPoolStatus();
            VLog::LogWarning("ObjectPool: {0} create instance failed!!!!!, ex = {1}",
                             PoolTypeName(), error.what());
            return kNoKey;
        }
    }

    void DestroyOneObject(Key key) { unmake(forget(key)); }

    Held forget(Key key) {
        auto entry = mObjMap.extract(key);
        // One that ended elsewhere may have left its address to a younger one.
        const auto found = mKeys.find(entry.mapped().address);
        if (found != mKeys.end() && found->second == key) mKeys.erase(found);
        return std::move(entry.mapped().object);
    }

    T* lent(Entry& entry) {
        T* const object = entry.object.get();
        on_rented(*object);
        return object;
    }

    bool mInited = false;
    int mMinObjCount = 1;
    int mShrinkPoint = 1;
    Key mLastKey = kNoKey;
    std::unordered_map<Key, Entry> mObjMap;
    std::unordered_map<const T*, Key> mKeys;
    std::vector<Key> mIdleKeyStack;
};

}  // namespace client
