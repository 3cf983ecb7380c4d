/*
 * Keeps a list of the colliders that take part, each with a world box, and answers ray queries and
 * trigger checks from it. The boxes rule out cheap misses, then the collider's own shape decides.
 * Both ray queries go through `each_hit`; `step` compares the pairs that touch now with those of
 * the step before and sends enter, stay or exit. `join` and `leave` keep each collider's
 * `place_in_world_` in agreement with the list, which `touch` relies on to find the boxes.
 */
#include "engine/physics/physics.h"

#include <algorithm>
#include <map>

#include "engine/object/describe.h"
#include "engine/physics/rigid_body.h"
#include "engine/physics/slab.h"
#include "engine/scene/scene_object.h"

namespace engine {
namespace {

// Strict comparisons, so boxes that share just a face aren't apart and go on to the exact test.
bool apart(Vector3 low, Vector3 high, const Vector3& other_low, const Vector3& other_high) {
    return glm::any(glm::greaterThan(low, other_high)) || glm::any(glm::lessThan(high, other_low));
}

// The id settles ties, as `leave` changes the order of `entries_` and std::sort doesn't keep equal
// hits in order.
bool before(const RayHit& a, const RayHit& b) {
    return a.distance != b.distance ? a.distance < b.distance : a.collider.id() < b.collider.id();
}

// Two colliders, the older one first, that are or were inside of each other.
struct Contact {
    Ref<Collider> a, b;
};
using Contacts = std::map<std::pair<std::uint32_t, std::uint32_t>, Contact>;

bool hears_of_triggers(const Collider& collider) {
    return std::ranges::any_of(collider.object().all_components(), [](const Component* component) {
        const ClassInfo& type = component->class_info();
        return type.handler("OnTriggerEnter") || type.handler("OnTriggerStay") ||
               type.handler("OnTriggerExit");
    });
}

bool has_body(const Collider& collider) {
    return collider.object().component_in_parents<RigidBody>() != nullptr;
}

void tell(const Contact& contact, std::string_view what) {
    const auto send = [&](const Ref<Collider>& to, const Ref<Collider>& other) {
        if (to && other) to->object().send_message(what, other.get());
    };
    send(contact.a, contact.b);
    send(contact.b, contact.a);
}

}  // namespace

std::vector<Physics::Entry> Physics::entries_;
bool Physics::simulates_ = true;
const Reset Physics::reset_{simulates_};

void Physics::join(Collider& collider) {
    entries_.push_back({&collider, &collider.transform(), 0, {}, {}});
    collider.place_in_world_ = entries_.size();
    entries_.back().refresh();  // at once: its mesh may not stay readable
}

void Physics::leave(Collider& collider) {
    // Places count from 1, so that 0 can mean "not in the list"; leaving twice does nothing.
    const std::size_t place = std::exchange(collider.place_in_world_, 0);
    if (place == 0) return;
    Entry& entry = entries_[place - 1];
    // The last entry fills the gap: of five, leaving place 2 moves the fifth to index 1 and sets
    // its place to 2. The last one itself must skip this, or it would get back the place just
    // cleared.
    if (&entry != &entries_.back()) {
        entry = entries_.back();
        entry.collider->place_in_world_ = place;
    }
    entries_.pop_back();
}

void Physics::Entry::refresh() {
    const std::uint32_t changes = transform->changes();
    if (seen == changes) return;
    seen = changes;
    const Bounds bounds = collider->place();
    low = bounds.center - bounds.extents;
    high = bounds.center + bounds.extents;
}

template <typename Hit>
void Physics::each_hit(const Ray& ray, float length, std::uint32_t layers, const Hit& hit) {
    const float norm = glm::length(ray.direction);
    // Written so that a NaN length is turned away along with zero. Beyond this the direction is a
    // unit vector, so distances are in world units: (0, 0, 2) with length 10 reaches 10 far, not
    // 20.
    if (!(norm > 0)) return;
    const Ray unit{ray.origin, ray.direction / norm};
    for (Entry& entry : entries_) {
        entry.refresh();
        if (!meets_box(unit, entry.low, entry.high, length)) continue;
        // Shifts before it masks: layers 5, binary 101, lets layers 0 and 2 through but not 1.
        if (!(layers >> entry.collider->object().layer() & 1)) continue;
        const float distance = entry.collider->distance(unit);
        // With an infinite `length` the first test lets an infinite distance pass; the second
        // stops it.
        if (distance <= length && distance < kAnyDistance) {
            hit(RayHit{entry.collider, unit.origin + unit.direction * distance, distance});
        }
    }
}

std::optional<RayHit> Physics::raycast(const Ray& ray, float length, std::uint32_t layers) {
    std::optional<RayHit> nearest;
    each_hit(ray, length, layers, [&](const RayHit& hit) {
        if (!nearest || before(hit, *nearest)) nearest = hit;
    });
    return nearest;
}

std::vector<RayHit> Physics::raycast_all(const Ray& ray, float length, std::uint32_t layers) {
    std::vector<RayHit> hits;
    raycast_all(ray, length, layers, hits);
    return hits;
}

void Physics::raycast_all(const Ray& ray, float length, std::uint32_t layers,
                          std::vector<RayHit>& hits) {
    hits.clear();
    each_hit(ray, length, layers, [&](const RayHit& hit) { hits.push_back(hit); });
    std::sort(hits.begin(), hits.end(), before);
}

// Both colliders must be in `entries_`, with fresh boxes that aren't apart, as `step` sees to.
// Each is asked for its parts in the shared box alone: x from 0 to 4 and from 3 to 9 share 3 to 4,
// so center 3.5 and extent 0.5.
bool Physics::touch(const Collider& a, const Collider& b) {
    const Entry& at_a = entries_[a.place_in_world_ - 1];
    const Entry& at_b = entries_[b.place_in_world_ - 1];
    const Vector3 low = glm::max(at_a.low, at_b.low), high = glm::min(at_a.high, at_b.high);
    const Bounds common{(low + high) * 0.5f, (high - low) * 0.5f};
    bool found = false;
    a.each_part(common, [&](const Convex& part) {
        // The callback can't end the visit, so after the first overlap the remaining parts are
        // passed over here.
        if (found) return;
        b.each_part(common, [&](const Convex& other) { found = found || overlap(part, other); });
    });
    return found;
}

void Physics::step() {
    // Outlives the call, so that the next step can tell enter from stay. It stays as it is while
    // `simulates_` is off.
    static Contacts contacts;
    if (!simulates_) return;

    Contacts now;
    for (Entry& entry : entries_) entry.refresh();
    // From those that listen, who are few: a UI is hundreds of triggers under one rigid body.
    for (const Entry& mine : entries_) {
        Collider* const own = mine.collider;
        if (!hears_of_triggers(*own)) continue;
        for (const Entry& entry : entries_) {
            Collider* const other = entry.collider;
            if (other == own || !(own->is_trigger() || other->is_trigger()) ||
                apart(mine.low, mine.high, entry.low, entry.high) ||
                !(has_body(*own) || has_body(*other))) {
                continue;
            }
            // The smaller id goes first, so that a pair in which both listen has one key from
            // either side: ids 7 and 3 give (3, 7) both times, and it is recorded once.
            const bool older = own->id() < other->id();
            Collider *a = older ? own : other, *b = older ? other : own;
            const std::pair key(a->id(), b->id());
            if (!now.contains(key) && touch(*a, *b)) now.emplace(key, Contact{a, b});
        }
    }

    // Whoever hears of it may change everything, also call for another step.
    const Contacts before = std::exchange(contacts, now);
    // Exits go out before any enter or stay of the same step.
    for (const auto& [key, contact] : before) {
        if (!now.contains(key)) tell(contact, "OnTriggerExit");
    }
    for (const auto& [key, contact] : now) {
        tell(contact, before.contains(key) ? "OnTriggerStay" : "OnTriggerEnter");
    }
}

void RayHit::describe(Describe<RayHit>& c) {
    c.property<&RayHit::collider>("collider")
        .property<&RayHit::point>("point")
        .property<&RayHit::distance>("distance");
}

void Physics::describe(Describe<Physics>& c) {
    c.function<[](Vector3 origin, Vector3 direction, float length, std::uint32_t layers) {
         return Physics::raycast({origin, direction}, length, layers);
     }>("Raycast", "origin, direction, length, layers")
        .function<[](Vector3 origin, Vector3 direction, float length, std::uint32_t layers) {
            return Physics::raycast_all({origin, direction}, length, layers);
        }>("RaycastAll", "origin, direction, length, layers")
        .property<&Physics::simulates, &Physics::set_simulates>("autoSimulation");
}

}  // namespace engine
