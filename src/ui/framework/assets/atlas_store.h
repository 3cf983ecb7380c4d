// `AtlasStore`: the atlases by name, each a child of the resource manager's object; and those of
// frame animations, which have names of their own. An atlas is loaded and decoded once for all who
// ask.
//
// Whoever waits for an atlas hears when it is decoded or has failed, never before; that may be
// within the call. Under a name whose bundle has failed stands the default atlas, if there is one.
// Otherwise the next request tries again. What an outage has cost comes later by itself.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "core/singleton.h"
#include "engine/lua/values.h"
#include "ui/framework/assets/late_widgets.h"
#include "ui/framework/assets/ui_records.h"
#include "ui/framework/assets/waiters.h"
#include "ui/toolkit/ui_types.h"

namespace engine {
class TextAsset;
}

namespace client {

class UIAtlas;
class UISprite;
class WWWLoader;

class AtlasStore : public Singleton<AtlasStore> {
public:
    using Names = std::vector<std::string>;

    ~AtlasStore();

    // One that is ready comes at once, and `obj` holds it. Otherwise it is loaded and `fun` hears
    // of the end; the default atlas is the answer meanwhile if its bundle has to be downloaded.
    UIAtlas* GetAtlas(SceneObject* obj, const std::string& name, voidDelegate fun,
                      bool frameEffect);
    // In one batch, with these bundles of icons, which are only waited for.
    void GetAtlases(const Names& names, const Names& iconPaths, voidDelegate fun);
    // Gives the script the sprites' names as arguments: none for the default atlas. An atlas that
    // fails isn't answered.
    void GetSpritesInAtlas(const std::string& name, engine::LuaFunction callback);

    // Has the sprite wait for its atlas unless that is ready; true when it already did.
    bool CheckDecodingAtlas(UISprite& sprite);
    void CancelDecodingAtlas(UISprite& sprite);
    // For a sprite that has its atlas from the one that it was copied from: it holds that, but
    // gives up the default one so as to ask for its own.
    void adopt_copy(UISprite& sprite);

    // For a sprite that names none, since it has its atlas from another: which that is. It may get
    // the same one again when everything was released.
    std::optional<ResourceKey> given_to(const UISprite& sprite) const;
    void give_again(UISprite& sprite, const ResourceKey& key);

    void PreLoadAtlas(const std::string& atlasname);  // and pins it
    // From then on that atlas answers every name with this sprite.
    void PreLoadDefaultAtlas(const std::string& atlasname, const std::string& spritename);
    void forget_default();  // it goes like any other from then on

    static ResourceKey key_of(UISprite& sprite);    // of the atlas that it names
    UIAtlas* loaded(const ResourceKey& key) const;  // if it is ready, and no stand-in
    void release(const ResourceKey& key);

    // Give an atlas its texture at once: from WebP data, or from picture files for the colours and
    // for "_AlphaTex".
    static void DecodeAltasWithNotPng(UIAtlas& atlas, engine::TextAsset* mainAsset);
    static void DecodeResNormal(UIAtlas& atlas, const engine::TextAsset* mainAsset,
                                const engine::TextAsset* alphaAsset);

private:
    friend class Singleton<AtlasStore>;
    AtlasStore();

    struct Asker {
        Ref<SceneObject> widget;  // none for anybody else
        voidDelegate done;
        bool preloads = false;  // and so asks again after an outage
    };
    struct Entry {
        Ref<UIAtlas> atlas;
        bool decoding = true;
    };

    UIAtlas* find(const ResourceKey& key) const;
    // Gives the holder what stands under that key; null when that is nothing.
    UIAtlas* hold(SceneObject* holder, const ResourceKey& key);
    void request(const ResourceKey& key, Asker asker);
    void InstantiateUIResource(const std::shared_ptr<WWWLoader>& loader, const ResourceKey& key);
    void get_later(const std::shared_ptr<WWWLoader>& loader, const ResourceKey& key);
    void await_download(SceneObject& sprite, const ResourceKey& key);
    void serve_late(const ResourceKey& key, const UIAtlas* stand_in);
    bool begin_decoding(const WWWLoader& loader, const ResourceKey& key, UIAtlas& atlas);
    void finish(const ResourceKey& key);
    void serve_waiters(const ResourceKey& key);
    bool replaces_default(const ResourceKey& key);

    std::map<ResourceKey, Entry> AtlasDic;
    std::map<ResourceKey, ResourceKey> stand_ins_;  // for one that has failed: whose atlas
    std::optional<ResourceKey> default_;
    // These go by the bundles' paths.
    Waiters<Ref<UISprite>> mSyncSpriteList;
    Waiters<Asker> completions_;  // has all that are being loaded alone, or decoded
    LateWidgets late_;
};

}  // namespace client
