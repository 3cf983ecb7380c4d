/*
 * Takes the text as a path from the root first, and searches the children's branches by name, one
 * after another, only when that finds nothing.
 */
#include "model/find_bone.h"

#include "core/util/util.h"
#include "engine/scene/scene_object.h"

namespace client {

engine::Transform* find_bone(const engine::Transform& root, std::string_view name_or_path) {
    if (name_or_path.empty()) return nullptr;
    if (engine::Transform* at_path = root.find(name_or_path)) return at_path;
    for (const engine::Transform* child : root.children()) {
        if (auto* named = Util::GetChild(&child->object(), name_or_path))
            return &named->transform();
    }
    return nullptr;
}

}  // namespace client
