// `DependsObject`: names groups of a map's objects, which arrive once its scene is there and become
// this object's children. It stands below "SceneRoot".
//
//     {"class": "DependsObject", "level": 0,
//      "DependObjects": [{"prefabName": "town_prefab_1", "bounds": [[40, 0, 10, 8, 4, 8]]}]}
#pragma once

#include <limits>
#include <span>
#include <string>
#include <vector>

#include "engine/scene/transform.h"

namespace client {

class DependsObject : public engine::Component {
public:
    enum Level : int { Low, Mid, Hight };

    struct PrefabGroup {
        std::string prefabName;              // in lower case, its bundle's
        std::vector<engine::Bounds> bounds;  // where its objects stand

        // Both are set as it is loaded.
        engine::Ref<engine::Transform> root;
        int score = std::numeric_limits<int>::max();  // whole metres to the nearest box's middle

        static void describe(engine::Describe<PrefabGroup>& c);
    };

    int level = Low;  // the lowest quality that shows them
    std::vector<PrefabGroup> DependObjects;

    static void describe(engine::Describe<DependsObject>& c);
};

using DependsObjects = std::vector<engine::Ref<DependsObject>>;

// Those on active objects that the player's quality shows.
DependsObjects GetRootDependObjectList(const engine::SceneObject& root);

// Their groups from near to far, as seen from above; those without a box last.
std::vector<DependsObject::PrefabGroup> GetSortedLoadingPrefabList(const DependsObjects& owners,
                                                                   engine::Vector3 playerPosition);

}  // namespace client
