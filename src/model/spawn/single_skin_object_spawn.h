// `SingleSkinObjectSpawn`: the spawner of an animated model with one part, whose mesh goes onto the
// skeleton as it is. It can give the living model another material.
#pragma once

#include "model/spawn/skin_object_spawn.h"

namespace client {

class SingleSkinObjectSpawn : public SkinObjectSpawn {
public:
    using SkinObjectSpawn::SkinObjectSpawn;

    // At once when it is cached, else when it has come. False on a dummy.
    bool ChangeMaterial(const std::string& materialAsset) override;
    SceneObject* CombineSceneObject(SceneObject* root, bool changeElement) override;

private:
    void LoadAsset(VisualPropertyInfo& vpi) override;
    void LoadBoneAsset(const WWWLoader& loader) override;
    void ChangeMaterialInternal(engine::Material* material, const std::string& name);

    std::string mWantedMaterial;
};

}  // namespace client
