/*
 * Keeps a list of watched objects, each with figures for the containers that its class describes.
 * `add` takes the starting capacities, `UpdateCollectionElementInfo` samples counts and
 * capacities, and `AnalyzeCollectionElementCount` only logs what the samplings have gathered. So
 * at least one sampling has to come between adding and printing, or no container gets a line. The
 * switch is tested in each of these steps, and an object that is offered while it is off isn't
 * caught up on later.
 */
#include "diag/checks/collection_element_count.h"

#include <algorithm>
#include <vector>

#include "core/log/vlog.h"
#include "engine/object/class_info.h"
#include "engine/reset.h"

namespace client {
namespace {

struct Seen {
    // Points into the class's own list of collections, which therefore has to stay in place as
    // long as this entry.
    const engine::Collection* collection;
    std::size_t begin_capacity = 0, end_capacity = 0;  // of vectors
    std::size_t most = 0;
    bool sampled = false;

    // Only a container that can tell its capacity counts as a list; for the others just the number
    // of elements is followed.
    bool is_list() const { return collection->capacity != nullptr; }
};

struct Instance {
    const engine::ClassInfo* type;
    engine::AnyRef object;  // this or the next
    std::shared_ptr<void> record;
    std::vector<Seen> collections = {};

    // Null once an engine object has ended; a record is held by its `shared_ptr` and so stays
    // present.
    void* present() const { return record ? record.get() : object.object(); }
};

std::vector<Instance> allInstance;

const engine::Reset reset{allInstance, CollectionElementCount::OpenCollectionElementCount,
                          CollectionElementCount::onlyPrintInfoWhenNeeded};

// Containers themselves and scripts' functions would only report on each other.
bool is_left_out(const std::string& name) {
    const auto names_it = [&](const char* part) { return name.find(part) != name.npos; };
    return names_it("LinkedListNode") || names_it("LuaFunction") || names_it("BetterList");
}

void add(Instance instance) {
    const void* const place = instance.present();
    if (!CollectionElementCount::OpenCollectionElementCount || !place) return;
    if (is_left_out(instance.type->name())) return;
    // Each address is watched once. An ended object yields null here, so it doesn't keep out a new
    // one that was given the same address.
    if (std::ranges::find(allInstance, place, &Instance::present) != allInstance.end()) return;
    for (const engine::Collection& collection : instance.type->collections()) {
        instance.collections.push_back(
            {&collection, collection.capacity ? collection.capacity(place) : 0});
    }
    allInstance.push_back(std::move(instance));
}

void report(const Instance& instance) {
    const auto shows = [](const Seen& seen) { return seen.is_list() || seen.sampled; };
    if (std::ranges::none_of(instance.collections, shows)) return;
    VLog::Log("ClassName : {0}", instance.type->name());
    VLog::Log("\tList field is below:");
    for (const Seen& seen : instance.collections) {
        // A list that began with room for 4 and has 8 at the last sampling grew; one that went
        // from 8 to 8 is left out under `onlyPrintInfoWhenNeeded`, whatever its highest count.
        const bool grew = seen.begin_capacity < seen.end_capacity;
        if (!seen.is_list() || !seen.sampled) continue;
        if (CollectionElementCount::onlyPrintInfoWhenNeeded && !grew) continue;
        VLog::Log("\t\t{0}, beginCapacity = {1}, endCapacity = {2}, maxCount = {3}",
                  seen.collection->name, seen.begin_capacity, seen.end_capacity, seen.most);
    }
    VLog::Log("\tOther Collection field is below:");
    for (const Seen& seen : instance.collections) {
        if (seen.is_list() || !seen.sampled) continue;
        VLog::Log("\t\t{0}, maxCount = {1}", seen.collection->name, seen.most);
    }
}

}  // namespace

void CollectionElementCount::AddOneNewInstance(engine::Object* o) {
    if (o) add(Instance{&o->class_info(), o, nullptr});
}

void CollectionElementCount::add_record(std::shared_ptr<void> o, const engine::ClassInfo& type) {
    add(Instance{&type, nullptr, std::move(o)});
}

void CollectionElementCount::UpdateCollectionElementInfo() {
    if (!OpenCollectionElementCount) return;
    for (Instance& instance : allInstance) {
        const void* const place = instance.present();
        if (!place) continue;
        for (Seen& seen : instance.collections) {
            seen.sampled = true;
            // The highest count of all samplings, while the capacity below is that of the latest.
            // Counts of 3, 9 and 5 leave 9; a peak between two samplings goes unseen.
            seen.most = std::max(seen.most, seen.collection->count(place));
            if (seen.is_list()) seen.end_capacity = seen.collection->capacity(place);
        }
    }
}

void CollectionElementCount::AnalyzeCollectionElementCount() {
    if (!OpenCollectionElementCount) return;
    VLog::Log(
        "\n\nBegin Print Instance collection capacity and count, onlyPrintInfoWhenNeeded = {0}",
        onlyPrintInfoWhenNeeded);
    std::ranges::for_each(allInstance, report);
    VLog::Log("End Print Instance collection capacity and count");
}

}  // namespace client
