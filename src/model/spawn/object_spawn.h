// `ObjectSpawn`: gets one model its scene object. The base of the four kinds of spawner.
//
//     auto spawner = std::make_shared<SingleSkinObjectSpawn>(id, sceneKey, type, false, false);
//     spawner->RegisterLoadCompleteEvent([=] { show(spawner->Generate(false)); });
//     spawner->SetTemplateKey(look.GetSingleSkinTemplateKey());
//     spawner->CreateWithConfig(look);          // only for the first model of that key
//
// The first spawner of a template key loads what the look names, builds the template and hands it
// to the key's factory. Once that is ready it calls all its waiting spawners, and each makes its
// copy. A load that fails leaves the factory `EMPTY`. While a bundle has to be downloaded, however
// long that takes, the model gets a dummy object, and its handler is called a second time.
//
// A spawner that has begun to change its model's parts or material is in change-element mode for
// good: what it loads then is for this model alone, and it holds the cache's entries itself.
//
// Its model and its loads share it. After `Destroy` no handler is called; a load that others wait
// for still comes to its end, without a result, and the factory passes it on to the next of them.
// The handlers run scripts, which may destroy the spawner. Main thread.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "model/entity_type.h"
#include "model/load_progress.h"
#include "model/spawn/res_value.h"

namespace engine {
class Material;
class SceneObject;
class Texture;
}  // namespace engine

namespace client {

class MeshHolder;
class TemplateFactory;
class VisualPropertyInfo;
class WWWLoader;
class WWWLoaderBatch;
struct BatchOptions;

class ObjectSpawn : public std::enable_shared_from_this<ObjectSpawn> {
public:
    using SceneObject = engine::SceneObject;
    using Handler = std::function<void()>;

    static constexpr const char* CircleShadowResPath = "model/prefab/circleshadow_prefab.kessab";
    static constexpr std::string_view RawFormatPostFixName = "_rawformat";

    // Where the bundles of an entity type lie, with "{0}" for the name; and that of its dummy.
    static void SetResPath(EntityType type, std::string pattern);
    static void SetDefaultDummyResPath(EntityType type, std::string path);
    static std::string GetDefaultDummyResPath(EntityType type);

    ObjectSpawn(int id, int sceneKey, EntityType type, bool useDummyRes, bool rapidCreate);
    virtual ~ObjectSpawn();

    // Lets go of the factory and the cache, and destroys the current object.
    virtual void Destroy();

    // From here on its resources are those in the look's folder, as they are today.
    void take_names_of(const VisualPropertyInfo& look);
    // What such a resource, or a template made of some, is kept as. Folders have names in common,
    // and an update changes what a name means.
    std::string kept_name(const std::string& resName) const;
    void SetTemplateKey(std::string templateKey);  // also looks up its factory
    void SetSceneKey(int sceneKey) { mSceneKey = sceneKey; }

    // ---- Loading ----

    void RegisterLoadCompleteEvent(Handler handler) { LoadCompleteEvent = std::move(handler); }
    void CreateWithConfig(VisualPropertyInfo& vpi);  // with the dummy flag, only makes the dummy
    void CallLoadCompleteEvent();                    // for the factory, once it is ready

    bool IsUsingDummy() const { return mIsUseDummyRes; }
    void SetUsingDummy(bool on) { mIsUseDummyRes = on; }
    void TrySetUseDummyRes();  // no longer, if the factory has all

    // ---- The model's object ----

    // The dummy, or a pooled or new copy of the template; with `notFromTemplate`, the skeleton that
    // a change has brought. It is the current object from here on.
    SceneObject* Generate(bool notFromTemplate);
    SceneObject* GetObject() const;
    SceneObject* GetTemplateSceneObject() const;
    SceneObject* GetRawSceneObjectCopy(bool& isRealRaw) const;  // of the template, until a change
    SceneObject* GetCurrentSceneObjectCopy() const;

    // Puts the parts onto the root and gives it back; null, with a warning, when that fails.
    virtual SceneObject* CombineSceneObject(SceneObject* root, bool changeElement);

    // ---- Changes ----

    void RegisterPartCompleteEvent(Handler handler) { LoadPartCompleteEvent = std::move(handler); }
    bool IsChangingElement() const { return mIsChangedElement || LoadPartCompleteEvent; }
    // Fetches what a change names and the client lacks. A name leaves the set when that has come
    // or can't be had; what is only away for now is waited for as long as it is in there. The set
    // is empty where this kind of model can't change.
    using Missing = std::shared_ptr<std::set<std::string>>;
    virtual Missing fetch_missing(const VisualPropertyInfo& /*change*/) {
        return std::make_shared<std::set<std::string>>();
    }
    // Both are false where this kind of model can't.
    virtual bool ChangeElement(VisualPropertyInfo& /*vpi*/) { return false; }
    virtual bool ChangeMaterial(const std::string& /*materialAsset*/) { return false; }
    void CallLoadPartCompleteEvent();
    void OnTextureOfChange();  // one that it has counted for itself has come, or never will

