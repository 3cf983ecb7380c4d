/*
 * Counts the holders of each resource and picks those that may be released. `ResObjRefMap` leads
 * from an object to its record in `RemoveResInfoMap`, which holds the count and the time when it
 * falls due. Holders store iterators into that map, which stay valid because `take_due` erases
 * only records with a count of zero.
 */
#include "ui/framework/assets/resource_holders.h"

#include <algorithm>

#include "engine/application/time.h"
#include "engine/scene/scene_object.h"
#include "ui/framework/assets/atlas_store.h"
#include "ui/framework/assets/ui_resource_manager.h"
#include "ui/toolkit/sprites/ui_atlas.h"

namespace client {
namespace {

using enum ResourceType;

double cache_time(ResourceType type) {
    return type == Type_Icon ? UIResourceManager::IconCacheTime : UIResourceManager::ResCacheTime();
}

// An atlas that has been shown knows best how soon it will be needed again.
double cache_time_after_use(const ResourceKey& key) {
    const UIAtlas* const atlas =
        key.type == Type_Atlas ? AtlasStore::Instance().loaded(key) : nullptr;
    return atlas ? atlas->CacheTime : cache_time(key.type);
}

int release_order(const ResourceKey& key) {
    return key.type == Type_DynamicAtlas ? 2 : key.type == Type_Atlas ? 1 : 0;
}

}  // namespace

ResourceHolders::ResourceHolders() { ResObjRefMap.reserve(1400); }
ResourceHolders::~ResourceHolders() = default;

void ResourceHolders::add(SceneObject* holder, ResourceKey key) {
    const auto [record, is_new] = RemoveResInfoMap.try_emplace(std::move(key));
    RemoveResInfo& info = record->second;
    // The count rises only if the object held nothing before, so adding it twice counts once.
    if (holder && ResObjRefMap.try_emplace(holder, record).second) {
        ++info.count;
        info.time = RemoveResInfo::kNever;
    } else if (is_new) {
        // A record that exists already keeps its time, so loading a resource again without a
        // holder doesn't prolong it.
        info.time = engine::Time::real() + cache_time(record->first.type);
    }
}

void ResourceHolders::pin(SceneObject& holder, ResourceKey key) {
    pinned_.insert(&holder);
    add(&holder, std::move(key));
}

void ResourceHolders::let_go(SceneObject* holder) {
    const auto found = ResObjRefMap.find(holder);
    if (found != ResObjRefMap.end() && !pinned_.contains(holder)) let_go(found);
}

ResourceHolders::Holders::iterator ResourceHolders::let_go(Holders::iterator holder) {
    auto& [key, info] = *holder->second;
    // The cache time runs from the moment when the last holder lets go.
    if (--info.count == 0) info.time = engine::Time::real() + cache_time_after_use(key);
    return ResObjRefMap.erase(holder);
}

void ResourceHolders::forget_holders() {
    ResObjRefMap.clear();
    pinned_.clear();
    // Only the counts are reset. The times stay as they were.
    for (auto& [key, info] : RemoveResInfoMap) info.count = 0;
}

std::vector<ResourceKey> ResourceHolders::take_due(bool force) {
    std::erase_if(pinned_, [](const Ref<SceneObject>& object) { return !object; });
    for (auto holder = ResObjRefMap.begin(); holder != ResObjRefMap.end();) {
        // An object that has ended reads as null. Its resource's cache time starts here, not at
        // the object's end.
        holder = holder->first ? std::next(holder) : let_go(holder);
    }
    std::vector<ResourceKey> due;
    const double now = engine::Time::real();
    std::erase_if(RemoveResInfoMap, [&](const auto& record) {
        const auto& [key, info] = record;
        const bool goes = info.count == 0 && (force || now > info.time);
        if (goes) due.push_back(key);
        return goes;
    });
    // The sort is stable, so resources of equal rank stay in the order of their keys.
    if (due.size() > 1) std::ranges::stable_sort(due, {}, release_order);
    return due;
}

}  // namespace client
