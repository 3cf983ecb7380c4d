/*
 * Caches assets by type and name, counts their holders and releases what has been idle long
 * enough. `SetResCache` makes the entries, and `AddResRefCount` and `SubResRefCount` move the
 * count; when that falls to 0, the idle time starts. `update` sweeps every 5 seconds, and after a
 * release again in the next frame, until a sweep finds nothing more. A material that goes gives up
 * its hold on its textures, which works only if `AddMaterialTextureProperty` was told their names
 * before.
 */
#include "model/spawn/model_resource_manager.h"

#include <algorithm>

#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "engine/application/time.h"
#include "engine/graphics/shading/material.h"
#include "engine/graphics/textures/cube_map.h"
#include "engine/object/describe.h"
#include "engine/scene/lasting.h"
#include "model/model_hierarchy_manager.h"
#include "model/spawn/mesh_holder.h"
#include "model/spawn/object_spawn.h"
#include "resources/loading/common_assets.h"

namespace client {
namespace {

using enum ResCacheType;

constexpr float kCheckIntervalTime = 5;
constexpr float kNoCacheTime = -1000;  // below any extra time

bool is_idle_for(const ResValue& value, float seconds) {
    // An entry that is held is not idle, however old its `lastUseTime` is.
    return value.refCount < 1 && engine::Time::real() - value.lastUseTime >= seconds;
}

}  // namespace

ModelResourceManager& ModelResourceManager::GetInstance() {
    return engine::lasting<ModelResourceManager>();
}

// ---- Entries ----

ResValue& ModelResourceManager::entry(const ResKey& key, EntityType entityType) {
    std::shared_ptr<ResValue>& value = mResMap[key];
    if (!value) {
        value = std::make_shared<ResValue>();
        // A new entry has no holder yet, so its idle time runs from here: if nobody takes it, it
        // goes after its keep time.
        value->lastUseTime = engine::Time::real();
        // Set once, by the entity type of whoever adds the key first. Later calls for other types
        // don't change it.
        value->extraCacheTime = GetExtraCacheTimeByType(entityType, key.resType);
    }
    return *value;
}

void ModelResourceManager::SetResCache(engine::Object* obj, ResCacheType type,
                                       const std::string& name, EntityType entityType) {
    if (!obj || name.empty()) return;
    ResValue& value = entry({type, name}, entityType);
    // An entry whose object is still there keeps it. One without an object takes the new one, and
    // its count and times stay as they were.
    if (value.obj) return;
    value.obj = obj;
    // Reached only by a skeleton that was taken in; one that came second is neither renamed nor
    // parked.
    if (type == SceneObjectType) {
        obj->set_name(name);
        ModelHierarchyManager::Instance().AddToBoneTemplateRoot(
            engine::as<engine::SceneObject>(obj));
    }
}

std::shared_ptr<ResValue> ModelResourceManager::SetResCache(
    const std::vector<engine::Object*>& objs, ResCacheType type, const std::string& name,
    EntityType entityType) {
    ResValue& value = entry({type, name}, entityType);
    // An empty list still makes the entry, and a later call can fill it.
    if (value.objs.empty()) value.objs.assign(objs.begin(), objs.end());
    return value.shared_from_this();
}

std::shared_ptr<ResValue> ModelResourceManager::GetResCache(ResCacheType type,
                                                            const std::string& name) const {
    const auto found = mResMap.find({type, name});
    return found == mResMap.end() ? nullptr : found->second;
}

bool ModelResourceManager::AddResRefCount(const ResKey& key) {
    const auto found = mResMap.find(key);
    if (found != mResMap.end()) return ++found->second->refCount, true;
    // Indexed by the value of `ResCacheType`, so the order has to match that enum.
    constexpr const char* kTypes[] = {"MaterialType", "TextureType", "AnimationType",
                                      "SceneObjectType", "ObjectType"};
    VLog::LogWarning(
        "ModelResourceManager AddResRefCount failed, reskey not in cache nor resvalue is null, "
        "resType={0}, resName={1}, resValue={2}",
        kTypes[static_cast<int>(key.resType)], key.resName, nullptr);
    return false;
}

void ModelResourceManager::SubResRefCount(const ResKey& key) {
    const auto found = mResMap.find(key);
    if (found == mResMap.end()) return;
    ResValue& value = *found->second;
    // Held at 0, so that a surplus call can't cancel a later holder. Each call that ends at 0
    // starts the idle time anew, even if the count was 0 already.
    value.refCount = std::max(value.refCount - 1, 0);
    if (value.refCount == 0) value.lastUseTime = engine::Time::real();
}

// A lookup neither counts as a holder nor renews the idle time. Whoever keeps the result has to
// call `AddResRefCount`, or a sweep may end the asset under it.
template <typename T>
T* ModelResourceManager::cached(ResCacheType type, const std::string& name) const {
    const auto value = GetResCache(type, name);
    return value ? engine::as<T>(value->obj.object()) : nullptr;
}

engine::Texture* ModelResourceManager::TryGetCacheTexture2D(const std::string& name) const {
    return cached<engine::Texture>(TextureType, name);
}

engine::Material* ModelResourceManager::TryGetCacheMaterial(const std::string& name) const {
    return cached<engine::Material>(MaterialType, name);
}

MeshHolder* ModelResourceManager::TryGetCacheMesh(const std::string& name) const {
    return cached<MeshHolder>(ObjectType, name);
}

engine::SceneObject* ModelResourceManager::TryGetCacheBone(const std::string& name) const {
    // The cached skeleton stays parked as the template. Its copy starts out switched off and far
    // away too, which the lines below undo.
    engine::SceneObject* const skeleton =
        engine::copy(cached<engine::SceneObject>(SceneObjectType, name));
    if (!skeleton) return nullptr;
    skeleton->transform().set_local_position(engine::Vector3(0));  // not where it was parked
    skeleton->set_active(true);
    return skeleton;
}

std::shared_ptr<ResValue> ModelResourceManager::TryGetCacheAnim(const std::string& name) const {
    auto set = GetResCache(AnimationType, name);
    return set && set->GetPreLoadAnimCompleted() ? set : nullptr;
}

void ModelResourceManager::AddMaterialTextureProperty(const std::string& materialName,
                                                      TextsByName names) {
    if (materialName.empty()) return;
    // Taken first, because `names` is given away in the next line.
    const std::size_t count = names.size();
    // The names of the first call stay, and `let_go_of_textures` will go by them.
    if (mMaterialTexturePropertyInfo.try_emplace(materialName, std::move(names)).second) return;
    VLog::LogWarningOrError(
        "A material with the same name already in the dictionary. matName = {0}, info = {1}",
        materialName, format("{0} textures", count));
}

const TextsByName* ModelResourceManager::GetMaterialTextureProperty(
    const std::string& materialName) const {
    const auto found = mMaterialTexturePropertyInfo.find(materialName);
    return found == mMaterialTexturePropertyInfo.end() ? nullptr : &found->second;
}

// ---- Common assets ----

void ModelResourceManager::AddCommTexture2D(const std::string& name, engine::Texture* texture) {
    // The six methods here don't touch `mResMap`, so the same name can be in both places, and no
    // sweep reaches these assets.
    CommonAssets<engine::Texture>::add(name, texture);
}
void ModelResourceManager::AddCommCubeMap(const std::string& name, engine::CubeMap* cubeMap) {
    CommonAssets<engine::CubeMap>::add(name, cubeMap);
}
void ModelResourceManager::AddCommMaterial(const std::string& name, engine::Material* material) {
    CommonAssets<engine::Material>::add(name, material);
}
engine::Texture* ModelResourceManager::GetCommTexture2D(const std::string& name) {
    return CommonAssets<engine::Texture>::get(name);
}
engine::CubeMap* ModelResourceManager::GetCommCubeMap(const std::string& name) {
    return CommonAssets<engine::CubeMap>::get(name);
}
engine::Material* ModelResourceManager::GetCommMaterial(const std::string& name) {
    return CommonAssets<engine::Material>::get(name);
}

// ---- Release ----

float ModelResourceManager::GetCacheUnUsedTime() { return CommonConst::ModelResCacheTime; }

float ModelResourceManager::GetExtraCacheTimeByType(EntityType entityType, ResCacheType type) {
    // Cancels the usual time in `sweep`: if that were 60, the sum would be 60 - 60 = 0, and
    // `ModelLeastResCacheTime` decides alone.
    if (type == TextureType) return -GetCacheUnUsedTime();  // its material has had that time
    switch (entityType) {
        case EntityType::MainRole:
            return CommonConst::MainRoleResExtraCacheTime;
        case EntityType::OtherRole:
            return CommonConst::PlayerResExtraCacheTime;
        case EntityType::Mount:
            return CommonConst::MountResExtraCacheTime;
        case EntityType::Pet:
            return CommonConst::PetResExtraCacheTime;
        case EntityType::Wing:
            return CommonConst::WingResExtraCacheTime;
        default:
            return 0;
    }
}

void ModelResourceManager::update() {
    ObjectSpawn::LoadNormalMaps();
    mCurDeltaTime += engine::Time::delta();
    // The flag is left by a sweep that released something, so a backlog goes one entry a frame
    // instead of one every 5 seconds.
    if (mImmediateCheck || mCurDeltaTime >= kCheckIntervalTime) sweep(GetCacheUnUsedTime());
}

// With a positive `cacheTime` it ends after the first release and asks for another sweep. With
// `kNoCacheTime` the flag stays false, and one call goes through the whole map.
void ModelResourceManager::sweep(float cacheTime) {
    mCurDeltaTime = 0;
    // Must be cleared before the loop, which runs only while it is false.
    mImmediateCheck = false;
    for (auto at = mResMap.begin(); at != mResMap.end() && !mImmediateCheck;) {
        const auto& [key, value] = *at;
        // With 60 and an extra time of 30 an entry is kept for 90 seconds. With `kNoCacheTime` the
        // sum is -970, so the least time applies.
        const float keep =
            std::max(cacheTime + value->extraCacheTime, CommonConst::ModelLeastResCacheTime);
        if (key.resType == ObjectType || !is_idle_for(*value, keep)) {
            ++at;
            continue;
        }
        // Has to come before `unload` and before the names are erased: it reads both the
        // material's values and that list.
        if (const auto* material = engine::as<engine::Material>(value->obj.object())) {
            let_go_of_textures(key.resName, *material);
        }
        if (key.resType == MaterialType) mMaterialTexturePropertyInfo.erase(key.resName);
        value->unload(key.resType);
        // `key` and `value` refer into the erased entry, so nothing below may use them.
        at = mResMap.erase(at);
        mImmediateCheck = cacheTime > 0;
    }
}

void ModelResourceManager::let_go_of_textures(const std::string& materialName,
                                              const engine::Material& material) {
    const TextsByName* const names = GetMaterialTextureProperty(materialName);
    if (!names) return VLog::LogError("{0} not Sub texture Ref Count ", materialName);
    for (const auto& [property, name] : *names) {
        // A property without a texture at this moment is passed over. Each of the others loses one
        // holder, and its idle time starts once no other is left.
        if (material.values().get<engine::Texture*>(property)) SubResRefCount({TextureType, name});
    }
}

void ModelResourceManager::ReleaseAllIdleMeshHolder() {
    std::erase_if(mResMap, [](const ResMap::value_type& entry) {
        // Unlike `sweep` this takes all idle holders at once, doesn't apply the least time, and
        // only drops the entries without calling `unload`.
        return entry.first.resType == ObjectType &&
               is_idle_for(*entry.second, GetCacheUnUsedTime() + entry.second->extraCacheTime);
    });
}

void ModelResourceManager::SubCacheTimeAfterChangeScene() {
    for (const auto& [key, value] : mResMap) {
        // Moving the time back makes the entry look older: idle for 10 seconds and set back by 60,
        // it counts as idle for 70. Entries in use are left out, as their time is set when the
        // last holder lets go.
        if (value->refCount < 1) value->lastUseTime -= CommonConst::ModelResSubTimeAfterChangeScene;
    }
}

void ModelResourceManager::ImmediateReleaseAllUnUsedCache() {
    // Mesh holders still get their usual keep time here; only the two sweeps cut it short.
    ReleaseAllIdleMeshHolder();
    sweep(kNoCacheTime);
    sweep(kNoCacheTime);  // for what the first has let go of
}

void ModelResourceManager::describe(engine::Describe<ModelResourceManager>& c) {
    using M = ModelResourceManager;
    c.base<Component>()
        .collection<&M::mResMap>("mResMap")
        .collection<&M::mMaterialTexturePropertyInfo>("mMaterialTexturePropertyInfo");
}

}  // namespace client
