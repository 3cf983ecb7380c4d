/*
 * Makes copies of materials for single owners and remembers where they came from, so that a new
 * picture on the original can reach its copies. The table holds ids, not pointers, so it keeps no
 * material alive; entries of ended copies stay until copy_for finds the table full.
 */
#include "engine/graphics/shading/material_copy.h"

#include <unordered_map>

#include "engine/reset.h"

namespace engine {
namespace {

struct Origin {
    std::uint32_t original, owner;
};

// By the copies' ids. Few materials are copies, so this stands beside them.
std::unordered_map<std::uint32_t, Origin> origins;
std::size_t most_origins = 0;  // until those of ended copies are dropped
const Reset reset{origins, most_origins};

// The cast holds because only copy_for adds ids, and those belong to materials.
template <typename Visit>
void each_copy(Visit visit) {
    for (Asset* const asset : Asset::all()) {
        const auto found = origins.find(asset->id());
        if (found != origins.end()) visit(static_cast<Material&>(*asset), found->second);
    }
}

void drop_ended() {
    std::unordered_map<std::uint32_t, Origin> alive;
    each_copy([&](const Material& copy, Origin origin) { alive.emplace(copy.id(), origin); });
    origins = std::move(alive);
    // With 30 copies alive the next sweep waits for 160 entries, so its cost is spread over many
    // copies.
    most_origins = 2 * origins.size() + 100;
}

Texture* picture_of(const Material& material, Property property) {
    const ShaderValue* const own = material.values().find(property);
    return own && own->is_texture() ? own->texture() : nullptr;
}

}  // namespace

Material* copy_for(const Object& owner, const Material& original) {
    if (origins.size() >= most_origins) drop_ended();
    const auto known = origins.find(original.id());
    // A copy of a copy is entered under the first original, so it follows that one.
    const std::uint32_t first = known == origins.end() ? original.id() : known->second.original;
    auto* const copy = make<Material>(&original);
    origins[copy->id()] = {first, owner.id()};
    return copy;
}

bool is_for(const Object& owner, const Material& material) {
    const auto found = origins.find(material.id());
    return found != origins.end() && found->second.owner == owner.id();
}

void set_with_copies(Material& original, Property property, Texture* picture) {
    // Has to be read before the set: a copy follows only while its picture equals the old one, and
    // one with a different picture keeps it. Two without a picture count as equal.
    const Texture* const before = picture_of(original, property);
    original.set(property, picture);
    each_copy([&](Material& copy, Origin origin) {
        const bool follows = origin.original == original.id();
        if (follows && picture_of(copy, property) == before) copy.set(property, picture);
    });
}

}  // namespace engine
