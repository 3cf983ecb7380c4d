// `ModelData`: one model in the world, as scripts see it: a character, a mount, a weapon, an item.
//
//     hero:SetPosition(place)                        -- this and turns wait for the object
//     hero:SmoothDir(way)
//     hero:SetAnimation("walk", ModelData.WrapMode.Loop, ModelData.EAnimCrossFadeType.True, 0)
//     hero:Destroy()
//
// The registry creates it (`model_data_manager.h`). Its look picks a spawner and a template
// factory, whose tick hands it an object some frames later; until then it may show a dummy. Most
// operations need the real object, and without it do nothing, or warn. `Destroy` ends the object
// and leaves a new copy for the next model of that look. The record is reset and used again.
//
// Scripts run inside many calls here, and may destroy any model: hold a `ModelRef` across them.
// Each callback is called once at most. Main thread. Each theme below names its files.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/graphics/shading/property_block.h"
#include "engine/lua/values.h"
#include "engine/scene/transform.h"
#include "model/entity_type.h"
#include "model/instance.h"
#include "model/model_ref.h"
#include "model/state/circle_shadow.h"
#include "model/state/early_turns.h"
#include "model/state/head_light.h"
#include "model/state/model_materials.h"
#include "model/state/yaw.h"

namespace engine {
class AnimationClip;
class Outline;
class Shader;
}  // namespace engine

namespace client {

class AnimManager;
class AttachedFX;
struct AttachFxBuildInfo;
struct FxStickMode;
class GPUSkinningPlayer;
class HeadLookController;
class ModelEffects;
class ObjectSpawn;
class SpringBoneController;
struct SpringBoneControllerInfo;
class TemplateFactory;
class VisualPropertyInfo;
enum class AnimCBMode : int;
enum class AnimWrapMode : int;
enum class EAnimCrossFadeType : int;

class ModelData : public std::enable_shared_from_this<ModelData> {
public:
    using Vector3 = engine::Vector3;
    using Color = engine::Color;
    using LuaFunction = engine::LuaFunction;
    using Materials = ModelMaterials::Materials;

    ModelData();
    ~ModelData();

    // None until the model gets its first effect (`model_effects.h`).
    std::shared_ptr<ModelEffects> effects;

    // ---- Life: data/life.cpp, and its end in data/teardown.cpp ----

    int GetId() const { return life_.mId; }
    int GetSceneKey() const { return life_.mSceneKey; }
    EntityType GetEntityType() const { return life_.mEntityType; }
    bool IsPlayer() const;
    bool alive() const { return life_.stage == Stage::kAlive; }  // until `Destroy` begins

    const std::shared_ptr<VisualPropertyInfo>& GetVPI() const { return life_.mVisualInfo; }
    std::string GetVisualInfo() const;  // a few words for the log
    const std::shared_ptr<ObjectSpawn>& spawner() const { return life_.mObjectSpawn; }
    TemplateFactory* GetTemplateFactory();

    bool IsUsingDummy() const;
    void UseBackNormalRes(LuaFunction callBack);  // only while it is

    // The callback counts as part of the change, so it can't start the next. What hangs on the
    // model and what it hangs on stay, also with another skeleton, if that has bones of the same
    // names. False, and no callback, while another change goes on, before the model is there, for a
    // look without parts, and for a model that didn't come with several. True, and no
    // callback, when files are missing: then all stays as it was, and the next change can begin.
    //
    // One that names what has to be downloaded waits for that, and holds up no other, unless only
    // its pictures are missing. Newer ones take what they name out of it; when nothing is left of
    // it, its callback comes with theirs.
    bool ChangeElement(std::shared_ptr<VisualPropertyInfo> vpi, LuaFunction callBack);
    void OnChangeElementFailed();  // the callback is dropped unheard
    bool HaveChangedFashion() const { return life_.mHaveChangedFashion; }

    // Whatever model it carries is set down first. One whose parts were changed, or whose own
    // materials were, leaves no copy.
    void Destroy(bool cacheInstance = true);

    // For the registry and the factories.
    void SetInitData(int id, int sceneKey, EntityType eType, LuaFunction sucCallBack,
                     std::shared_ptr<VisualPropertyInfo> vpi, bool useDummyRes,
                     LuaFunction dummyResSucCallBack);
    void CreateWithConfig();
    void Update();
    void DoSucCallBack();
    bool ending() const { return life_.stage == Stage::kEnding; }
    void Reset();

