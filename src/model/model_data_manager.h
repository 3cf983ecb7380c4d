// `ModelDataManager`: the registry of every model in the world.
//
//     local look = VisualPropertyInfo()
//     look:setBoneAndAnim("hero_bone", "hero_anim")
//     look:addPartElement("body", "hero_body", "hero_body_mat")
//     hero = ModelDataManager.Instance:CreateModelData(
//         7, ModelData.EntityType.MainRole, ready, look)
//
// The driver ticks it twice a frame: `OnUpdate` steps all models, `OnLateUpdate` tells scripts of
// those that have got their object. Models that are created or removed inside the first join and
// leave when it ends. The registry owns the records and uses them again: hold a `ModelRef`.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "core/singleton.h"
#include "engine/math.h"
#include "model/entity_type.h"

namespace engine {
class LuaFunction;
class SceneObject;
}  // namespace engine

namespace client {

class ModelData;
class VisualPropertyInfo;

class ModelDataManager : public Singleton<ModelDataManager> {
public:
    static constexpr int kNoSceneKey = -100100000;

    ModelDataManager();
    ~ModelDataManager();

    // `sucCallBack` is called once the model has its object, after all updates of that frame. With
    // `useDummyRes` that is a stand-in, at once, until `ModelData::UseBackNormalRes`. The other
    // callback tells that a stand-in is shown while a bundle is downloaded. Null without a look.
    ModelData* CreateModelData(int sceneKey, EntityType eType, engine::LuaFunction sucCallBack,
                               std::shared_ptr<VisualPropertyInfo> vpi, bool useDummyRes,
                               engine::LuaFunction dummyResSucCallBack);
    // The last step of `ModelData::Destroy`. False for an unknown id, and when it has to wait.
    bool RemoveModelData(int id);

    // Null for a model that was destroyed. The second also finds one that is yet to join.
    ModelData* GetModelData(int id) const;
    ModelData* find(int id) const;
    int GetModelDataCount() const { return static_cast<int>(mModelMap.size()); }
    int GetNextId();

    // Whose own object that is.
    void take_object(const engine::SceneObject& own, int id);
    void leave_object(std::uint32_t own_id);  // also after its end
    ModelData* owner(const engine::SceneObject& own) const;

    // Which model a tap on the object finds: its owner, unless scripts unlink it. Any other object
    // belongs to the first model that it was linked to.
    void LinkSceneObject2Model(engine::SceneObject* obj, int id);
    void UnLinkSceneObject2Model(engine::SceneObject* obj);
    ModelData* GetModelDataByObject(engine::SceneObject* obj) const;
    std::pair<bool, int> GetSceneKeyByObject(engine::SceneObject* obj) const;
    // The scene keys of the models under that point, nearest first, but for those on `layers`.
    std::vector<int> GetHitEntitysByScreenPos(engine::Vector3 pos,
                                              const std::vector<int>& layers) const;

    void AddDelayCallBackModel(int id) { mDelayCallBackModel.push_back(id); }
    void OnUpdate();
    void OnLateUpdate();

    // From the scripts' table "SkinQualityConfig": bones for a vertex, by the entity type's name.
    void ReadModelDataSkinQuality();
    int skin_quality(EntityType type) const;  // 1 for a type that it doesn't name

    // Who waits for a material's texture: a model, and its factory unless the key is empty. The
    // texture is reported under both names, joined. A report may run scripts.
    void AddAsyncTexture(const std::string& matName, const std::string& textureName, int id,
                         const std::string& templateKey);
    void AsyncTextureBack(const std::string& keyName);
    EntityType GetTextureUsedModelType(const std::string& keyName) const;
    void ClearAllAsyncMat() { mAsyncMaterialDic.clear(); }

    // Both forget the models without destroying them; the first also all else.
    void Init();
    void Clear();

    static void describe(engine::Describe<ModelDataManager>& c);

private:
    class Records;
    struct TextureWaiter {
        int id;
        std::string templateKey;
    };

    void use_default_skin_quality();

    std::unique_ptr<Records> mModelDataPool;
    std::unordered_map<int, std::shared_ptr<ModelData>> mModelMap;
    std::unordered_map<std::uint32_t, int> own_objects_, mObject2Model;
    std::vector<int> mDelayCallBackModel;
    std::unordered_map<std::string, std::vector<TextureWaiter>> mAsyncMaterialDic;
    std::map<std::string, int, std::less<>> mSkinQualityConfig;
    int mIdCount = 0;

    bool isUpdate = false;
    std::vector<std::pair<int, std::shared_ptr<ModelData>>> mDelayAddModelDataIDList;
    std::vector<int> mDelayRemoveModelDataIDList;
};

}  // namespace client
