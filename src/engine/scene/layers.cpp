/*
 * Keeps one table of names for the whole process, in which the index is the layer's number and an
 * empty text means no name. Lookups search it from layer 0 upwards, and masks are built from those
 * lookups. Reading a list works on a copy and replaces the table only when everything has passed.
 */
#include "engine/scene/layers.h"

#include <algorithm>
#include <array>
#include <nlohmann/json.hpp>
#include <stdexcept>

#include "engine/application/log.h"
#include "engine/json_text.h"
#include "engine/object/describe.h"
#include "engine/reset.h"

namespace engine {
namespace {

std::array<std::string, Layers::kCount>& names() {
    // Built on first use, so it is ready for the static object below.
    static std::array<std::string, Layers::kCount> names = [] {
        std::array<std::string, Layers::kCount> first;
        first[0] = "Default";
        first[5] = "UI";
        return first;
    }();
    return names;
}

const Reset reset{names()};

}  // namespace

int Layers::find(std::string_view name) {
    // Otherwise an empty text would match the first unnamed layer, at the beginning layer 1.
    if (name.empty()) return -1;
    const auto found = std::find(names().begin(), names().end(), name);
    return found == names().end() ? -1 : static_cast<int>(found - names().begin());
}

const std::string& Layers::name(int layer) {
    static const std::string none;
    return layer >= 0 && layer < kCount ? names()[layer] : none;
}

void Layers::set_name(int layer, std::string_view name) {
    if (layer >= 0 && layer < kCount) names()[layer] = name;
}

void Layers::read(std::string_view list) try {
    const auto given = parse_json<nlohmann::json>(list).get<std::vector<std::string>>();
    if (given.size() > kCount) throw std::length_error("there are only 32");
    auto all = names();
    for (std::size_t i = 0; i < given.size(); ++i) {
        if (!given[i].empty()) all[i] = given[i];
    }
    for (const std::string& name : all) {
        // Names that were there before count too: the list ["UI"] is refused while layer 5 is
        // still called "UI".
        if (name.empty() || std::ranges::count(all, name) == 1) continue;
        throw std::invalid_argument("two are \"" + name + "\"");
    }
    names() = all;
} catch (const std::exception& error) {
    log_error(std::string("can't name the layers: ") + error.what());
}

std::uint32_t Layers::mask(std::initializer_list<std::string_view> wanted) {
    std::uint32_t mask = 0;
    for (const std::string_view name : wanted) {
        const int layer = find(name);
        // "Default" and "UI" with their first numbers give 1 | 32 = 33.
        if (layer >= 0) mask |= 1u << layer;
    }
    return mask;
}

void Layers::describe(Describe<Layers>& c) {
    c.function<&Layers::find>("Find", "name").function<&Layers::name>("Name", "layer");
}

}  // namespace engine
