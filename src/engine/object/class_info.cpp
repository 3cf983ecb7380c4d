#include "engine/object/class_info.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/object/unread_members.h"

namespace engine {
namespace {

std::unordered_map<std::string_view, const ClassInfo*>& by_name() {
    static auto* const classes = new std::unordered_map<std::string_view, const ClassInfo*>;
    return *classes;
}

}  // namespace

const Handler* ClassInfo::handler(std::string_view name) const {
    const auto found = handlers_.find(name);
    return found == handlers_.end() ? nullptr : &found->second;
}

void Classes::add(const ClassInfo& info) {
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

void UnreadMembers::tell(const References& refs, const ClassInfo& type, const std::string& member) {
    if (const auto* listener = dynamic_cast<const UnreadMembers*>(&refs)) {
        listener->unread(type, member);
    }
}

void read_record(const Json& in, void* record, const ClassInfo& info, const References& refs) {
    read_record(in, record, info, refs, {});
}

void read_record(const Json& in, void* record, const ClassInfo& info, const References& refs,
                 std::initializer_list<std::string_view> others) {
    if (!in.is_object()) throw ContentError(info.name() + ": expected an object");
    std::size_t known = std::size_t(
        std::ranges::count_if(others, [&in](std::string_view name) { return in.contains(name); }));
    info.each_field([&](const Field& field) {
        const auto member = in.find(field.name);
        if (member == in.end()) return;
        ++known;
        try {
            field.type->read(*member, field.at(record), refs);
        } catch (const ContentError& error) {
            throw ContentError(info.name() + "." + std::string(field.name) + ": " + error.what());
        }
    });
    if (known == in.size()) return;
    for (const auto& [name, value] : in.items()) {
        bool read = std::ranges::count(others, name) != 0;
        info.each_field([&](const Field& field) { read = read || field.name == name; });
        if (!read) UnreadMembers::tell(refs, info, name);
    }
}

void each_record_ref(void* record, const ClassInfo& info, const RefVisitor& visitor) {
    info.each_field([&](const Field& field) {
        if (field.type->holds_refs) field.type->each_ref(field.at(record), visitor);
    });
}

}  // namespace engine
