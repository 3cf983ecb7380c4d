// `BetterList`: one channel of vertices, such as positions or colours, filled anew very often.
//
//     verts.Add(x, y);                                  // z is 0
//     Vector2* quad = uvs.Append(4);                    // to be written
//     cols.AllocateMoreWithSize(cols.size + 4 * count); // before adding many: it grows by only 36
//
// A buffer stays close to what it holds. With `UsePool`, buffers come from and go back to a pool
// of their element type, by exact length, where `Update` drops those that lie idle. What a buffer
// holds beyond `size` is arbitrary. Main thread only.
#pragma once

#include <algorithm>
#include <bit>
#include <cassert>
#include <memory>
#include <span>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/application/time.h"
#include "ui/toolkit/bridge/ui_helper.h"
#include "ui/toolkit/ui_types.h"

namespace client {

template <typename T>
class BetterList {
public:
    static constexpr int step = 36;
    static constexpr int MinimumBufferSize = 4096;

    static inline bool UsePool = false;
    static inline float timeOut = 3;  // seconds that a buffer may lie idle in the pool

    int size = 0;  // may be lowered freely, and raised up to the capacity

    BetterList() = default;
    BetterList(const BetterList& other) {
        if (!other.buffer_) return;
        exchange(other.size, UsePool);
        size = other.size;
        std::copy(other.begin(), other.end(), begin());
    }
    BetterList& operator=(const BetterList&) = delete;
    ~BetterList() { Release(); }

    int capacity() const { return capacity_; }
    T& operator[](int i) {
        assert(i >= 0 && i < capacity_);
        return buffer_[i];
    }
    const T& operator[](int i) const { return const_cast<BetterList&>(*this)[i]; }
    T* begin() { return buffer_.get(); }
    T* end() { return begin() + size; }
    const T* begin() const { return buffer_.get(); }
    const T* end() const { return begin() + size; }

    // The first elements, without a copy.
    std::span<const T> view() const { return {begin(), end()}; }
    std::span<const T> AsArrayOfLength(int length) const {
        return view().first(std::clamp(length, 0, size));
    }

    void Add(T item) {
        if (size == capacity_) AllocateMore();
        buffer_[size++] = item;
    }
    void Add(float x, float y) {
        if constexpr (std::is_same_v<T, Vector3>) {
            Add(T(x, y, 0));
        } else {
            Add(T(x, y));
        }
    }
    void Add(float x, float y, float z) { Add(T(x, y, z)); }
    void Add(float x, float y, float z, float w) { Add(T(x, y, z, w)); }

    // Room for so many more, which count at once.
    T* Append(int count) {
        if (size + count > capacity_) AllocateMoreWithSize(size + count);
        return begin() + std::exchange(size, size + count);
    }
    void AddRange(const BetterList& other) {
        const int count = other.size;
        T* const room = Append(count);
        std::copy_n(other.begin(), count, room);
    }
    // Replaces what the list holds by the other's points, transformed. A matrix of its own and
    // plain pointers let the compiler do four at once.
    void AddRangeWithMatrix(const BetterList& other, Matrix4x4 m) {
        const int count = other.size;
        if (count > capacity_) AllocateMoreWithSize(count);
        size = count;
        const T* const from = other.begin();
        T* const to = begin();
        for (int i = 0; i < count; ++i) {
            to[i] = T(m[0] * from[i].x + m[1] * from[i].y + m[2] * from[i].z + m[3]);
        }
    }

    // An index that no element has appends.
    void Insert(int index, T item) {
        Add(item);
        if (index >= 0 && index < size) std::rotate(begin() + index, end() - 1, end());
    }
    int IndexOf(const T& item) const {
        const T* found = std::find(begin(), end(), item);
        return found == end() ? -1 : static_cast<int>(found - begin());
    }
    bool Contains(const T& item) const { return IndexOf(item) >= 0; }
    bool Remove(const T& item) { return RemoveAt(IndexOf(item)); }
    bool RemoveAt(int index) {
        if (index < 0 || index >= size) return false;
        std::copy(begin() + index + 1, end(), begin() + index);
        buffer_[--size] = T();
        return true;
    }
    T Pop() { return size > 0 ? std::exchange(buffer_[--size], T()) : T(); }

