// `ResourceHolders`: which scene object holds which UI resource, and when those that nobody holds
// may go. Everything that the stores have loaded has a record here, by its kind and name.
//
// An object holds one resource at a time: while it does, it can't take another. One that ends
// without letting go does so with the next `take_due`. A pinned object never lets go.
#pragma once

#include <map>
#include <unordered_map>
#include <unordered_set>

#include "core/singleton.h"
#include "ui/framework/assets/ui_records.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class ResourceHolders : public Singleton<ResourceHolders> {
public:
    using Records = std::map<ResourceKey, RemoveResInfo>;
    using Holders = std::unordered_map<
        Ref<SceneObject>, Records::iterator, std::hash<Ref<SceneObject>>,
        std::equal_to<Ref<SceneObject>>,
        engine::RecycledAllocator<std::pair<const Ref<SceneObject>, Records::iterator>>>;

    ~ResourceHolders();

    // Without a holder, a resource that has no record yet is due after its cache time.
    void add(SceneObject* holder, ResourceKey key);
    void pin(SceneObject& holder, ResourceKey key);
    void let_go(SceneObject* holder);
    void forget_holders();  // and pins

    // Takes out those that nobody holds and whose time has passed; with `force`, whatever their
    // time. Icons and frame atlases come first, then atlases, then dynamic bundles.
    std::vector<ResourceKey> take_due(bool force);

    const Records& records() const { return RemoveResInfoMap; }
    const Holders& holders() const { return ResObjRefMap; }

private:
    friend class Singleton<ResourceHolders>;
    ResourceHolders();

    Holders::iterator let_go(Holders::iterator holder);

    Records RemoveResInfoMap;
    Holders ResObjRefMap;
    std::unordered_set<Ref<SceneObject>> pinned_;
};

}  // namespace client
