// `NoSkinObjectSpawn`: the spawner of a model with one part and no animations: a mesh, a material
// and perhaps a skeleton. It takes one of them in a frame.
#pragma once

#include "model/spawn/object_spawn.h"

namespace engine {
class Routine;
}

namespace client {

class NoSkinObjectSpawn : public ObjectSpawn {
public:
    using ObjectSpawn::ObjectSpawn;

    void Destroy() override;

private:
    // Null for what needs no loading.
    struct Loaders {
        WWWLoader *mesh = nullptr, *skeleton = nullptr, *material = nullptr;
    };

    void LoadAsset(VisualPropertyInfo& vpi) override;
    static engine::Routine RoutineHandleLoadingComplete(std::shared_ptr<NoSkinObjectSpawn> self,
                                                        WWWLoaderBatch batch, Loaders loaders);
    void LoadMesh(MeshHolder* holder);
    void LoadMaterial(engine::Material* material);
    void AddBoneToSceneObject(const SceneObject* original);
    void hand_over();

    std::string mMeshFileName, mMaterialFileName;
    // Until the template is handed over.
    engine::Ref<MeshHolder> mMeshHolder;
    engine::Ref<SceneObject> mMeshObj;
    engine::Ref<engine::Material> mMaterialObj;
};

}  // namespace client
