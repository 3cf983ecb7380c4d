#include "engine/scene/layers.h"

#include <algorithm>
#include <array>

#include "engine/object/describe.h"

namespace engine {
namespace {

std::array<std::string, Layers::kCount>& names() {
    static std::array<std::string, Layers::kCount> names = [] {
        std::array<std::string, Layers::kCount> first;
        first[0] = "Default";
        first[5] = "UI";
        return first;
    }();
    return names;
}

}  // namespace

int Layers::find(std::string_view name) {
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

std::uint32_t Layers::mask(std::initializer_list<std::string_view> wanted) {
    std::uint32_t mask = 0;
    for (const std::string_view name : wanted) {
        const int layer = find(name);
        if (layer >= 0) mask |= 1u << layer;
    }
    return mask;
}

void Layers::describe(Describe<Layers>& c) {
    c.function<&Layers::find>("Find").function<&Layers::name>("Name");
}

}  // namespace engine