    // Stable. The comparer gives a number below, at or above 0.
    template <typename Comparer>
    void Sort(Comparer comparer) {
        std::stable_sort(begin(), end(),
                         [&](const T& a, const T& b) { return comparer(a, b) < 0; });
    }

    void Clear() { size = 0; }  // keeps the buffer
    void Release() {
        if (!buffer_) return;
        if (home_ && UsePool) {
            home_->push_back({std::move(buffer_), engine::Time::unscaled_now()});
        }
        buffer_.reset();
        size = capacity_ = 0;
        home_ = nullptr;
    }

    // Shrinks the buffer to the size, unless `UIHelper::betterListTrimNeverDown`.
    void Trim();
    std::span<const T> ToArray() {
        Trim();
        return {begin(), static_cast<std::size_t>(capacity_)};
    }

    void AllocateMore() { exchange(capacity_ + step, UsePool); }
    void AllocateMoreWithSize(int count) {
        int length = std::max(capacity_, step);
        if (UsePool) {
            length = GetMinSize(count);
        } else if (length <= count) {
            length += ((count - length) / step + 1) * step;
        }
        if (capacity_ < length) exchange(length, UsePool);
    }
    // To a power of two, and never from the pool.
    void MakeLargerThan(int count) {
        const int target = std::max({size, MinimumBufferSize, count});
        if (capacity_ < target) exchange(static_cast<int>(std::bit_ceil(unsigned(target))), false);
    }
    static int GetMinSize(int count) { return std::max(1, (count + step - 1) / step) * step; }

    // The pool's sweep: of each length it drops one buffer that has been idle for too long, or ten
    // where thirty lie idle, so that it never takes long.
    static void Update() {
        const double now = engine::Time::unscaled_now();
        for (auto& [length, idle] : pool()) {
            int quota = idle.size() < 30 ? 1 : 10;
            for (std::size_t i = idle.size(); i-- > 0 && quota > 0;) {
                if (!(now - idle[i].since > timeOut)) continue;
                idle.erase(idle.begin() + static_cast<std::ptrdiff_t>(i));
                --quota;
            }
        }
    }
    static void ClearPool() {
        for (auto& [length, idle] : pool()) idle.clear();
    }
    static std::size_t idle_buffers(int length) { return pool()[length].size(); }

private:
    struct Idle {
        std::unique_ptr<T[]> buffer;
        double since;
    };
    // Never destroyed: lists may end after it would.
    static std::unordered_map<int, std::vector<Idle>>& pool() {
        static auto* const pool = new std::unordered_map<int, std::vector<Idle>>;
        return *pool;
    }

    // Moves the elements into a buffer of that length.
    [[gnu::noinline]] void exchange(int length, bool pooled) {
        std::unique_ptr<T[]> next;
        std::vector<Idle>* const home = pooled ? &pool()[length] : nullptr;
        if (home && !home->empty()) {
            next = std::move(home->back().buffer);
            home->pop_back();
        } else {
            next = std::make_unique<T[]>(static_cast<std::size_t>(length));
        }
        const int kept = size;
        if (kept > 0) std::copy_n(begin(), kept, next.get());
        Release();
        buffer_ = std::move(next);
        size = kept;
        capacity_ = length;
        home_ = home;
    }

    int capacity_ = 0;
    std::unique_ptr<T[]> buffer_;
    std::vector<Idle>* home_ = nullptr;  // where in the pool the buffer belongs; else null
};

template <typename T>
void BetterList<T>::Trim() {
    if (size < 1) {
        Release();
    } else if (size < capacity_ && UIHelper::betterListTrimNeverDown) {
        std::fill(end(), begin() + capacity_, T());
    } else if (size < capacity_) {
        exchange(size, UsePool);
    }
}

using BetterListVector2 = BetterList<Vector2>;
using BetterListVector3 = BetterList<Vector3>;
using BetterListVector4 = BetterList<Vector4>;
using BetterListColor32 = BetterList<Color32>;
using VaryingIntList = BetterList<int>;

}  // namespace client
