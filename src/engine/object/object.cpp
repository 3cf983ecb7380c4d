/*
 * Strings all objects on one list in the order of their making and takes each through its end in
 * stages. `destroy` only queues a reference; `destroy_now` dismantles the object, empties its cell
 * and moves it to `ended`; `end_frame` works off the first queue and then deletes what the second
 * holds. An ended object stays linked until its destructor runs, so walks over the list have to
 * skip it.
 */
#include "engine/object/object.h"

#include <vector>

#include "engine/object/all_objects.h"
#include "engine/object/class_info.h"

namespace engine {
namespace {

std::uint32_t last_id = 0;
std::size_t alive_count = 0;
std::uint32_t ended_count = 1;

Object *oldest = nullptr, *youngest = nullptr;

std::vector<AnyRef> doomed;  // to be destroyed at the end of the frame
std::vector<Object*> ended;  // destroyed, but perhaps still in one of their own operations

}  // namespace

AnyRef::AnyRef(const Object* object) : cell_(object ? object->cell_ : nullptr) {
    assert(!cell_ || on_main_thread());
    if (cell_) ++cell_->uses;
}

Object::Object() : cell_(new ObjectCell{{}, this, ++last_id, 1}), older_(youngest) {
    assert(on_main_thread());
    ++alive_count;
    (older_ ? older_->younger_ : oldest) = this;
    youngest = this;
}

Object::~Object() {
    --alive_count;
    (older_ ? older_->younger_ : oldest) = younger_;
    (younger_ ? younger_->older_ : youngest) = older_;
    cell_->object = nullptr;
    // If references are left, the last of them deletes the cell instead.
    if (--cell_->uses == 0) delete cell_;
}

bool Object::is(const ClassInfo& wanted) const { return class_->is(wanted); }

void Objects::destroy(Object* object) {
    // Queued as a reference, not a pointer: an object that is queued twice, or ended before the
    // frame is over, then gives null or is turned away by `destroy_now`.
    if (object) doomed.emplace_back(object);
}

void Objects::destroy_now(Object* object) {
    assert(on_main_thread());
    if (!object || object->dismantling_) return;
    // Set before `dismantle`, so that a call for the same object from within it returns at once.
    object->dismantling_ = true;
    object->dismantle();
    object->cell_->object = nullptr;
    ++ended_count;
    ended.push_back(object);
}

void Objects::end_frame() {
    // An object's end can doom others, which then go in the same frame.
    for (std::size_t i = 0; i < doomed.size(); ++i) destroy_now(doomed[i].object());
    doomed.clear();
    while (!ended.empty()) {
        Object* object = ended.back();
        // Taken off before the delete, as a destructor may itself add to `ended`.
        ended.pop_back();
        delete object;
    }
}

std::size_t Objects::alive() { return alive_count; }

Object* Objects::after(const Object* object) {
    Object* next = object ? object->younger_ : oldest;
    while (next && !next->cell_->object) next = next->younger_;  // it has ended
    return next;
}

std::uint32_t ended_objects() { return ended_count; }

std::vector<Object*> all_objects() {
    std::vector<Object*> found;
    // Room enough, since the count still includes ended objects that are not yet freed.
    found.reserve(alive_count);
    for (Object* at = Objects::after(nullptr); at; at = Objects::after(at)) found.push_back(at);
    return found;
}

}  // namespace engine
