/*
 * Finds the mesh of a loaded part and keeps a model's parts in fixed places, so that exchanging
 * one doesn't move the others. Removing a part empties its place and notes the index, which the
 * next new part takes. With A, B and C, removing B and adding D gives A, D, C.
 */
#include "model/spawn/part_element.h"

#include <stdexcept>

#include "core/log/vlog.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/scene/scene_object.h"

namespace client {

engine::Mesh& PartElement::mesh() const {
    if (!meshHolder) VLog::LogWarning("GetSkinnedMeshRenderer null");
    const engine::SceneObject* const object = meshHolder ? meshHolder->MeshContent.get() : nullptr;
    const auto* const skin = object ? object->component<engine::SkinnedMeshRenderer>() : nullptr;
    if (skin && skin->mesh()) return *skin->mesh();
    throw std::runtime_error("The part \"" + partName + "\" has no skinned mesh");
}

PartElement& PartList::add(const std::string& name) {
    if (PartElement* const known = find(name)) return *known;
    if (free_.empty()) return *places_.emplace_back(PartElement{name});
    auto& place = places_[free_.back()];
    free_.pop_back();
    return place.emplace(PartElement{name});
}

PartElement* PartList::find(std::string_view name) {
    for (auto& part : places_) {
        if (part && part->partName == name) return &*part;
    }
    return nullptr;
}

void PartList::remove(std::string_view name) {
    for (std::size_t i = 0; i < places_.size(); ++i) {
        if (!places_[i] || places_[i]->partName != name) continue;
        places_[i].reset();
        free_.push_back(i);
    }
}

std::vector<const PartElement*> PartList::in_order() const {
    std::vector<const PartElement*> parts;
    // The pointers lead into places_, so they hold only until a part is added or removed.
    for (const auto& part : places_) {
        if (part) parts.push_back(&*part);
    }
    return parts;
}

}  // namespace client
