/*
 * Gives each engine object or record one Lua value for as long as scripts hold it. A push looks up
 * the slot, in the object's cell or in the record map, and takes the value from a weak Lua table;
 * failing that, it makes a new box in a free slot. `vacate` undoes this, whether C++ releases the
 * thing or Lua drops the value. Records then wait in `dropped_` until `collect` ends them.
 */
#include "engine/lua/object_table.h"

#include <new>
#include <utility>

#include "engine/lua/state.h"
#include "engine/object/class_info.h"

namespace engine::lua {

const char ObjectTable::kMark = 0;

void ObjectTable::open(lua_State* L) {
    lua_newtable(L);
    lua_newtable(L);
    // Weak values, as this table would otherwise keep its userdata alive for good.
    lua_pushliteral(L, "v");
    lua_setfield(L, -2, "__mode");
    lua_setmetatable(L, -2);
    known_ = luaL_ref(L, LUA_REGISTRYINDEX);
}

// The root class makes a record pushed as a base and later as a derived class find the same entry.
ObjectTable::RecordKey ObjectTable::key_of(const void* record, const ClassInfo& info) {
    return {record, &info.root()};
}

bool ObjectTable::push_known(lua_State* L, std::uint32_t slot) {
    lua_rawgeti(L, LUA_REGISTRYINDEX, known_);
    // Lua's arrays begin at 1, so slot 0 is at 1.
    lua_rawgeti(L, -1, static_cast<int>(slot) + 1);
    lua_remove(L, -2);
    // Absent: the value is garbage already, though its slot isn't free yet.
    if (!lua_isnil(L, -1)) return true;
    lua_pop(L, 1);
    return false;
}

// Leaves the new value on top of the stack. Its box holds neither object nor record yet; the
// caller puts one in.
Box& ObjectTable::add_box(lua_State* L, const ClassInfo& info) {
    // Nothing below throws or fails before the box is whole, except for want of memory.
    void* memory = lua_newuserdata(L, sizeof(Box));  // may collect garbage, which frees slots
    std::uint32_t slot = static_cast<std::uint32_t>(slots_.size());
    // With five slots and none idle, the new slot is 5. With 1 and 3 idle it is 3, and `slots_`
    // doesn't grow.
    if (idle_.empty()) {
        slots_.push_back(nullptr);
    } else {
        slot = idle_.back();
        idle_.pop_back();
    }
    Box* box = new (memory) Box{&kMark, &info, {}, {}, slot};
    slots_[slot] = box;
    State::live()->classes().push_metatable(L, info);
    lua_setmetatable(L, -2);
    lua_rawgeti(L, LUA_REGISTRYINDEX, known_);
    lua_pushvalue(L, -2);
    lua_rawseti(L, -2, static_cast<int>(slot) + 1);
    lua_pop(L, 1);
    return *box;
}

void ObjectTable::push(lua_State* L, Object* object) {
    if (!object) return lua_pushnil(L);
    ObjectCell& cell = *object->cell_;
    // The cell holds the slot plus one, so that 0 can mean none.
    if (cell.script_slot && push_known(L, cell.script_slot - 1)) return;
    Box& box = add_box(L, object->class_info());
    box.object = AnyRef(object);
    cell.script_slot = box.slot + 1;
    if (entered) entered(box);
}

void ObjectTable::push(lua_State* L, std::shared_ptr<void> record, const ClassInfo& info) {
    if (!record) return lua_pushnil(L);
    const RecordKey key = key_of(record.get(), info);
    const auto found = records_.find(key);
    if (found != records_.end() && push_known(L, found->second)) {
        Box& box = *slots_[found->second];
        if (box.info != &info && info.is(*box.info)) {  // known as one of its bases until now
            box.info = &info;
            State::live()->classes().push_metatable(L, info);
            lua_setmetatable(L, -2);
        }
        return;
    }
    Box& box = add_box(L, info);
    box.record = std::move(record);
    records_[key] = box.slot;
    if (entered) entered(box);
}

void ObjectTable::vacate(Box& box) {
    // A box can come here twice, first by `release` and later when Lua drops the value. The second
    // time there is nothing left to do.
    if (box.slot == kNoSlot) return;
    if (left) left(box);
    if (box.record) {
        const auto found = records_.find(key_of(box.record.get(), *box.info));
        // The entry may belong to a newer box by now, and then has to stay.
        if (found != records_.end() && found->second == box.slot) records_.erase(found);
        dropped_.push_back(std::move(box.record));
        box.record = nullptr;
    } else if (ObjectCell* cell = box.object.cell_) {
        // The object may have been pushed again while this box was garbage. If this was slot 2 and
        // the new one is 6, the cell holds 7, not 3, and is left alone.
        if (cell->script_slot == box.slot + 1) cell->script_slot = 0;
        box.object = nullptr;
    }
    slots_[box.slot] = nullptr;
    idle_.push_back(std::exchange(box.slot, kNoSlot));
}

void ObjectTable::release(const Object* object) {
    if (object && object->cell_->script_slot) vacate(*slots_[object->cell_->script_slot - 1]);
}

void ObjectTable::release(const void* record, const ClassInfo& info) {
    const auto found = records_.find(key_of(record, info));
    if (found != records_.end()) vacate(*slots_[found->second]);
}

int ObjectTable::release_box(lua_State* L) {
    if (Box* box = const_cast<Box*>(at(L, 1))) {
        // Comes before the destructor, so that a record moves to `dropped_` and doesn't end in
        // here.
        State::live()->objects().vacate(*box);
        box->mark = nullptr;
        box->~Box();
    }
    return 0;
}

// The end of a record may drop others. They go into the emptied `dropped_`, not into the list
// being cleared, and the loop takes them next.
void ObjectTable::collect() {
    while (!dropped_.empty()) std::exchange(dropped_, {}).clear();
}

std::string text_of(const Box& box) {
    if (!box.present()) return "nil";
    if (const Object* object = box.object.object()) {
        return object->name() + " (" + box.info->name() + ")";
    }
    return box.info->name();
}

}  // namespace engine::lua
