/*
 * Picks the owners of object groups that suit the player's quality and puts their groups in
 * loading order. `GetRootDependObjectList` gives the owners, and `GetSortedLoadingPrefabList`
 * fills in each group's `root` and `score` and returns sorted copies.
 */
#include "scene/load/depends_object.h"

#include <algorithm>

#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "render/quality/hard_ware_quality.h"

namespace client {

DependsObjects GetRootDependObjectList(const engine::SceneObject& root) {
    DependsObjects shown;
    for (DependsObject* owner : root.components_in_children<DependsObject>()) {
        // An owner of level 1 is taken at quality 1 and above, not at 0.
        if (owner->level <= HardWareQuality::GetPlayerQualityLevel()) shown.emplace_back(owner);
    }
    return shown;
}

std::vector<DependsObject::PrefabGroup> GetSortedLoadingPrefabList(const DependsObjects& owners,
                                                                   engine::Vector3 playerPosition) {
    std::vector<DependsObject::PrefabGroup> groups;
    for (const auto& owner : owners) {
        for (DependsObject::PrefabGroup& group : owner->DependObjects) {
            group.root = &owner->transform();
            // The group belongs to its owner and keeps the score of an earlier call, so it starts
            // over. Without boxes it stays at the maximum and sorts last.
            group.score = std::numeric_limits<int>::max();
            for (const engine::Bounds& box : group.bounds) {
                const engine::Vector3 away = box.center - playerPosition;
                const double distance = glm::length(engine::Vector2(away.x, away.z));
                // Fractions are cut off: 7.9 becomes 7. Groups with equal scores stay in the order
                // listed, thanks to the stable sort.
                if (distance < group.score) group.score = static_cast<int>(distance);
            }
            groups.push_back(group);
        }
    }
    std::ranges::stable_sort(groups, {}, &DependsObject::PrefabGroup::score);
    return groups;
}

void DependsObject::PrefabGroup::describe(engine::Describe<PrefabGroup>& c) {
    c.stored<&PrefabGroup::prefabName>("prefabName").stored<&PrefabGroup::bounds>("bounds");
}

void DependsObject::describe(engine::Describe<DependsObject>& c) {
    c.base<Component>()
        .stored<&DependsObject::level>("level")
        .stored<&DependsObject::DependObjects>("DependObjects");
}

}  // namespace client
