#include "engine/object/class_info.h"

#include <algorithm>
#include <nlohmann/json.hpp>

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

void read_record(const Json& in, void* record, const ClassInfo& info, const References& refs) {
    if (!in.is_object()) throw ContentError(info.name() + ": expected an object");
    info.each_field([&](const Field& field) {
        const auto member = in.find(field.name);
        if (member == in.end()) return;
        try {
            field.type->read(*member, field.at(record), refs);
        } catch (const ContentError& error) {
            throw ContentError(info.name() + "." + std::string(field.name) + ": " + error.what());
        }
    });
}

void each_record_ref(void* record, const ClassInfo& info, const RefVisitor& visitor) {
    info.each_field([&](const Field& field) {
        if (field.type->holds_refs) field.type->each_ref(field.at(record), visitor);
    });
}

}  // namespace engine