    // ---- Its object: data/object.cpp. Null where there is no such thing ----

    Instance& GetInstance() { return mInstance; }
    bool IsInstanceObjValid() const { return life_.shown == Shown::kReal && !mInstance.Empty(); }
    bool IsSkinRenderValid() { return skin() != nullptr; }
    bool IsGPUSkinPlayerValid() { return gpu_player() != nullptr; }
    GPUSkinningPlayer* gpu_player();

    engine::SceneObject* GetInstanceObj() const;         // the real one
    engine::SceneObject* GetInstanceObjNoCheck() const;  // or the dummy
    engine::SceneObject* GetRootObj() const;             // the mount's while it rides
    engine::Transform* GetTransform() const { return mInstance.GetTransform(); }
    engine::Transform* GetBoneByName(std::string_view boneName);
    // The skinned renderer; without one the mesh renderers, or the only one of them.
    std::vector<engine::Ref<engine::Renderer>> GetMeshRenders();
    engine::Renderer* GetSingleRender();

    // New objects, which are the caller's. The raw one is the template's, unless parts were
    // changed.
    engine::SceneObject* GetCurrentSceneObjectCopy() const;
    engine::SceneObject* GetRawSceneObjectCopy(bool& isRealRaw) const;

    void SetLayer(int layer);       // of the object itself
    void SetHideObject(bool hide);  // with all that shows because of it
    bool hidden() const { return placement_.mIsHided; }
    void SetCastRecevieShadow(bool receiveShaodw, int castShadow);
    void SetSkinMeshRenderAlwaysUpdate(bool flag);
    void SetSkinMeshRenderQuality(int quality);
    void SetSkinMeshRenderBounds(Vector3 center, Vector3 size);
    int GetSkinQuality() const;

    void SetBoundsCenter(Vector3 center);  // of its collider
    void SetBoundsSize(Vector3 size);
    float GetModelHeight();

    // One that is there already is switched on, or with `removeOld` ends with this frame.
    engine::Component* AddComponent(std::string_view name, bool removeOld);
    void AddRigidBodyComponent();
    void ChangeToPhysicWorld() { set_falling(true); }
    void ChangeToNormalWorld() { set_falling(false); }

    // ---- Placement: data/placement.cpp. A rider moves and turns its mount ----

    Vector3 GetPosition() const { return placement_.mPosition; }
    void SetPosition(Vector3 newPos);
    void SetPosition(float x, float y, float z) { SetPosition({x, y, -z}); }  // the map's z
    void SetPositionByDistance(Vector3 distance) { SetPosition(GetPosition() + distance); }
    void SetLocalPosition(float x, float y, float z);
    Vector3 GetMountSceneObjectPosition() const;

    void SmoothDir(Vector3 destDir) { placement_.yaw.want(destDir); }
    void SmoothDir(float wantOrg) { placement_.yaw.want(wantOrg); }
    void SetSmoothRotateSpeed(float speed) { placement_.yaw.mRoSpeed = speed; }
    void ImmediateDir(Vector3 destDir);
    // Turns by its whole yaw. An object that has just come has taken that over, so there the first
    // such turn is left out.
    void RefreshDir();
    // For a mount: the smooth turns of its rider turn the rider alone.
    void SetFlyMountModel(bool flyModel) { placement_.mIsFlyMountModel = flyModel; }

    // These turn the object and leave the yaw as it is.
    void SetRotate(Vector3 axis, float angle, engine::Transform::Space relativeTo);
    void SetRotateZ(float angle);  // about the world's up axis
    void SetRotateByEuler(Vector3 angle);
    void SetLocalRotate(Vector3 angle);  // always its own

    Vector3 GetForwardDir() const;
    Vector3 GetUpDir() const;
    Vector3 GetRightDir() const;
    Vector3 GetWantedEulerAngle() const;  // once its turn is done
    Vector3 GetWantedEulerAngleWithoutAdjustAngle() const;

    void SetScale(float s);  // times the scale that the object came with
    void SetOriginalScale(Vector3 scale);

    // ---- Animation: data/animation.cpp, by `anim/anim_manager.h` ----

    bool SetAnimation2(const std::string& animName, AnimWrapMode wrapMode, EAnimCrossFadeType type,
                       float startTime, float fadeTime, std::optional<int> layer = {});
    bool SetAnimation(const std::string& animName, AnimWrapMode wrapMode, EAnimCrossFadeType type,
                      float startTime, std::optional<int> layer = {});
    void PlayAnimation(const std::string& animName);
    void SetAnimateCrossFade(const std::string& anim_name, float length);
    // Played once when the real object arrives, in place of "stat".
    void SetBornAnimName(const std::string& name) { life_.mBornAnimName = name; }
    void RestoreCurAnimation();
    void PauseAnimation();
    void ResumeAnimation();
    void SetAnimationSpeed(float speed);