    // The animation set that a change has brought; null while the model has its template's.
    const std::shared_ptr<ResValue>& changed_animation_set() const { return mChangedAnimation; }

    // ---- Textures, which come after their materials (object_spawn_textures.cpp) ----

    // The material holds the texture's entry of the cache, unless it has no such property.
    static bool TrySetModelMaterialTexture(const std::string& property,
                                           const std::string& textureName, engine::Texture* texture,
                                           engine::Material* material);
    // Those that were left out while the quality was low, once it isn't.
    static void LoadNormalMaps();
    static bool IsTextureNeedDecodeInThread(int width, int height);
    static bool IsMaterialEqual(const engine::Material* a, const engine::Material* b);

protected:
    // Checks the look, and begins to load it.
    virtual void LoadAsset(VisualPropertyInfo& vpi) = 0;

    template <typename Self>
    static std::shared_ptr<Self> shared(Self* self) {
        return std::static_pointer_cast<Self>(self->shared_from_this());
    }

    // A batch as this spawner wants it: a missing bundle brings the dummy, and is waited for.
    BatchOptions batch_options();
    WWWLoader& request(WWWLoaderBatch& batch, const std::string& url) const;
    virtual std::string path_below_root(const std::string& resName) const;
    std::string path_in_folder(const std::string& resName) const;  // of its entity type
    std::string GetResPath(const std::string& resName) const;

    bool CheckAlreadyDestroyed() const;  // and nobody else waits for its load
    bool is_wanted() const;              // by its model, or by another of the look
    LoadProgress& progress();  // of the template, or of a change that is for this model alone
    bool SetTemplateSceneObject(SceneObject* object);  // false: it stays the caller's
    void SetTemplateFactoryReady();
    void give_up_template();
    // Those who wait for the look get it after all, unless another's load serves them first.
    void load_again_when_downloaded(const WWWLoaderBatch& failed) const;
    void refuse(std::string_view warning);  // a look that was changed after its model was created
    void AddDependResKey(ResCacheType type, const std::string& resName);

    // Each takes the cached one if there is one, else that of the loader's bundle, which it caches.
    MeshHolder* take_mesh(const WWWLoader& loader, const std::string& meshName);
    engine::Material* take_material(const WWWLoader& loader, const std::string& materialName);
    // Null when it isn't cached. Its textures that are under way are waited for.
    engine::Material* take_cached_material(const std::string& materialName);
    static void spread_render_queue(engine::Material* material);
    // The paths of its pictures, by property. None, with an error in the log, when the text that
    // names them can't be read.
    static std::optional<TextsByName> pictures_of(const WWWLoader& loader,
                                                  const std::string& materialName);
    static bool is_left_out(std::string_view property);  // at this quality

    Handler LoadCompleteEvent, LoadPartCompleteEvent;
    std::string mTemplateKey;
    std::shared_ptr<TemplateFactory> mTemplateFactory;
    const int mId;
    int mSceneKey;
    const EntityType mEntityType;
    bool mIsUseDummyRes;
    const bool mRapidCreate;
    bool mUseAbsolutePath = false;
    int mContentAge = 0;
    bool mAlreadyDestroyed = false;
    bool mIsChangedElement = false;
    engine::Ref<SceneObject> mSceneObject;
    engine::Ref<SceneObject> mTemplateSceneObject;  // its own, unless the factory has taken it
    std::shared_ptr<ResValue> mChangedAnimation;

private:
    struct TextureRequest;

    void tell_model();
    SceneObject* GetObjectFromTemplateFactory();
    void AssetNotFoundHandle(const std::string& url);
    void LoadDummyAsset();
    void SyncLoadingDummyAsset();

    engine::Material* LoadMaterialFromBundle(const WWWLoader& loader, const std::string& resName);
    void LoadAllTextureByConfig(TextsByName paths, engine::Material& material,
                                const std::string& resName);
    // The look shows only once those are there that it awaits.
    void request_textures(const TextsByName& paths, engine::Material& material,
                          const std::string& resName, bool awaited);
    void CheckMaterialTextureHasInit(const std::string& resName, const engine::Material& material);
    void AddThreadTextureCnt(const std::string& materialName, const std::string& textureName);
    void MatTexturesLoadingComplete(const WWWLoaderBatch& batch, const std::string& resName,
                                    const std::vector<TextureRequest>& requests);
    void get_missing_later(const WWWLoaderBatch& batch, const std::string& resName,
                           const std::vector<TextureRequest>& requests);
    bool DecodeTextureFromWebp(const TextureRequest& request, const std::string& resName);

    // In change-element mode; otherwise the factory keeps these.
    LoadProgress change_progress_;
    std::vector<ResKey> mDependResKeyList;
};

}  // namespace client
