// `ModelResourceManager`: keeps what models are built from after its bundles are closed: materials,
// textures, animation sets, skeletons and mesh holders. Spawners look here before they load.
//
//     ModelResourceManager& cache = ModelResourceManager::GetInstance();
//     cache.SetResCache(material, ResCacheType::MaterialType, "hero_coat_mat", EntityType::NPC);
//     cache.AddResRefCount({ResCacheType::MaterialType, "hero_coat_mat"});
//
// An entry counts its holders, and begins without one. Once nobody has held it for its keep time it
// is released, one in a frame, and its assets end. Mesh holders go only when asked to. A material
// holds its textures. Main thread.
#pragma once

#include <unordered_map>

#include "engine/scene/component.h"
#include "model/entity_type.h"
#include "model/spawn/res_value.h"

namespace engine {
class CubeMap;
class Material;
class Texture;
}  // namespace engine

namespace client {

class MeshHolder;

class ModelResourceManager : public engine::Component {
public:
    using ResMap = std::map<ResKey, std::shared_ptr<ResValue>>;

    // On an object of its own, which stays across scenes.
    static ModelResourceManager& GetInstance();

    // The first of a key stays. A skeleton is taken out of the world.
    void SetResCache(engine::Object* obj, ResCacheType type, const std::string& name,
                     EntityType entityType);
    std::shared_ptr<ResValue> SetResCache(const std::vector<engine::Object*>& objs,
                                          ResCacheType type, const std::string& name,
                                          EntityType entityType);
    std::shared_ptr<ResValue> GetResCache(ResCacheType type, const std::string& name) const;
    bool Contains(const ResKey& key) const { return mResMap.contains(key); }
    const ResMap& GetResMap() const { return mResMap; }

    bool AddResRefCount(const ResKey& key);  // false, with a warning, when there is no such entry
    void SubResRefCount(const ResKey& key);

    engine::Texture* TryGetCacheTexture2D(const std::string& name) const;
    engine::Material* TryGetCacheMaterial(const std::string& name) const;
    MeshHolder* TryGetCacheMesh(const std::string& name) const;
    engine::SceneObject* TryGetCacheBone(const std::string& name) const;  // a new, active copy
    // None while the clips that a split set begins with are still to come.
    std::shared_ptr<ResValue> TryGetCacheAnim(const std::string& name) const;

    // What a material's textures are cached as, by property. Kept as long as the material.
    void AddMaterialTextureProperty(const std::string& materialName, TextsByName names);
    const TextsByName* GetMaterialTextureProperty(const std::string& materialName) const;

    // Those of the whole client, which are never released (`CommonAssets`).
    static void AddCommTexture2D(const std::string& name, engine::Texture* texture);
    static void AddCommCubeMap(const std::string& name, engine::CubeMap* cubeMap);
    static void AddCommMaterial(const std::string& name, engine::Material* material);
    static engine::Texture* GetCommTexture2D(const std::string& name);
    static engine::CubeMap* GetCommCubeMap(const std::string& name);
    static engine::Material* GetCommMaterial(const std::string& name);

    // Seconds: an entry's keep time is the sum of these two.
    static float GetCacheUnUsedTime();
    static float GetExtraCacheTimeByType(EntityType entityType, ResCacheType type);

    void ReleaseAllIdleMeshHolder();
    void SubCacheTimeAfterChangeScene();    // what nobody holds gets older
    void ImmediateReleaseAllUnUsedCache();  // but for what was held a moment ago

    void update() override;

    static void describe(engine::Describe<ModelResourceManager>& c);

private:
    template <typename T>
    T* cached(ResCacheType type, const std::string& name) const;
    ResValue& entry(const ResKey& key, EntityType entityType);
    void sweep(float cacheTime);
    void let_go_of_textures(const std::string& materialName, const engine::Material& material);

    ResMap mResMap;
    std::unordered_map<std::string, TextsByName> mMaterialTexturePropertyInfo;
    float mCurDeltaTime = 0;
    bool mImmediateCheck = false;
};

}  // namespace client
