/*
 * Keeps the live models in a map by id, renting each one from a pool and taking it back when it is
 * removed. OnUpdate drives the models; while it runs, additions and removals go to side lists,
 * which are applied once the loop is over. OnLateUpdate then runs the success callbacks that were
 * put off. Two further tables lead from a scene object's id to a model id, so a lookup by object
 * ends in a lookup by id and yields null for a model that is gone. The same class holds the skin
 * quality settings and the list of models waiting for textures loaded asynchronously.
 */
#include "model/model_data_manager.h"

#include <algorithm>
#include <climits>

#include "core/main_camera.h"
#include "core/pools/object_pool.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/physics/physics.h"
#include "engine/scene/scene_object.h"
#include "model/model_data.h"
#include "model/spawn/object_spawn.h"
#include "model/spawn/visual_property_info.h"
#include "model/template_factory_manager.h"
#include "script/lua_script_mgr.h"

namespace client {

using engine::SceneObject;

// Hands out models held by shared_ptr, which CreateModelData depends on: it calls shared_from_this
// on what it rents.
class ModelDataManager::Records : public ObjectPool<ModelData, std::shared_ptr<ModelData>> {
public:
    Records() { Initialize(5, 50); }

private:
    std::shared_ptr<ModelData> make() override { return std::make_shared<ModelData>(); }
};

ModelDataManager::ModelDataManager() { Init(); }
ModelDataManager::~ModelDataManager() = default;

// Clear must come before the pool is replaced, because the models in the map have to be kicked out
// of the pool they came from. On the first call the map is empty, so the pool pointer, still null,
// is not touched. The id counter is not reset, so numbering carries on after a second Init.
void ModelDataManager::Init() {
    Clear();
    mModelDataPool = std::make_unique<Records>();
    own_objects_.clear();
    mObject2Model.clear();
    mDelayCallBackModel.clear();
    mAsyncMaterialDic.clear();
    mSkinQualityConfig.clear();
}

void ModelDataManager::Clear() {
    // The exchange empties mModelMap before the first model is kicked out. Code reached from here
    // sees an empty map, and OnUpdate uses that emptiness to stop its loop.
    for (const auto& [id, model] : std::exchange(mModelMap, {})) {
        mModelDataPool->KickOutObjectFromPool(mModelDataPool->KeyOf(model.get()));
    }
}

// Wraps to 1 after INT_MAX to avoid signed overflow: 41 gives 42, 2147483647 gives 1. After a wrap
// an id may still be in use, hence the lookup in CreateModelData.
int ModelDataManager::GetNextId() { return mIdCount = mIdCount == INT_MAX ? 1 : mIdCount + 1; }

// Registers the model before SetInitData, so code run during initialisation can already reach it
// through find. Returns null for a missing vpi or an id already in the map; the id drawn is used
// up in the latter case, so the next call tries another.
ModelData* ModelDataManager::CreateModelData(int sceneKey, EntityType eType,
                                             LuaFunction sucCallBack,
                                             std::shared_ptr<VisualPropertyInfo> vpi,
                                             bool useDummyRes, LuaFunction dummyResSucCallBack) {
    if (!vpi) {
        VLog::LogWarningOrError("Create ModelData Failed, VisualPropertyInfo is Null !!!");
        return nullptr;
    }
    const int id = GetNextId();
    if (const auto old = mModelMap.find(id); old != mModelMap.end()) {
        VLog::LogWarning(
            "A same id model already exist, please check it!!!, id={0},scenekey={1}, eType={2}, "
            "new:{3}, old:{4}",
            id, sceneKey, name_of(eType), vpi->GetInfo(), old->second->GetVisualInfo());
        return nullptr;
    }
    // This local reference keeps the model valid through SetInitData, even if it is removed from
    // the registry meanwhile.
    const std::shared_ptr<ModelData> model = mModelDataPool->RentObject()->shared_from_this();
    if (isUpdate) {
        mDelayAddModelDataIDList.emplace_back(id, model);
    } else {
        mModelMap.emplace(id, model);
    }
    model->SetInitData(id, sceneKey, eType, std::move(sucCallBack), std::move(vpi), useDummyRes,
                       std::move(dummyResSucCallBack));
    // Initialisation may have ended the model, or it may already serve under another id after
    // going back to the pool; the caller then gets null instead of a stale pointer.
    return model->alive() && model->GetId() == id ? model.get() : nullptr;
}

// During OnUpdate the id is only queued and the result is false, so false does not prove that the
// model was missing. True means it was removed at once.
bool ModelDataManager::RemoveModelData(int id) {
    if (isUpdate) {
        mDelayRemoveModelDataIDList.push_back(id);
        return false;
    }
    const auto found = mModelMap.find(id);
    if (found == mModelMap.end() || found->second->ending()) return false;
    // The model leaves the map before Reset, so lookups made from Reset no longer find it. The
    // local reference holds it until it has been reset and handed back to the pool.
    const std::shared_ptr<ModelData> model = std::move(found->second);
    mModelMap.erase(found);
    model->Reset();
    mModelDataPool->GiveBackObject(mModelDataPool->KeyOf(model.get()));
    return true;
}

// Looks in the map alone: a model created during the current OnUpdate is not found here until that
// update ends. Use find to include it.
ModelData* ModelDataManager::GetModelData(int id) const {
    const auto found = mModelMap.find(id);
    return found != mModelMap.end() && found->second->alive() ? found->second.get() : nullptr;
}

// Also covers models still waiting to enter the map, which is why the object lookups and callbacks
// go through here.
ModelData* ModelDataManager::find(int id) const {
    for (const auto& [new_id, model] : mDelayAddModelDataIDList) {
        if (new_id == id && model->alive()) return model.get();
    }
    return GetModelData(id);
}

// Overwrites any earlier entry in both tables, unlike LinkSceneObject2Model. Owned objects are
// thus also found by GetModelDataByObject.
void ModelDataManager::take_object(const SceneObject& own, int id) {
    own_objects_[own.id()] = mObject2Model[own.id()] = id;
}

// Takes the bare id, so the scene object itself is not needed for the clean-up.
void ModelDataManager::leave_object(std::uint32_t own_id) {
    own_objects_.erase(own_id);
    mObject2Model.erase(own_id);
}

ModelData* ModelDataManager::owner(const SceneObject& own) const {
    const auto found = own_objects_.find(own.id());
    return found == own_objects_.end() ? nullptr : find(found->second);
}

// An existing link wins: if object 7 already leads to model 3, linking it to model 5 changes
// nothing until it is unlinked.
void ModelDataManager::LinkSceneObject2Model(SceneObject* obj, int id) {
    if (obj) mObject2Model.try_emplace(obj->id(), id);
}

// Leaves own_objects_ alone, so owner still resolves an owned object after this.
void ModelDataManager::UnLinkSceneObject2Model(SceneObject* obj) {
    if (obj) mObject2Model.erase(obj->id());
}

ModelData* ModelDataManager::GetModelDataByObject(SceneObject* obj) const {
    const auto found = obj ? mObject2Model.find(obj->id()) : mObject2Model.end();
    return found == mObject2Model.end() ? nullptr : find(found->second);
}

std::pair<bool, int> ModelDataManager::GetSceneKeyByObject(SceneObject* obj) const {
    const ModelData* const model = GetModelDataByObject(obj);
    return {model != nullptr, model ? model->GetSceneKey() : kNoSceneKey};
}

// The layers are an exclusion list: with {5}, a hit on layer 5 is skipped and one on layer 8 is
// kept. Hits are not merged, so a model struck through two of its objects contributes its scene
// key twice. Without a main camera the result is empty.
std::vector<int> ModelDataManager::GetHitEntitysByScreenPos(engine::Vector3 pos,
                                                            const std::vector<int>& layers) const {
    std::vector<int> scene_keys;
    const engine::Camera* const camera = MainCamera::GetMainCamera();
    if (!camera) return scene_keys;
    for (const engine::RayHit& hit : engine::Physics::raycast_all(camera->screen_ray(pos))) {
        SceneObject& object = hit.collider->object();
        if (std::ranges::find(layers, object.layer()) != layers.end()) continue;
        if (const ModelData* model = GetModelDataByObject(&object)) {
            scene_keys.push_back(model->GetSceneKey());
        }
    }
    return scene_keys;
}

void ModelDataManager::OnUpdate() {
    // A nested call from a model's Update returns here, leaving the flag and the queues to the
    // outer call.
    if (std::exchange(isUpdate, true)) return;
    const auto kept = shared();  // a script may forget the registry
    for (const auto& entry : mModelMap) {
        // A copy, not a reference: if Update leads to Clear, the map's own reference is gone while
        // the model is still running.
        const std::shared_ptr<ModelData> model = entry.second;
        model->Update();
        // After Clear the loop's iterator is no longer valid, so the loop must end before it
        // advances.
        if (mModelMap.empty()) break;  // or its models: nothing else changes the map now
    }
    // The flag has to drop first, or RemoveModelData would queue the ids again. Additions go in
    // before removals, so a model created as id 9 and removed in the same update is inserted and
    // then properly taken out.
    isUpdate = false;
    for (auto& entry : mDelayAddModelDataIDList) mModelMap.insert(std::move(entry));
    mDelayAddModelDataIDList.clear();
    for (const int id : std::exchange(mDelayRemoveModelDataIDList, {})) RemoveModelData(id);
}

void ModelDataManager::OnLateUpdate() {
    if (mDelayCallBackModel.empty()) return;
    const auto kept = shared();
    // Ids are resolved only now, so a model removed since it was queued is skipped. The list is
    // emptied beforehand, and ids added by a callback wait for the next late update.
    for (const int id : std::exchange(mDelayCallBackModel, {})) {
        if (ModelData* model = find(id)) model->DoSucCallBack();
    }
}

void ModelDataManager::use_default_skin_quality() {
    mSkinQualityConfig["MainRole"] = 2;
    for (const char* type : {"OtherRole", "NPC", "Monster", "Mount"}) mSkinQualityConfig[type] = 1;
}

void ModelDataManager::ReadModelDataSkinQuality() {
    const LuaTable table = Singleton<LuaScriptMgr>::Instance().GetLuaTable("SkinQualityConfig");
    if (!table) {
        use_default_skin_quality();
        return VLog::LogWarning(
            "Not find SkinQualityConfig table, use default skin quality config");
    }
    // Only these names are ever looked up.
    std::string_view unreadable;
    // A name absent from the table is passed over and keeps whatever setting it had. A value that
    // is present but cannot be read as a 16-bit integer is remembered, and the last such name is
    // the one reported.
    for (int type = 0; type <= int(EntityType::Unknown); ++type) {
        const std::string_view name = name_of(EntityType(type));
        if (const auto bones = table.get<std::int16_t>(name)) {
            mSkinQualityConfig[std::string(name)] = *bones;
        } else if (table.get<LuaValue>(name)) {
            unreadable = name;
        }
    }
    if (unreadable.empty()) return;
    // One bad value brings back the defaults for all five names they cover, even those read
    // correctly: with MainRole = 4 and a text for NPC, MainRole ends as 2 and NPC as 1. Other
    // names keep what was read.
    use_default_skin_quality();
    VLog::LogWarning(" ReadModelDataSkinQuality error , {0} ",
                     format("{0} is no number", unreadable));
}

// Types without a setting get 1.
int ModelDataManager::skin_quality(EntityType type) const {
    const auto found = mSkinQualityConfig.find(name_of(type));
    return found == mSkinQualityConfig.end() ? 1 : found->second;
}

// The key is both names joined, "Skin" and "Body" giving "SkinBody", and AsyncTextureBack must be
// passed that same string. Several waiters can share a key.
void ModelDataManager::AddAsyncTexture(const std::string& matName, const std::string& textureName,
                                       int id, const std::string& templateKey) {
    mAsyncMaterialDic[matName + textureName].push_back({id, templateKey});
}

void ModelDataManager::AsyncTextureBack(const std::string& keyName) {
    // Taking the entry out first means each waiter is served once, and a waiter added under the
    // same key while this runs starts a new entry instead of altering the list being walked.
    const auto entry = mAsyncMaterialDic.extract(keyName);
    if (!entry) return;
    const auto kept = shared();
    for (const auto& [id, templateKey] : entry.mapped()) {
        // Done before the model lookup, so the factory's count advances even when the model that
        // asked has been removed. The count must rise before the readiness check that follows it.
        if (const auto factory =
                TemplateFactoryManager::GetInstance().GetTemplateFactory(templateKey)) {
            ++factory->progress.mCompleteThreadTextureCount;
            factory->TrySetFactoryReady();
        }
        const ModelData* const model = find(id);
        if (!model) continue;
        // Held by shared_ptr so the spawner outlasts its first call, whatever that call does to
        // the model.
        const std::shared_ptr<ObjectSpawn> spawner = model->spawner();
        spawner->TrySetUseDummyRes();
        if (templateKey.empty()) spawner->OnTextureOfChange();
    }
}

// The first waiter whose model still exists decides; with no entry or no such model the answer is
// Monster. The waiters stay registered.
EntityType ModelDataManager::GetTextureUsedModelType(const std::string& keyName) const {
    if (const auto found = mAsyncMaterialDic.find(keyName); found != mAsyncMaterialDic.end()) {
        for (const TextureWaiter& waiter : found->second) {
            if (const ModelData* model = find(waiter.id)) return model->GetEntityType();
        }
    }
    return EntityType::Monster;
}

void ModelDataManager::describe(engine::Describe<ModelDataManager>& c) {
    using Self = ModelDataManager;
    // CreateModelData is wrapped so that scripts may leave out the last two arguments, which
    // become false and an empty function. The two path setters act on ObjectSpawn's static
    // settings and ignore the manager instance.
    c.base<Singleton<Self>>()
        .function<[](Self& self, int sceneKey, EntityType eType, LuaFunction sucCallBack,
                     std::shared_ptr<VisualPropertyInfo> vpi, std::optional<bool> useDummyRes,
                     std::optional<LuaFunction> dummyResSucCallBack) {
            return self.CreateModelData(sceneKey, eType, std::move(sucCallBack), std::move(vpi),
                                        useDummyRes.value_or(false),
                                        dummyResSucCallBack.value_or(LuaFunction()));
        }>("CreateModelData",
           "sceneKey, eType, sucCallBack(), vpi, useDummyRes, dummyResSucCallBack()")
        .function<&Self::RemoveModelData>("RemoveModelData", "id")
        .function<&Self::GetModelData>("GetModelData", "id")
        .function<&Self::GetModelDataByObject>("GetModelDataByObject", "obj")
        .function<&Self::GetSceneKeyByObject>("GetSceneKeyByObject", "obj")
        .function<&Self::GetModelDataCount>("GetModelDataCount")
        .function<&Self::GetHitEntitysByScreenPos>("GetHitEntitysByScreenPos", "pos, layers")
        .function<&Self::LinkSceneObject2Model>("LinkSceneObject2Model", "obj, id")
        .function<&Self::UnLinkSceneObject2Model>("UnLinkSceneObject2Model", "obj")
        .function<&Self::AddDelayCallBackModel>("AddDelayCallBackModel", "id")
        .function<&Self::OnUpdate>("OnUpdate")
        .function<&Self::OnLateUpdate>("OnLateUpdate")
        .function<[](Self&, EntityType etype, const std::string& path) {
            ObjectSpawn::SetDefaultDummyResPath(etype, path);
        }>("SetModelDefaultResPath", "etype, path")
        .function<[](Self&, EntityType etype, const std::string& path) {
            ObjectSpawn::SetResPath(etype, path);
        }>("SetModelResPath", "etype, path")
        .function<&Self::Init>("Init")
        .function<&Self::Clear>("Clear");
}

}  // namespace client