    std::string GetCurrentAnimationName() const;
    float GetCurrentAnimationNormalizedTime();
    bool IsInAnimationPlayingState(const std::string& animName) const;
    float GetAnimateLength(const std::string& anim_name);
    engine::AnimationClip* GetRawAnimationClip(const std::string& animName);
    bool GetAllAnimationLoadCompleted();

    // At `time`, from 0 to 1, of that animation. Gives the key to unregister it with.
    std::optional<std::string> RegisterAnimCallback(const std::string& anim_name,
                                                    LuaFunction callback, AnimCBMode mode,
                                                    float time,
                                                    std::optional<bool> removeOldEvent = {});
    bool UnRegisterAnimCallback(const std::string& key);
    void OnAnimationChanged();  // for the animation manager

    // ---- Materials: data/materials.cpp ----
    //
    // Single values go into a property block. Shaders, transparency, tiling and keywords need
    // copies of the materials, which are made once. `SetNormalEffect` undoes both. Other parts and
    // another material leave the values and the transparency.

    void ChangeMaterialFloat(engine::Property property, float value);
    void ChangeMaterialColor(engine::Property property, Color value);
    void ChangeMaterialVector(engine::Property property, engine::Vector4 value);
    void ChangeMaterialTexture(engine::Property property, engine::Texture* value);
    void ChangeMaterialShader(engine::Shader* shader);
    // Between 0 and 1: stealth, in which a "_Color" with a full alpha or that same one leaves the
    // figure. Any other fades it, and so does each one after a 0.
    void ChangeMaterialAlpha(float value);
    void ChangeMaterialTextureArg(engine::Property property, engine::Vector2 scale,
                                  engine::Vector2 offset);
    void EnableMaterialKeyword(std::string_view keyword, bool isEnable);
    void ChangeMaterial(const std::string& materialAsset);  // of a model with one skinned part
    void SetNormalEffect();
    void ResetGPUSkinModelMaterial();

    bool MaterialHasProperty(engine::Property property);
    Materials GetCurrentMaterials();
    // These make the copies first.
    Materials GetCopyMaterials();
    std::string GetCurrentShaderName();
    std::optional<Materials> GetMaterials();
    std::optional<Materials> GetAllElementMat();
    engine::Material* GetPartElementMat(std::string_view keyName);

    void TrySaveRawMats();
    void SetCurrentMaterials(Materials mats);  // the model's from now on: they end as its copies do
    void ClearCurrentMats() { materials_.copies.destroy_current(); }
    void restore_own_look();  // on other materials, as scripts have made it
    engine::PropertyBlock& GetRenderPropertyBlock();
    void SetRenderPropertyBlock();  // shows what was changed in it

    // For effects, which leave the look as scripts have made it. A cover is a set of copies that
    // show on top of it (`state/model_materials.h`); a value in the property block goes before the
    // one that scripts have set, until it is withdrawn.
    Materials cover_materials();
    void uncover_materials(const Materials& cover);
    const engine::PropertyBlock& own_values() const { return materials_.own_values; }
    void withdraw_value(engine::Property property);

    // ---- Attachments: data/attachments.cpp ----

    // False, with a warning, also when it would come to carry itself.
    bool BindMount(ModelData* mount, Vector3 offset, std::string_view boneName = "Ride");
    void UnBindMount();
    bool BindModel(const FxStickMode* mode, ModelData* model);  // this one to a bone of that one
    void UnBindModel();  // back to the bone that it came from, else free
    bool AttachObject(const FxStickMode* mode, engine::SceneObject* go);

    void ConstantHighLightOn(Color clr);
    void ConstantHighLightOff();
    void FlashHighLightOn(Color clr1, Color clr2, float freq);
    void FlashHighLightOff();

    void OpenHeadLight(float size, float intensity, float farClip, int ignoreLayers, Color color,
                       float aspect, Vector3 offset);
    void CloseHeadLight() { attachments_.head_light.close(); }

    bool OpenCircleShadow(bool flag);  // a dummy is enough
    void SetCircleShadowOffsetPosition(Vector3 offsetPosition);
    engine::Transform* GetCircleShadowObjTrans() const { return attachments_.shadow.transform(); }

