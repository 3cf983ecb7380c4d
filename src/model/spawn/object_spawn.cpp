/*
 * Carries what the kinds of spawner share: bundle paths and cache names, counted cache entries,
 * the exchange with the template factory, the dummy and the calls to the model. `CreateWithConfig`
 * either makes the dummy or starts the subclass's `LoadAsset`, which ends in
 * `SetTemplateFactoryReady` or `give_up_template`. The model is then called through `tell_model`
 * and fetches its object with `Generate`. `IsChangingElement` splits most paths: before a change,
 * progress and cache entries belong to the factory, afterwards to the spawner. Handlers may drop
 * the spawner, so methods that call them first hold it by `shared_from_this`.
 */
#include "model/spawn/object_spawn.h"

#include <algorithm>

#include "core/content_age.h"
#include "core/files/file_name.h"
#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "core/util/util.h"
#include "engine/content/unused_assets.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/graphics/shading/material.h"
#include "engine/scene/scene_object.h"
#include "model/spawn/mesh_holder.h"
#include "model/spawn/model_resource_manager.h"
#include "model/spawn/visual_property_info.h"
#include "model/template_factory_manager.h"
#include "resources/loading/batch_manager.h"
#include "resources/loading/sync_res_loader.h"

namespace client {
namespace {

using engine::SceneObject;
using Status = TemplateFactory::FactoryStatus;

// `path_in_folder` puts the resource name in place of "{0}": "wolf" for an `NPC` gives
// "model/npc/wolf.kessab". `SetResPath` can replace or add patterns.
std::map<EntityType, std::string> mResPath{
    {EntityType::MainRole, "model/characters/{0}.kessab"},
    {EntityType::OtherRole, "model/characters/{0}.kessab"},
    {EntityType::Weapon, "model/characters/{0}.kessab"},
    {EntityType::Monster, "model/monster/{0}.kessab"},
    {EntityType::NPC, "model/npc/{0}.kessab"},
    {EntityType::Mount, "model/mount/{0}.kessab"},
    {EntityType::AnimItem, "model/item/{0}.kessab"},
    {EntityType::Item, "model/item/{0}.kessab"},
    {EntityType::Wing, "model/wing/{0}.kessab"},
    {EntityType::Pet, "model/pet/{0}.kessab"},
    {EntityType::Sprite, "model/sprite/{0}.kessab"},
};
std::map<EntityType, std::string> mDefaultResPath;
// The path of a player dummy that still waits for a second one to share its material with; empty
// when none waits.
std::string mPrePlayerDefaultRes;
const engine::Reset reset{mResPath, mDefaultResPath, mPrePlayerDefaultRes};

// A handler's `std::exception` ends here in the log, so the caller's remaining steps still run.
void run_logged(const ObjectSpawn::Handler& handler) {
    try {
        handler();
    } catch (const std::exception& failure) {
        VLog::LogError(failure.what());
    }
}

// Two dummies of other players share the material of the one that was loaded first.
void share_player_material(const std::string& path, SceneObject& dummy) {
    // The circle shadow takes no part, and a path is never paired with itself.
    if (path.find("circleshadow") != std::string::npos || path == mPrePlayerDefaultRes) return;
    // Taking the path out makes the sharing pairwise: A is remembered, B takes A's material, and C
    // is remembered anew. The path is also used up when the first dummy has no template or
    // renderer to offer.
    const std::string first = std::exchange(mPrePlayerDefaultRes, {});
    if (first.empty()) {
        mPrePlayerDefaultRes = path;
        return;
    }
    const SceneObject* const other =
        TemplateFactoryManager::GetInstance().GetTemplateSceneObject(ContentAge::keyed(first));
    const auto* const from = other ? other->component<engine::MeshRenderer>() : nullptr;
    auto* const to = dummy.component<engine::MeshRenderer>();
    if (!from || !to) return;
    // Kept before the replacement, since afterwards the renderer no longer leads to it and it
    // could not be unloaded.
    engine::Material* const own = to->shared_material();
    to->set_shared_material(from->shared_material());
    engine::unload_if_unused(own);
}

}  // namespace

// ---- Paths ----

void ObjectSpawn::SetResPath(EntityType type, std::string pattern) {
    mResPath[type] = std::move(pattern);
}

void ObjectSpawn::SetDefaultDummyResPath(EntityType type, std::string path) {
    mDefaultResPath[type] = std::move(path);
}

// An empty path counts like none, so setting "" brings back the circle shadow.
std::string ObjectSpawn::GetDefaultDummyResPath(EntityType type) {
    const auto found = mDefaultResPath.find(type);
    const bool has_own = found != mDefaultResPath.end() && !found->second.empty();
    return has_own ? found->second : CircleShadowResPath;
}

std::string ObjectSpawn::path_below_root(const std::string& resName) const {
    return mUseAbsolutePath ? resName : path_in_folder(resName);
}

std::string ObjectSpawn::path_in_folder(const std::string& resName) const {
    const auto pattern = mResPath.find(mEntityType);
    // A type without a pattern gets a fixed name instead of an error, and then fails as a bundle
    // that can't be found.
    if (pattern == mResPath.end()) return "UnknowEntityType.kessab";
    try {
        return format(pattern->second, resName);
    } catch (const FormatError&) {
        return pattern->second;  // which fails like any other missing bundle
    }
}

std::string ObjectSpawn::GetResPath(const std::string& resName) const {
    return Util::GetAssetPath(path_below_root(resName));
}

// An empty name stays empty instead of becoming a key for the bare folder. Others are keyed by
// path and by the content age that `take_names_of` stored, so call that first; a later update
// doesn't alter the names of a load under way.
std::string ObjectSpawn::kept_name(const std::string& resName) const {
    return resName.empty() ? "" : ContentAge::keyed(path_below_root(resName), mContentAge);
}

// ---- Life ----

ObjectSpawn::ObjectSpawn(int id, int sceneKey, EntityType type, bool useDummyRes, bool rapidCreate)
    : mId(id),
      mSceneKey(sceneKey),
      mEntityType(type),
      mIsUseDummyRes(useDummyRes),
      mRapidCreate(rapidCreate) {}

// Gives nothing back: the counts in the factory and the cache are returned by `Destroy`.
ObjectSpawn::~ObjectSpawn() = default;

// The flag comes first, so whatever runs from here on sees a destroyed spawner. `mTemplateFactory`
// is deliberately kept, as `CheckAlreadyDestroyed` and `is_wanted` still ask it on behalf of other
// models.
void ObjectSpawn::Destroy() {
    mAlreadyDestroyed = true;
    if (mTemplateFactory) mTemplateFactory->SubRefCount(mId);
    // The list is emptied as it is read, so a second call doesn't return the same entries again.
    for (const ResKey& key : std::exchange(mDependResKeyList, {})) {
        ModelResourceManager::GetInstance().SubResRefCount(key);
    }
    engine::destroy(std::exchange(mSceneObject, nullptr).get());
    SceneObject* const kept = mTemplateSceneObject.get();
    // The template is destroyed only if it is this spawner's own. One that the factory has taken
    // still serves other models.
    if (kept && (!mTemplateFactory || mTemplateFactory->GetTemplateSceneObject() != kept)) {
        engine::destroy(kept);
    }
    mTemplateSceneObject = nullptr;
}

void ObjectSpawn::take_names_of(const VisualPropertyInfo& look) {
    mUseAbsolutePath = look.getUseAbsolutePath();
    mContentAge = ContentAge::now();
}

void ObjectSpawn::SetTemplateKey(std::string templateKey) {
    mTemplateKey = std::move(templateKey);
    mTemplateFactory = TemplateFactoryManager::GetInstance().GetTemplateFactory(mTemplateKey);
}

// ---- Loading ----

void ObjectSpawn::CreateWithConfig(VisualPropertyInfo& vpi) {
    // Both branches can end in the model's handler, which may let go of the last other reference.
    const auto self = shared_from_this();
    mTemplateFactory = TemplateFactoryManager::GetInstance().GetTemplateFactory(mTemplateKey);
    if (mIsUseDummyRes) return LoadDummyAsset();
    LoadAsset(vpi);
}

// Both callbacks hold the spawner, which therefore lives at least as long as its batch keeps them.
// With `mRapidCreate` the batch calls back immediately.
BatchOptions ObjectSpawn::batch_options() {
    const auto self = shared_from_this();
    return {.immediateCallBack = mRapidCreate,
            .not_found = [self](const std::string& url) { self->AssetNotFoundHandle(url); },
            .patient = [self] { return self->is_wanted(); }};
}

WWWLoader& ObjectSpawn::request(WWWLoaderBatch& batch, const std::string& url) const {
    return *BatchManager::Instance().AddDependentLoaderToBatch(
        batch, url, mRapidCreate ? DownloadPRI_High : DownloadPRI_Common);
}

// Destroyed alone isn't enough: while the factory is still loading this gives false, because other
// models may depend on this very load. It turns true without a factory, or once that is ready or
// created.
bool ObjectSpawn::CheckAlreadyDestroyed() const {
    return mAlreadyDestroyed && (!mTemplateFactory || mTemplateFactory->IsReadyOrCreated());
}

// A destroyed spawner is still wanted while its factory counts at least one model, so the download
// isn't dropped for the others.
bool ObjectSpawn::is_wanted() const {
    return !mAlreadyDestroyed || (mTemplateFactory && mTemplateFactory->GetRefCount() > 0);
}

void ObjectSpawn::AddDependResKey(ResCacheType type, const std::string& resName) {
    // After `Destroy` the list has already been given back, and an entry counted now would never
    // be returned.
    if (mAlreadyDestroyed || resName.empty()) return;
    const ResKey key{type, kept_name(resName)};
    const bool for_template = mTemplateFactory && !IsChangingElement();
    // In its own list each key is counted once, so `Destroy` returns exactly as many counts as
    // were taken. The factory's keys aren't compared here.
    if (!for_template && std::ranges::count(mDependResKeyList, key) > 0) return;
    // Only a key that the cache has really counted is noted, as only that one has to be returned.
    if (!ModelResourceManager::GetInstance().AddResRefCount(key)) return;
    for_template ? mTemplateFactory->AddDependResKey(key) : mDependResKeyList.push_back(key);
}

// The cache is asked again because another load may have brought the same mesh since the request.
// Then that one is used, and the models share a single holder.
MeshHolder* ObjectSpawn::take_mesh(const WWWLoader& loader, const std::string& meshName) {
    ModelResourceManager& cache = ModelResourceManager::GetInstance();
    const std::string name = kept_name(meshName);
    if (MeshHolder* const cached = cache.TryGetCacheMesh(name)) return cached;
    auto* const holder = loader.Load<MeshHolder>("meshHolder");
    cache.SetResCache(holder, ResCacheType::ObjectType, name, mEntityType);
    return holder;
}

// ---- Handing over to the factory ----

LoadProgress& ObjectSpawn::progress() {
    // Once a change has begun, its progress must not touch the factory's, which describes a
    // template that other models use.
    const bool for_template = mTemplateFactory && !IsChangingElement();
    return for_template ? mTemplateFactory->progress : change_progress_;
}

// A null object, a missing factory or change-element mode gives false without asking the factory.
bool ObjectSpawn::SetTemplateSceneObject(SceneObject* object) {
    return object && mTemplateFactory && !IsChangingElement() &&
           mTemplateFactory->SetTemplateSceneObject(object);
}

// A change ends elsewhere, in `CallLoadPartCompleteEvent`. Without a factory nobody else is
// waiting, so the model is told directly; with one, the factory calls its spawners.
void ObjectSpawn::SetTemplateFactoryReady() {
    if (IsChangingElement()) return;
    if (!mTemplateFactory) return tell_model();
    TrySetUseDummyRes();
    mTemplateFactory->TrySetFactoryReady();
}

void ObjectSpawn::give_up_template() {
    if (mTemplateFactory) mTemplateFactory->SetFactoryStatus(Status::EMPTY);
}

// The callbacks hold the factory and not the spawner, which may be gone while other models still
// wait. The retry applies only as long as the factory is empty and counts a model, so it doesn't
// disturb a load that another spawner has started.
void ObjectSpawn::load_again_when_downloaded(const WWWLoaderBatch& failed) const {
    if (!mTemplateFactory) return;
    const auto is_awaited = [factory = mTemplateFactory] {
        return factory->IsEmpty() && factory->GetRefCount() > 0;
    };
    BatchManager::Instance().when_downloaded(failed.dependentLoaderQueue(), is_awaited,
                                             [factory = mTemplateFactory](bool came) {
                                                 if (came) factory->load_again();
                                             });
}

void ObjectSpawn::refuse(std::string_view warning) {
    VLog::LogWarningOrError(warning);
    give_up_template();
}

// ---- Telling the model ----

void ObjectSpawn::CallLoadCompleteEvent() {
    TrySetUseDummyRes();  // also when its own load failed, and another's has served it
    tell_model();
}

// The handler is run from a copy or after being taken out of its field, so it can register another
// without replacing the function that is running.
void ObjectSpawn::tell_model() {
    if (!LoadCompleteEvent || mAlreadyDestroyed) return;
    const auto self = shared_from_this();
    // With a dummy the model is called again. The handler may register the next one.
    run_logged(mIsUseDummyRes ? LoadCompleteEvent : std::exchange(LoadCompleteEvent, nullptr));
}

void ObjectSpawn::CallLoadPartCompleteEvent() {
    // Can be called before the change's textures are complete; it then does nothing, and
    // `OnTextureOfChange` calls it again.
    if (!LoadPartCompleteEvent || mAlreadyDestroyed || !change_progress_.AsyncTextureComplete()) {
        return;
    }
    const auto self = shared_from_this();
    TrySetUseDummyRes();
    // Taken out before it runs, so each registered handler is called once and may register the
    // next.
    run_logged(std::exchange(LoadPartCompleteEvent, nullptr));
}

// A texture that never comes must be reported here too, otherwise the count stays short and the
// model never hears of its change.
void ObjectSpawn::OnTextureOfChange() {
    ++change_progress_.mCompleteThreadTextureCount;
    if (change_progress_.AllDependAssetAreReady()) CallLoadPartCompleteEvent();
}

// ---- The dummy ----

void ObjectSpawn::TrySetUseDummyRes() {
    // Only ever clears the flag; while the factory lacks something, a dummy stays a dummy.
    if (mTemplateFactory && mTemplateFactory->progress.AllDependAssetAreReady()) {
        mIsUseDummyRes = false;
    }
}

void ObjectSpawn::AssetNotFoundHandle(const std::string& url) {
    if (IsChangingElement()) return;  // it shows its real object, and only the change has to wait
    if (!url.empty()) {
        VLog::Log(
            "ObjectSpawn asset {0} not found handle, using dummy asset instead !!! scenekey = {1}",
            url, mSceneKey);
    }
    // Must be set before the dummy is made: `tell_model` keeps the handler only while this is on,
    // and the model needs it again for the real object.
    mIsUseDummyRes = true;
    LoadDummyAsset();
}

void ObjectSpawn::LoadDummyAsset() {
    // Several bundles of one look may be missing. The first brings the dummy; for the next an
    // object is already there, so the model isn't called again.
    if (mSceneObject || mAlreadyDestroyed) return;
    mSceneObject = CommonConst::ModelUseEmptyDummySceneObject
                       ? SceneObject::create("EmptyDummySceneObject")
                       : TemplateFactoryManager::GetInstance().ProduceFromFactory(
                             ContentAge::keyed(GetDefaultDummyResPath(mEntityType)));
    try {
        // The factory produces nothing until some model has loaded this dummy; the first one loads
        // it on the spot. If that throws, the model isn't told.
        if (!mSceneObject) SyncLoadingDummyAsset();
    } catch (const std::exception& failure) {
        return VLog::LogWarning("SyncDummyAssetLoading Exception: {0}", failure.what());
    }
    tell_model();
}

// Makes a factory for the dummy, so that later models get theirs from it without loading. A bundle
// without an object still yields an empty one, so the model has something to show.
void ObjectSpawn::SyncLoadingDummyAsset() {
    const std::string path = GetDefaultDummyResPath(mEntityType);
    SceneObject* const dummy = engine::copy(SyncResLoader::LoadSceneObjectFromBundle(path));
    if (!dummy) {
        mSceneObject = SceneObject::create("Empty_DummyObj");
        return;
    }
    if (mEntityType == EntityType::OtherRole) share_player_material(path, *dummy);
    const auto factory =
        TemplateFactoryManager::GetInstance().CreateTemplateFactory(ContentAge::keyed(path));
    // A factory that already has a template refuses this one, which would then belong to nobody.
    if (!factory->SetTemplateSceneObject(dummy)) engine::destroy_now(dummy);
    factory->AddRefCount(0);  // no model has that id: it stays
    mSceneObject = factory->Produce();
}

// ---- The model's object ----

SceneObject* ObjectSpawn::Generate(bool notFromTemplate) {
    // While the flag is on, the template isn't touched. The empty object made as a last resort
    // isn't recorded in `mSceneObject`.
    if (mIsUseDummyRes) {
        if (mSceneObject) return mSceneObject.get();
        SceneObject* const empty = SceneObject::create();
        empty->add_component<engine::SkinnedMeshRenderer>();
        return empty;
    }
    SceneObject* const made = notFromTemplate || !mTemplateFactory
                                  ? CombineSceneObject(mTemplateSceneObject.get(), notFromTemplate)
                                  : GetObjectFromTemplateFactory();
    // A failed combination leaves the current object in place, so the model keeps what it shows.
    if (made) mSceneObject = made;
    return made;
}

// The parts are combined only once, by the first spawner that finds the factory ready; its status
// then becomes `Created`, and later ones start with the pool. A failed combination empties the
// factory.
SceneObject* ObjectSpawn::GetObjectFromTemplateFactory() {
    TemplateFactory& factory = *mTemplateFactory;
    SceneObject* object = nullptr;
    if (factory.IsCreated()) {
        object = TemplateFactoryManager::GetInstance().GetInstaceFromPool(mTemplateKey);
    } else if (!factory.IsReady()) {
        VLog::LogError("TemplateFactory status invalid, status = {0}, templateKey = {1}",
                       factory.IsEmpty() ? "EMPTY" : "LOADING", mTemplateKey);
    } else if (SceneObject* const original = factory.GetTemplateSceneObject();
               CombineSceneObject(original, false)) {
        factory.SetFactoryStatus(Status::Created);
    } else {
        give_up_template();
        VLog::LogError(
            "TemplateFactory create template failed, templateKey = {0}, templateObject = {1}",
            mTemplateKey, original ? original->name() : "");
    }
    // Reached with an empty pool, with a template just completed, and also after the errors above.
    if (!object) object = factory.Produce();
    // Makes the copies distinguishable: a bare name "wolf" with scene key 7 gives "wolf_7".
    object->set_name(format("{0}_{1}", bare_file_name(mTemplateKey), mSceneKey));
    return object;
}

// For models whose template is complete as loaded; those made of parts override it.
SceneObject* ObjectSpawn::CombineSceneObject(SceneObject* root, bool) { return root; }

SceneObject* ObjectSpawn::GetObject() const { return mSceneObject.get(); }
SceneObject* ObjectSpawn::GetTemplateSceneObject() const { return mTemplateSceneObject.get(); }

// Three outcomes: an unchanged model gets a fresh product of the factory and true; a changed one
// gets a copy of its present object and false, since the template no longer matches it; otherwise
// the result is null and false.
SceneObject* ObjectSpawn::GetRawSceneObjectCopy(bool& isRealRaw) const {
    isRealRaw = mSceneObject && mTemplateFactory && !IsChangingElement();
    if (isRealRaw) return mTemplateFactory->Produce();
    return IsChangingElement() ? engine::copy(mSceneObject.get()) : nullptr;
}

SceneObject* ObjectSpawn::GetCurrentSceneObjectCopy() const {
    SceneObject* const twin = engine::copy(mSceneObject.get());
    // The twin doesn't keep the direction in which the model happens to be turned. Its other
    // transform values aren't changed here.
    if (twin) twin->transform().set_local_rotation({1, 0, 0, 0});
    return twin;
}

}  // namespace client
