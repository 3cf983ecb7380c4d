/*
 * Keeps the table of described classes by name, and moves records between memory and JSON by
 * walking their fields, those of the bases first. `read_record` hands each member to its field's
 * type; what fails goes to `ContentFaults::refuse`, and what nobody takes to `tell_unread`, which
 * adds a hint from `NearestName`. Both find their listener through the `References` that came with
 * the call.
 */
#include "engine/object/class_info.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/nearest_name.h"
#include "engine/object/content_faults.h"

namespace engine {
namespace {

std::unordered_map<std::string_view, const ClassInfo*>& by_name() {
    // Never freed, so look-ups still work while static objects are destroyed. The keys point into
    // the infos' own names, so an info must stay in place once it is added.
    static auto* const classes = new std::unordered_map<std::string_view, const ClassInfo*>;
    return *classes;
}

NearestName nearest(std::string_view name, std::span<const std::string_view> known) {
    NearestName meant(name);
    for (const std::string_view other : known) meant.consider(other);
    return meant;
}

}  // namespace

const Handler* ClassInfo::handler(std::string_view name) const {
    const auto found = handlers_.find(name);
    return found == handlers_.end() ? nullptr : &found->second;
}

void Classes::add(const ClassInfo& info) {
    // `try_emplace` leaves an entry that is already there and returns it, so the addresses differ
    // only if another info took the name first.
    if (by_name().try_emplace(info.name(), &info).first->second != &info) {
        throw std::logic_error("two classes have the name " + info.name());
    }
}

const ClassInfo* Classes::find(std::string_view name) {
    const auto found = by_name().find(name);
    return found == by_name().end() ? nullptr : found->second;
}

std::vector<const ClassInfo*> Classes::all() {
    std::vector<const ClassInfo*> classes;
    for (const auto& [name, info] : by_name()) classes.push_back(info);
    std::ranges::sort(classes, {}, &ClassInfo::name);
    return classes;
}

void write_record(Json& out, const void* record, const ClassInfo& info, const References& refs) {
    out = Json::object();
    info.each_field([&](const Field& field) {
        field.type->write(out[std::string(field.name)], field.at(const_cast<void*>(record)), refs);
    });
}

const ContentFaults* ContentFaults::listener(const References& refs) {
    return dynamic_cast<const ContentFaults*>(&refs);
}

void ContentFaults::tell(const References& refs, LogKind kind, const std::string& what) {
    if (const ContentFaults* const hears = listener(refs)) hears->fault(kind, what);
}

void ContentFaults::refuse(const References& refs, const std::string& what) {
    const ContentFaults* const hears = listener(refs);
    // When a listener bears the fault, this returns and the caller goes on, so no caller may count
    // on a throw.
    if (!hears || !hears->bears_all()) throw ContentError(what);
    hears->fault(LogKind::kError, what);
}

void ContentFaults::tell_unread(const References& refs, const ClassInfo& type,
                                std::string_view member, std::span<const std::string_view> known) {
    tell(refs, LogKind::kWarning,
         type.name() + " has no stored field \"" + std::string(member) + '"' +
             nearest(member, known).hint());
}

std::string class_hint(std::string_view name, const ClassInfo& base) {
    NearestName meant(name);
    for (const ClassInfo* type : Classes::all()) {
        // Leaves out classes that can't be made as objects, and the name itself, which would be no
        // correction.
        if (type->is(base) && type->make_object && type->name() != name) {
            meant.consider(type->name());
        }
    }
    return meant.hint();
}

void read_record(const Json& in, void* record, const ClassInfo& info, const References& refs) {
    read_record(in, record, info, refs, {});
}

void read_record(const Json& in, void* record, const ClassInfo& info, const References& refs,
                 std::initializer_list<std::string_view> others) {
    if (!in.is_object()) throw ContentError(info.name() + ": expected an object");
    // Counts the members that somebody takes; if that is all of them, the search for unread ones
    // is skipped. With "type" in `others` and fields x and y, a full object gives 1 + 2 = 3. A
    // name in both would count twice and could hide an unread member.
    std::size_t known = std::size_t(
        std::ranges::count_if(others, [&in](std::string_view name) { return in.contains(name); }));
    info.each_field([&](const Field& field) {
        const auto member = in.find(field.name);
        // An absent member leaves the field as it was.
        if (member == in.end()) return;
        ++known;
        try {
            field.type->read(*member, field.at(record), refs);
        } catch (const ContentError& error) {
            // When this throws, each record around it puts its own class and field in front, so
            // the message reads as a path down to the value.
            ContentFaults::refuse(
                refs, info.name() + "." + std::string(field.name) + ": " + error.what());
        }
    });
    if (known == in.size()) return;
    std::vector<std::string_view> names(others), texts;
    info.each_field([&](const Field& field) {
        names.push_back(field.name);
        if (field.type == &field_type<std::string>()) texts.push_back(field.name);
    });
    for (const auto& [name, value] : in.items()) {
        if (std::ranges::count(names, name) > 0) continue;
        // A text is most likely meant for a field that takes one.
        const bool is_text = value.is_string() && !nearest(name, texts).name().empty();
        ContentFaults::tell_unread(refs, info, name, is_text ? texts : names);
    }
}

void each_record_ref(void* record, const ClassInfo& info, const RefVisitor& visitor) {
    info.each_field([&](const Field& field) {
        // A type that holds references has to set its flag, or the visitor misses them.
        if (field.type->holds_refs) field.type->each_ref(field.at(record), visitor);
    });
}

}  // namespace engine