    HeadLookController* AddHeadLookController(Vector3 targetPos);  // another with every call
    void RemoveHeadLookController();                               // the first

    // ---- Effects: effects/effects_of_model.cpp ----

    // Null when it can't stick as it is told to, and while all effects are hidden.
    std::shared_ptr<AttachedFX> AttachFx(const AttachFxBuildInfo* buildInfo);
    bool RemoveStaticFx(const AttachedFX* fx);  // or one of any other type
    void RemoveAnimFx();
    void RemoveAllAttachedFX();
    void HideAllAttachedFx(bool hide);
    static void describe_effects(engine::Describe<ModelData>& c);

    // ---- Effects on its own body: effects/model/switches.cpp ----
    //
    // Each needs the real object and ends with it. Asked for again, it starts anew, and the earlier
    // callback is never called.

    void OpenWeaponTrail();  // behind 1.2 units along the z of the bone "Bip_Prop1"
    void CloseWeaponTrail();

    // These need one renderer, and are silent without. A baked figure has the blinks alone.
    void SetBlinkEffect(float duration, float toIntensity);
    void SetBlinkEffectUseCustomFrame();
    void SetBlinkEffectRimLight(float duration, float rimPower, Color srcColor, Color dstColor);
    void SetBackEmissionEffect(float duration, float startV, float highV, float sharpenWeight,
                               Color eColor);

    // These need a skinned one, and warn. A baked figure can fade out and dissolve too.
    void OpenFlashEffect(Color srcClr, Color dstClr, float frequency);
    void CloseFlashEffect();
    void SetFadeOutEffect(float beginAlpha, float endAlpha, float duration, LuaFunction callBack);
    void SetWaveFadeEffect(float wavePower, float waveFreq, float duration, LuaFunction callBack);
    void SetDynamicDissloveEffect(float speed, float startValue, float endValue,
                                  engine::Vector4 zeroPos, const std::string& matBundlePath,
                                  LuaFunction callBack);

    void OpenMotionGhost(bool useSoulModel, Color color, float sampleTime, float maxCount,
                         float closeDelay);
    void CloseMotionGhost();
    void OpenSkillGhost(float alpha, int maxCount, float lifeTime, float fadeOutTime,
                        float intervalTime, float intervalDis);

    using Text = const std::optional<std::string>&;
    void OpenGenGuSystem(Text boneNameStr, Text unactiveFx, Text activeFx, Text prepareFx,
                         Text lightFx, Text lineFx, float lineWidth, int level, int maxLevel);
    void LightenByLevel(int level);
    void CloseGenGuSystem();
    static void describe_switches(engine::Describe<ModelData>& c);

    // ---- Spring bones: data/attachments.cpp ----
    //
    // By the names of parts. Each new object gets those of the look.

    void AddSpringBoneControllers(const std::string& partName,
                                  const SpringBoneControllerInfo* bInfo, int quality);
    void RemoveSpringBoneController(const std::string& partName);
    void RemoveAllSpringBoneController();
    void SetSpringBoneEnable(bool value);
    void SetSpringBoneQuality(int quality);
    void SetUseSpringBone(bool value) { spring_bones_.mUseSpringBone = value; }  // for the next

    static void describe(engine::Describe<ModelData>& c);

private:
    friend class ModelRef;

