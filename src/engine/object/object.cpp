#include "engine/object/object.h"

#include <algorithm>
#include <vector>

#include "engine/object/all_objects.h"
#include "engine/object/class_info.h"

namespace engine {
namespace {

std::uint32_t last_id = 0;
std::size_t alive_count = 0;

// All objects by their rising numbers. The place of one that is gone is closed by and by.
struct Entry {
    std::uint32_t id;
    Object* object;
};
std::vector<Entry> entries;

void forget(std::uint32_t id) {
    // Numbers rise by one at least: so none is farther from the front, or from the back, than that.
    const std::size_t size = entries.size();
    const std::size_t from_front = id - entries.front().id, from_back = entries.back().id - id;
    const auto begin = entries.begin() + std::ptrdiff_t(size - std::min(size, from_back + 1));
    const auto end = entries.begin() + std::ptrdiff_t(std::min(size, from_front + 1));
    std::ranges::lower_bound(begin, end, id, {}, &Entry::id)->object = nullptr;
    while (!entries.empty() && !entries.back().object) entries.pop_back();
    if (alive_count >= entries.size() / 2) return;
    std::erase_if(entries, [](const Entry& entry) { return !entry.object; });
}

std::vector<AnyRef> doomed;  // to be destroyed at the end of the frame
std::vector<Object*> ended;  // destroyed, but perhaps still in one of their own operations

}  // namespace

AnyRef::AnyRef(const Object* object) : cell_(object ? object->cell_ : nullptr) {
    assert(!cell_ || on_main_thread());
    if (cell_) ++cell_->uses;
}

Object::Object() : cell_(new ObjectCell{this, ++last_id, 1}) {
    assert(on_main_thread());
    ++alive_count;
    entries.push_back({last_id, this});
}

Object::~Object() {
    --alive_count;
    forget(cell_->id);
    cell_->object = nullptr;
    if (--cell_->uses == 0) delete cell_;
}

bool Object::is(const ClassInfo& wanted) const { return class_->is(wanted); }

void Objects::destroy(Object* object) {
    if (object) doomed.emplace_back(object);
}

void Objects::destroy_now(Object* object) {
    assert(on_main_thread());
    if (!object || object->dismantling_) return;
    object->dismantling_ = true;
    object->dismantle();
    object->cell_->object = nullptr;
    ended.push_back(object);
}

void Objects::end_frame() {
    // An object's end can doom others, which then go in the same frame.
    for (std::size_t i = 0; i < doomed.size(); ++i) destroy_now(doomed[i].object());
    doomed.clear();
    while (!ended.empty()) {
        Object* object = ended.back();
        ended.pop_back();
        delete object;
    }
}

std::size_t Objects::alive() { return alive_count; }

std::vector<Object*> all_objects() {
    std::vector<Object*> found;
    found.reserve(alive_count);
    for (const Entry& entry : entries) {
        if (entry.object && AnyRef(entry.object)) found.push_back(entry.object);
    }
    return found;
}

}  // namespace engine
