// `PrefabObjctSpawn`: the spawner of a model that is the main asset of one bundle, such as an item
// or a baked figure. The look gives its whole path; the cache has no part in it.
#pragma once

#include "model/spawn/object_spawn.h"

namespace client {

class PrefabObjctSpawn : public ObjectSpawn {
public:
    using ObjectSpawn::ObjectSpawn;

private:
    std::string path_below_root(const std::string& name) const override { return name; }
    void LoadAsset(VisualPropertyInfo& vpi) override;
    void AssetLoadingComplete(const WWWLoaderBatch& batch);
};

}  // namespace client
