// `SkinObjectSpawn`: what the spawners of animated models share. They load a skeleton, an animation
// set, and a mesh and a material for each part, unless the cache has them.
//
// The skeleton becomes the template. A finished batch is taken apart over several frames, a mesh or
// a material in each; a rapid spawner does it at once. Of a split animation set, the clips that the
// look wants first come in a second batch.
#pragma once

#include "model/spawn/object_spawn.h"
#include "model/spawn/part_element.h"
#include "resources/loading/www_loader_batch.h"

namespace engine {
class Routine;
class TextAsset;
}  // namespace engine

namespace client {

class SkinObjectSpawn : public ObjectSpawn {
public:
    static constexpr const char* MainPartName = "body";

    using ObjectSpawn::ObjectSpawn;

    void Destroy() override;

protected:
    enum class AssetType { BoneAsset, MeshAsset, TextureAsset, AnimationAsset };

    // One batch, and what each of its bundles is wanted for.
    class Load {
    public:
        Load(SkinObjectSpawn& spawner, std::string name, BatchOptions options);
        void add(AssetType type, const std::string& resName, const std::string& partName = {});
        void start();  // without a bundle to wait for, it is complete within the call

    private:
        friend class SkinObjectSpawn;
        struct Request {
            AssetType type;
            std::string resName, partName;
        };
        using Requests = std::vector<Request>;

        SkinObjectSpawn& spawner_;
        std::shared_ptr<Requests> requests_ = std::make_shared<Requests>();
        WWWLoaderBatch batch_;
    };

    // Forgets an earlier load, and takes the names of the skeleton and the set.
    void begin_with(VisualPropertyInfo& vpi);
    void LoadElement(const std::string& partName, const std::string& meshName,
                     const std::string& materialName, Load& load);
    void CreateElementAsset(const std::string& partName, const std::string& meshName,
                            const std::string& materialName, Load& load);
    void request_animation_set(Load& load);

    virtual void LoadBoneAsset(const WWWLoader& loader) = 0;
    void LoadBone(SceneObject* skeleton, bool needCache);  // a cached set gives it its animator
    virtual void load_failed() { give_up_template(); }

    // The root with what `combine` has put onto it, unless that throws.
    static SceneObject* combined(SceneObject* root, const std::function<void()>& combine);

    PartList mCurrentConfiguration;
    std::string mBoneName, mAnimName;

private:
    struct ClipRequest {
        std::string name;
        WWWLoader* loader;
    };
    using Self = std::shared_ptr<SkinObjectSpawn>;

    bool is_paced() const { return !mRapidCreate || IsChangingElement(); }
    bool goes_on_with(const WWWLoaderBatch& batch);
    static engine::Routine RoutineHandleLoadingComplete(Self self, WWWLoaderBatch batch,
                                                        Load::Requests requests);
    void LoadMesh(const std::string& partName, MeshHolder* holder, const std::string& meshName);
    void LoadMaterial(const std::string& partName, engine::Material* material,
                      const std::string& materialName);
    void AllAssetsLoadComplete();

    // skin_object_spawn_animations.cpp
    static engine::Routine RoutineLoadAnimAsset(Self self, const WWWLoader* loader);
    void LoadBreakUpAnimInfo(const WWWLoader& loader, engine::TextAsset& info);
    static engine::Routine RoutineHandleLoadBreakUpAnimAsset(Self self, WWWLoaderBatch batch,
                                                             std::vector<ClipRequest> clips);
    std::string kept_set_name() const { return kept_name(mAnimName); }
    void AddAnimClip(const std::shared_ptr<ResValue>& set);
    void AddAnimDependResKey();

    std::vector<std::string> mPreLoadAnims;
    std::vector<std::string> mAlreadyAddAnimDependList;
};

}  // namespace client
