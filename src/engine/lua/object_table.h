// `ObjectTable`: everything that scripts hold of C++, each thing in a slot of its own.
//
// Engine objects are held weakly: a script that uses one after its end is told that it got nil.
// Described records are held in shared ownership. The same thing reaches Lua as the same value, so
// scripts can compare it and use it as a key; the slot is free again once Lua lets go of it.
#pragma once

#include <cstdint>
#include <lua.hpp>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/object/ref.h"

namespace engine {
class ClassInfo;
}

namespace engine::lua {

// The Lua value that stands for an object or a record.
struct Box {
    const void* mark;  // tells our userdata from others'
    const ClassInfo* info;
    AnyRef object;
    std::shared_ptr<void> record;
    std::uint32_t slot;

    bool present() const { return record || object; }
};

class ObjectTable {
public:
    void push(lua_State* L, Object* object);  // null gives nil
    void push(lua_State* L, std::shared_ptr<void> record, const ClassInfo& info);

    // The box at that place of the stack; null when there is something else.
    static const Box* at(lua_State* L, int index) {
        const auto* box = static_cast<const Box*>(lua_touserdata(L, index));
        return box && lua_objlen(L, index) == sizeof(Box) && box->mark == &kMark ? box : nullptr;
    }

    // Frees the slot while scripts may still hold the value; to them it is then destroyed.
    void release(const Object* object);
    void release(const void* record, const ClassInfo& info);

    // For statistics. A position beyond the last slot, or an idle one, holds nothing.
    std::size_t slots() const { return slots_.size(); }
    const std::vector<std::uint32_t>& idle() const { return idle_; }
    const Box* in_slot(std::size_t position) const {
        return position < slots_.size() ? slots_[position] : nullptr;
    }
    std::size_t known_objects() const { return slots_.size() - idle_.size(); }
    // Called when something enters a slot, and when it leaves.
    static inline void (*entered)(const Box& box) = nullptr;
    static inline void (*left)(const Box& box) = nullptr;

    // Drops the records that scripts let go of. Their ends may call anything, so they don't run
    // inside the garbage collector.
    void collect();

private:
    friend class State;
    friend class ClassTables;

    void open(lua_State* L);
    bool push_known(lua_State* L, std::uint32_t slot);
    Box& add_box(lua_State* L, const ClassInfo& info);
    void vacate(Box& box);
    static int release_box(lua_State* L);

    struct RecordKey {
        const void* record;
        const ClassInfo* root;  // a record and its first field have one address
        bool operator==(const RecordKey&) const = default;
    };
    struct HashKey {
        std::size_t operator()(const RecordKey& key) const {
            return std::hash<const void*>()(key.record);
        }
    };
    static RecordKey key_of(const void* record, const ClassInfo& info);

    static constexpr std::uint32_t kNoSlot = UINT32_MAX;
    static const char kMark;

    int known_ = 0;            // registry reference: slot -> value, weakly
    std::vector<Box*> slots_;  // null where idle
    std::vector<std::uint32_t> idle_;
    std::unordered_map<RecordKey, std::uint32_t, HashKey> records_;
    std::vector<std::shared_ptr<void>> dropped_;
};

// The thing's text form, as Lua's `tostring` gives it.
std::string text_of(const Box& box);

}  // namespace engine::lua
