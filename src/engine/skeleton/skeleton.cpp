/*
 * Holds a skeleton's fixed data and the materials assigned to it, and answers lookups with null
 * when nothing matches.
 */
#include "engine/skeleton/skeleton.h"

#include "engine/graphics/shading/material.h"
#include "engine/object/describe.h"

namespace engine {

Skeleton::Skeleton(SkeletonData data) : data_(std::move(data)) {}

// Compares names one by one. The result points into data_, which is const, so it holds as long as
// the skeleton does.
const SkeletonData::Animation* Skeleton::find_animation(std::string_view name) const {
    const auto found = std::ranges::find(data_.animations, name, &SkeletonData::Animation::name);
    return found == data_.animations.end() ? nullptr : &*found;
}

Material* Skeleton::material(std::size_t index) const {
    return index < materials_.size() ? materials_[index].get() : nullptr;
}

void Skeleton::set_materials(std::vector<Ref<Material>> materials) {
    materials_ = std::move(materials);
}

void Skeleton::describe(Describe<Skeleton>& c) {
    c.base<Asset>().stored<&Skeleton::materials_>("materials");
}

}  // namespace engine