    enum class Stage { kNone, kAlive, kEnding };
    enum class Shown { kNothing, kDummy, kReal };
    struct PartChange {
        std::vector<LuaFunction> callbacks;  // also of those that it has taken the place of
        std::shared_ptr<VisualPropertyInfo> spring_bones_before;
    };
    struct WaitingChange {
        std::shared_ptr<VisualPropertyInfo> look;  // its own, since others take parts out of it
        std::vector<LuaFunction> callbacks;
        std::shared_ptr<std::set<std::string>> missing;
    };
    struct Life {
        Stage stage = Stage::kNone;
        int mId = -1, mSceneKey = 0;
        EntityType mEntityType = EntityType::Invalid;
        std::shared_ptr<VisualPropertyInfo> mVisualInfo;
        std::shared_ptr<ObjectSpawn> mObjectSpawn;
        std::string mTemplateKey;
        std::shared_ptr<TemplateFactory> mTemplateFactory;
        LuaFunction mSucCallBack, mDummyResSucCallBack, mUseBackSucCallBack;
        std::optional<PartChange> change;    // under way
        std::vector<WaitingChange> waiting;  // for downloads, the oldest first
        std::string mBornAnimName;
        Shown shown = Shown::kNothing;
        bool mUseDummyResInit = false;  // a dummy was asked for
        bool mHaveChangedFashion = false;
        std::size_t own_children = 0;  // that its dummy came with
    };
    struct Placement {
        Vector3 mPosition{0}, mOriginScale{1};
        float mDynScale = 1;
        Yaw yaw;
        EarlyTurns early;
        bool came_turned = false;  // by the yaw, for which nobody has asked since
        bool mIsHided = false, mIsFlyMountModel = false;
    };
    struct OwnMaterials {
        ModelMaterials copies;
        engine::PropertyBlock mMatPropertyBlock;
        engine::PropertyBlock own_values;           // that scripts have set
        std::optional<float> alpha;                 // likewise; none: it is as opaque as it came
        bool fades = false;                         // scripts do it: alpha follows their colours
        engine::Ref<engine::Material> see_through;  // of a baked figure
        bool mCanCacheInstance = true;
    };
    struct Attachments {
        bool mBindToMount = false;
        ModelRef mMountModel;
        engine::Ref<engine::Transform> mOldParent;
        std::optional<ModelRef> old_carrier;  // whose bone that was, if anybody's
        engine::Ref<engine::Outline> mHighlightgo;
        HeadLight head_light;
        CircleShadow shadow;
    };
    struct SpringBones {
        std::shared_ptr<VisualPropertyInfo> look;  // that describes them
        std::map<std::string, std::vector<engine::Ref<SpringBoneController>>> mSpBoneCtrlMap;
        bool mUseSpringBone = true;
    };

    void generate();
    void OnObjectCreated();
    void SetInstanceObject(bool notFromTemplate);
    void leave_old_object(engine::SceneObject& old, std::size_t own_children);
    void set_up_renderer();
    std::vector<LuaFunction> take_out_of_waiting(const VisualPropertyInfo& newer);
    void begin_waiting_change();
    bool begin_change(std::shared_ptr<VisualPropertyInfo> look, std::vector<LuaFunction> callbacks);
    void OnChangeElementComplete();

    void end(bool cacheInstance);
    void RemoveSceneObject(bool cacheInstance);

    engine::SkinnedMeshRenderer* skin();
    engine::Renderer* only_renderer();  // also of a dummy
    engine::Transform* real_transform() const;
    bool has_object_for(std::string_view operation) const;  // warns when it hasn't
    void AddBoxColliderComponent();
    void set_falling(bool falling);

    engine::Transform* turn_target() const;
    void turn_by_yaw();
    void UpdateDir();
    void RefreshFinalScale();
    void start_animation();

    template <typename Value>
    void change_value(engine::Property property, Value value);
    template <typename Change>
    void change_materials(Change change);
    void show_alpha(float value);
    GPUSkinningPlayer* player_behind(const engine::Renderer* renderer);
    Materials instances_of(engine::Renderer& renderer);
    void log_missing_raw_material(std::string_view what, engine::Renderer& renderer) const;

    bool can_hang_on(const engine::Transform& bone, std::string_view operation) const;
    void remember_parent();
    engine::Transform* take_old_parent();
    void set_down(engine::Transform* place);
    void stand_upright();
    void stand_alone();
    void step_down();
    static bool is_carried(const engine::Transform& object);
    void hang_where(const engine::Transform& old);
    static void set_down_carried(engine::Transform& below);
    void take_over_carried(const engine::Transform& old);
    void RemoveBindModel();
    engine::Outline* highlight();
    void take_over_highlight();
    void drop_attachments();
    void CheckAndAddSpBoneCtrls();
    template <typename Visit>
    void each_spring_controller(Visit visit);

    static void describe_placement(engine::Describe<ModelData>& c);
    static void describe_object(engine::Describe<ModelData>& c);
    static void describe_animation(engine::Describe<ModelData>& c);
    static void describe_materials(engine::Describe<ModelData>& c);
    static void describe_attachments(engine::Describe<ModelData>& c);

    std::uint32_t lives_ = 0;  // how many models this record has been
    Instance mInstance;
    const std::unique_ptr<AnimManager> mAnimationManager;

    // `Reset` replaces each of these with a fresh one.
    Life life_;
    Placement placement_;
    OwnMaterials materials_;
    Attachments attachments_;
    SpringBones spring_bones_;
};

}  // namespace client
