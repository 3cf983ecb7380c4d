// A model's road to its object, its change of parts, and its work in each frame.

#include <algorithm>
#include <ranges>

#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "model/anim/anim_manager.h"
#include "model/anim/gpu_skinning_player_component.h"
#include "model/model_data.h"
#include "model/model_data_manager.h"
#include "model/model_effects.h"
#include "model/model_hierarchy_manager.h"
#include "model/own_mesh.h"
#include "model/spawn/multi_skin_object_spawn.h"
#include "model/spawn/no_skin_object_spawn.h"
#include "model/spawn/prefab_objct_spawn.h"
#include "model/spawn/single_skin_object_spawn.h"
#include "model/spawn/visual_property_info.h"
#include "model/template_factory_manager.h"

namespace client {
namespace {

using engine::SceneObject;
using engine::Transform;
using Look = VisualPropertyInfo;

// One of the four ways to build a model.
struct Kind {
    std::string_view name;
    // A plain function pointer, so that the four spawner classes fit one field. `make` supplies a
    // function of this type for each of them.
    std::shared_ptr<ObjectSpawn> (*make_spawner)(int id, int sceneKey, EntityType type, bool dummy,
                                                 bool rapid);
    // This and `key` are pointers to members of the look: `generate` calls them on it without
    // knowing which kind it has.
    bool (Look::*valid)() const;
    std::string (Look::*key)() const;
};

template <typename Spawner>
std::shared_ptr<ObjectSpawn> make(int id, int sceneKey, EntityType type, bool dummy, bool rapid) {
    return std::make_shared<Spawner>(id, sceneKey, type, dummy, rapid);
}

// The order decides. A prefab name wins over everything else, and several parts win over a missing
// animation: three parts without an animation make a "MultiSkinObject", one part without it a
// "NoSkinObject". `SetInitData` picks the spawner by this and `generate` asks again, so the look
// must give the same answer both times.
Kind kind_of(const Look& look) {
    if (!look.prefabName().empty()) {
        return {"prefabObject", make<PrefabObjctSpawn>, &Look::CheckIsValidPrefab,
                &Look::GetPrefabTemplateKey};
    }
    if (look.partCount() > 1) {
        return {"MultiSkinObject", make<MultiSkinObjectSpawn>, &Look::CheckIsValidMultiSkin,
                &Look::GetMultiSkinTemplateKey};
    }
    if (look.animName().empty()) {
        return {"NoSkinObject", make<NoSkinObjectSpawn>, &Look::CheckIsValidNoSkin,
                &Look::GetNoSkinTemplateKey};
    }
    return {"SingleSkinObject", make<SingleSkinObjectSpawn>, &Look::CheckIsValidSingleSkin,
            &Look::GetSingleSkinTemplateKey};
}

// -1 until the scripts have named the layers.
int layer_of(EntityType type) {
    using enum EntityType;
    if (type == MainRole) return CommonConst::UserLayer;
    const bool of_players = type == OtherRole || type == Pet || type == Wing || type == Sprite;
    return of_players ? CommonConst::PlayerLayer : CommonConst::DefaultLayer;
}

bool is_bone(const std::string& name) {
    constexpr std::string_view kPrefix = "bip_";
    // The second character is taken as unsigned, since `std::tolower` is undefined for negative
    // values other than EOF.
    const auto same = [](char lower, unsigned char any) { return lower == std::tolower(any); };
    // The lengths count as well: "Bip_Head" is cut to "Bip_" and matches in any case, while a name
    // of "bip" is too short. Names listed in `ModelBindBone` are bones whatever their beginning.
    return std::ranges::equal(kPrefix, std::string_view(name).substr(0, kPrefix.size()), same) ||
           std::ranges::count(CommonConst::ModelBindBone, name) > 0;
}

// Its own children come before those that were hung on it.
void GraftOldObjectChild(const Transform& old, std::size_t own, Transform& to) {
    // Copied, because moving a child changes the list that is being walked.
    const std::vector children = old.children();
    // With `own` at 3 and five children, the last two are candidates. A real object passes 0, so
    // for it the test by name alone separates its bones from what was hung on it.
    for (Transform* child : children | std::views::drop(own)) {
        if (!is_bone(child->name())) child->set_parent(&to, false);
    }
}

// Taken out first: it may destroy its model, and create another in the same record.
void call_once(engine::LuaFunction& callback) { std::exchange(callback, {}).call(); }

}  // namespace

// The manager is made together with the record, so the animation functions can use it before any
// object exists.
ModelData::ModelData() : mAnimationManager(std::make_unique<AnimManager>()) {}
ModelData::~ModelData() = default;

bool ModelData::IsPlayer() const {
    return GetEntityType() == EntityType::MainRole || GetEntityType() == EntityType::OtherRole;
}

std::string ModelData::GetVisualInfo() const {
    return GetVPI() ? GetVPI()->GetInfo() : "VisualInfo is Null";
}

TemplateFactory* ModelData::GetTemplateFactory() {
    // Looked up once by the template key and then held. A model created as a dummy reaches this
    // with no factory set by `generate`.
    if (!life_.mTemplateFactory) {
        life_.mTemplateFactory =
            TemplateFactoryManager::GetInstance().GetTemplateFactory(life_.mTemplateKey);
    }
    return life_.mTemplateFactory.get();
}

bool ModelData::IsUsingDummy() const { return spawner() && spawner()->IsUsingDummy(); }

// Begins a life in a record that may have served another model before. All fields must be filled
// before `generate`, which reads them.
void ModelData::SetInitData(int id, int sceneKey, EntityType eType, LuaFunction sucCallBack,
                            std::shared_ptr<Look> vpi, bool useDummyRes,
                            LuaFunction dummyResSucCallBack) {
    ++lives_;
    life_.stage = Stage::kAlive;
    life_.mId = id;
    life_.mSceneKey = sceneKey;
    life_.mEntityType = eType;
    life_.mSucCallBack = std::move(sucCallBack);
    life_.mDummyResSucCallBack = std::move(dummyResSucCallBack);
    life_.mUseDummyResInit = useDummyRes;
    // The spawner is chosen from the look before the look is moved away below.
    life_.mObjectSpawn =
        kind_of(*vpi).make_spawner(id, sceneKey, eType, useDummyRes, vpi->getRapidCreate());
    // Both start as the same look. A change of parts later puts another one in
    // `spring_bones_.look` and goes back to the former if it fails.
    spring_bones_.look = life_.mVisualInfo = std::move(vpi);
    generate();
}

void ModelData::UseBackNormalRes(LuaFunction callBack) {
    // If the model shows no dummy by its spawner's word, the callback is dropped without being
    // called.
    if (!alive() || !IsUsingDummy()) return;
    life_.mUseBackSucCallBack = std::move(callBack);
    // Cleared before `generate`, which reads it to decide whether a template factory is needed.
    spawner()->SetUsingDummy(false);
    generate();
}

// Checks the look, names the template and starts the load, or leaves the start to a later
// `CreateWithConfig`. The same path serves the first creation and the step from a dummy to the
// real thing.
void ModelData::generate() {
    // Look and spawner are held locally, so both last through the calls below.
    const std::shared_ptr<Look> look = GetVPI();
    const std::shared_ptr<ObjectSpawn> spawn = spawner();
    const Kind kind = kind_of(*look);
    // An invalid look ends the matter here: nothing is loaded, and no callback is called.
    if (!(*look.*kind.valid)()) {
        return VLog::LogWarningOrError(
            "Create {0} failed:invalid VisualPropertyInfo sceneKey = {1}", kind.name,
            GetSceneKey());
    }
    // Registered before the load starts, so that one which completes at once is heard too. The
    // model may end before its load does, hence the reference.
    spawn->RegisterLoadCompleteEvent([self = ModelRef(this)] {
        if (self) self->OnObjectCreated();
    });
    spawn->take_names_of(*look);
    life_.mTemplateKey = spawn->kept_name((*look.*kind.key)());
    if (!spawn->IsUsingDummy()) {
        life_.mTemplateFactory =
            TemplateFactoryManager::GetInstance().CreateTemplateFactory(life_.mTemplateKey);
    }
    spawn->SetTemplateKey(life_.mTemplateKey);
    // The order of the test matters: for a dummy no factory has been made above, and `join` isn't
    // reached. When `join` answers false, the load isn't started here, and `CreateWithConfig` can
    // do it later.
    if (spawn->IsUsingDummy() || life_.mTemplateFactory->join(GetId())) {
        spawn->CreateWithConfig(*look);
    }
}

// Also when it shows a dummy since a load of its own has failed.
void ModelData::CreateWithConfig() {
    const std::shared_ptr<Look> look = GetVPI();
    const std::shared_ptr<ObjectSpawn> spawn = spawner();
    spawn->SetUsingDummy(false);
    spawn->CreateWithConfig(*look);
}

void ModelData::OnObjectCreated() {
    // Two safeguards with different tasks: `kept` holds the record's memory until the function
    // returns, while `self` tells whether the model in it still lives.
    const auto kept = shared_from_this();
    const ModelRef self = this;
    try {
        SetInstanceObject(false);
    } catch (const std::exception& error) {
        // After a failure `shown` keeps its former value and no callback is called.
        return VLog::LogWarning("Error:ModelData OnObjectCreated: {0}, {1}, {2}", error.what(),
                                GetSceneKey(), GetVisualInfo());
    }
    if (!self) return;

    // Has to be read before `shown` is overwritten.
    const bool first = life_.shown == Shown::kNothing;
    life_.shown = IsUsingDummy() ? Shown::kDummy : Shown::kReal;
    // A real object queues the model for its success callback and calls the one of
    // `UseBackNormalRes` at once. A first dummy that was asked for counts as success too. Any
    // other dummy, as one shown after a failed load, goes to the dummy's own callback.
    if (life_.shown == Shown::kReal) {
        ModelDataManager::Instance().AddDelayCallBackModel(GetId());
        call_once(life_.mUseBackSucCallBack);  // also when the dummy wasn't asked for
    } else if (first && life_.mUseDummyResInit) {
        ModelDataManager::Instance().AddDelayCallBackModel(GetId());
    } else {
        call_once(life_.mDummyResSucCallBack);
    }
}

void ModelData::DoSucCallBack() {
    const auto kept = shared_from_this();
    // While nothing is shown the callback is kept. Once called it is empty, so a model queued for
    // its dummy and again for its real object reports success a single time.
    if (life_.shown != Shown::kNothing) call_once(life_.mSucCallBack);
}

// Scripts may run wherever an object is switched on or off, and where effects are told.
void ModelData::SetInstanceObject(bool notFromTemplate) {
    const ModelRef self = this;
    // The copy holds the spawner while it generates, even if the model ends during that call. In
    // this case the new object belongs to nobody, and the next line destroys it.
    SceneObject* const object = std::shared_ptr(spawner())->Generate(notFromTemplate);
    if (!self) return destroy(object);
    if (!object) {
        return VLog::LogWarningOrError("Create ModelData Failed, instanceObject is Null. {0}",
                                       GetVisualInfo());
    }
    // The spawner may hand back the object already in use; tearing it down below would then
    // destroy what is shown.
    if (object == mInstance.InstanceObject()) return;

    ModelDataManager& models = ModelDataManager::Instance();
    // From here to `UnCast` the old object is still the current one, which these steps depend on:
    // they find its bones, its id and its renderer through `mInstance`.
    RemoveBindModel();
    materials_.copies.end();
    models.leave_object(mInstance.object_id());
    destroy(own_mesh(mInstance.Renderer(), kChangedMeshEnding));
    SceneObject* const old = mInstance.UnCast();
    // The layer of a real object carries over, as it may have been set since. After a dummy, or at
    // the first object, the entity type decides.
    const int layer = old && life_.shown == Shown::kReal ? old->layer() : layer_of(GetEntityType());
    // Yields the old object's count while storing the new one. For a dummy the children are
    // counted now, before anything can be hung on it; a real object gets 0.
    const std::size_t own = std::exchange(
        life_.own_children, IsUsingDummy() ? object->transform().children().size() : 0);

    mInstance.Cast(object, false);
    ModelHierarchyManager::Instance().AddToInstanceRoot(object);
    models.take_object(*object, GetId());
    AddBoxColliderComponent();  // it measures in the world, so before the model turns and grows
    // True for the first real object of this life, also when a dummy stood before it. Later
    // exchanges skip this.
    if (!IsUsingDummy() && life_.shown != Shown::kReal) {
        placement_.early.hand_over(object->transform());
        placement_.came_turned = placement_.yaw.current() != 0;
    }
    // Taken before `RefreshFinalScale`, so that the origin is the object's scale as it came and
    // not one already worked on.
    placement_.mOriginScale = object->transform().local_scale();
    RefreshFinalScale();
    // A carried object takes over parent and local pose and isn't sent to its recorded position.
    // For a free one, a position of exactly zero isn't applied.
    if (old && is_carried(old->transform())) {
        hang_where(old->transform());
    } else if (GetPosition() != Vector3(0)) {
        SetPosition(GetPosition());
    }
    if (auto* baked = mInstance.ObjPlayerComponent()) baked->SetSkinQuality(GetSkinQuality());
    mAnimationManager->OnInit(this);
    set_up_renderer();

    // The steps above may have ended the model, so it is asked for again from here on. A dummy
    // gets neither the layer nor an animation.
    if (self && !IsUsingDummy()) {
        // A negative layer means that none has been named yet; the object then keeps its own.
        if (layer >= 0) object->set_layer(layer);
        start_animation();
    }
    if (self) CheckAndAddSpBoneCtrls();
    if (self && old) return leave_old_object(*old, own);
    // The model has ended on the way, so nobody will take over what the old object carries. Its
    // riders are set down before it goes.
    if (old) set_down_carried(old->transform());
    destroy(old);
}

// Last, so that nothing which moves over is taken for a part of the new object.
void ModelData::leave_old_object(SceneObject& old, std::size_t own_children) {
    // Given up first, but used until the end of the function: `destroy` must leave the object in
    // existence that long. However the steps below turn out, the old object won't be left behind.
    destroy(&old);
    take_over_highlight();
    const ModelRef self = this;
    take_over_carried(old.transform());
    // The transform is null if the model has lost its object meanwhile. This step moves what isn't
    // a bone; carried models with a matching bone have moved already, and those still left are set
    // down next.
    if (Transform* own = GetTransform()) GraftOldObjectChild(old.transform(), own_children, *own);
    set_down_carried(old.transform());
    // Switched off by hand, since the destroyed object still exists at this point and would
    // otherwise be seen beside the new one.
    old.set_active(false);
    if (const auto told = effects; self && told) told->object_changed();
}

void ModelData::Update() {
    if (!alive() || life_.shown == Shown::kNothing) return;
    if (effects) {
        // The copy keeps the effects in existence while they update. They may end the model, so it
        // is asked once more before the rest of the frame's work.
        std::shared_ptr(effects)->update();
        if (!alive()) return;
    }
    UpdateDir();
    mAnimationManager->Update();
    begin_waiting_change();
}

// Replaces parts of a model that shows its real object. The change begins at once if its resources
// are there; otherwise it waits, and `Update` begins it later. When a change is refused, its
// callback isn't called.
bool ModelData::ChangeElement(std::shared_ptr<Look> vpi, LuaFunction callBack) {
    const auto refuse = [](const auto&... why) {
        VLog::LogWarningOrError(why...);
        return false;
    };
    // Both are asked because they can differ: after `UseBackNormalRes` the spawner no longer
    // counts as a dummy, while the dummy is still shown.
    if (life_.shown != Shown::kReal || IsUsingDummy()) {
        return refuse(
            "Model resources not load complete yet, can't start changeElement!!!, scenekey={0}, "
            "mCreateSucced = {1}, IsUsingDummy= {2}, mUseDummyResInit={3}",
            GetSceneKey(), life_.shown != Shown::kNothing, IsUsingDummy(), life_.mUseDummyResInit);
    }
    if (life_.change) {
        return refuse(
            "The previous changeElement not finish yet, can't start another changeElement!!!, "
            "scenekey={0}",
            GetSceneKey());
    }
    if (!vpi || !vpi->CheckIsValidChangeElementVPI()) {
        return refuse(
            "ChangeElement failed:invalid VisualPropertyInfo, scenekey={0}, templateKey = {1}",
            GetSceneKey(), life_.mTemplateKey);
    }
    // Older changes that wait give way to the newer look first. Callbacks of those with nothing
    // left are called together with the new one, and before it.
    std::vector<LuaFunction> callbacks = take_out_of_waiting(*vpi);
    callbacks.push_back(std::move(callBack));
    const auto missing = spawner()->fetch_missing(*vpi);
    if (missing->empty()) return begin_change(std::move(vpi), std::move(callbacks));
    // Keeps a copy of the look, since a later change may take parts out of it and the caller's own
    // must not shrink. The list of missing names is shared, and the change is ready once it is
    // empty.
    life_.waiting.push_back({std::make_shared<Look>(*vpi), std::move(callbacks), missing});
    return true;
}

// Gives the callbacks of those that have nothing left.
std::vector<engine::LuaFunction> ModelData::take_out_of_waiting(const Look& newer) {
    std::vector<LuaFunction> callbacks;
    for (WaitingChange& older : life_.waiting) {
        older.look->leave_to(newer);
        // Names that the reduced look no longer uses are struck from the list, so the older change
        // doesn't wait for resources it has given up.
        std::erase_if(*older.missing, [names = older.look->resources()](const std::string& name) {
            return !names.contains(name);
        });
        if (older.look->is_empty()) {
            std::ranges::copy(older.callbacks, std::back_inserter(callbacks));
        }
    }
    std::erase_if(life_.waiting, [](const WaitingChange& older) { return older.look->is_empty(); });
    return callbacks;
}

void ModelData::begin_waiting_change() {
    if (life_.change) return;
    // Takes the first change that misses nothing, not simply the first: if the older of two still
    // waits for a resource, the newer one passes it. At most one begins in a frame.
    const auto next = std::ranges::find_if(
        life_.waiting, [](const WaitingChange& change) { return change.missing->empty(); });
    if (next == life_.waiting.end()) return;
    // Moved out and erased before it begins, because beginning it may run callbacks that alter the
    // list and make `next` invalid.
    WaitingChange change = std::move(*next);
    life_.waiting.erase(next);
    begin_change(std::move(change.look), std::move(change.callbacks));
}

bool ModelData::begin_change(std::shared_ptr<Look> vpi, std::vector<LuaFunction> callbacks) {
    // The new look's spring bones count from now on, and the former look is stored with the change
    // so that it can be put back.
    life_.change = PartChange{std::move(callbacks), std::exchange(spring_bones_.look, vpi)};
    const std::shared_ptr<ObjectSpawn> spawn = spawner();
    // Registered before the spawner starts, so a change that completes within the call is noticed
    // too.
    spawn->RegisterPartCompleteEvent([self = ModelRef(this)] {
        if (self) self->OnChangeElementComplete();
    });
    try {
        if (spawn->ChangeElement(*vpi)) return true;
        // The spawner refused, so its event is taken back before the change is undone.
        spawn->RegisterPartCompleteEvent(nullptr);
        OnChangeElementFailed();
        VLog::LogWarning(
            "ChangeElement: only a model of several parts changes them, sceneKey = {0}, {1}",
            GetSceneKey(), GetVisualInfo());
        return false;
    } catch (const std::exception& error) {
        VLog::LogWarning("Error: ModelData ChangeElement failed: error = {0}, info={1}",
                         error.what(), vpi->GetInfo());
    }
    return true;
}

void ModelData::OnChangeElementFailed() {
    // Taking the change out makes a second call harmless: it finds nothing and leaves the spring
    // bones alone.
    if (const auto change = std::exchange(life_.change, std::nullopt)) {
        spring_bones_.look = change->spring_bones_before;
    }
}

void ModelData::OnChangeElementComplete() {
    // An event that comes when no change is under way is ignored.
    if (!life_.change) return;
    const auto kept = shared_from_this();
    const ModelRef self = this;
    life_.mHaveChangedFashion = true;
    SceneObject* const object = mInstance.InstanceObject();
    // If the spawner works on the very object that is shown, the parts are combined within it.
    // Otherwise a new object replaces the old one through `SetInstanceObject`.
    const bool in_place = object && object == spawner()->GetObject();
    bool changed;
    if (in_place) {
        materials_.copies.end();
        changed = spawner()->CombineSceneObject(object, true);
    } else {
        SetInstanceObject(true);
        changed = self && mInstance.InstanceObject() != object;
        // A carried object has received its pose from the old one in `hang_where`, and turning it
        // would spoil that.
        if (changed && !is_carried(*GetTransform())) turn_by_yaw();
    }
    if (!self) return;
    restore_own_look();
    if (!changed) spring_bones_.look = life_.change->spring_bones_before;
    // Copied because a callback may end the model, and the change with its list along with it.
    const std::vector callbacks = life_.change->callbacks;
    for (const LuaFunction& callback : callbacks) {
        callback.call();
        if (!self) return;
    }
    // Cleared after the callbacks, so `ChangeElement` called from one of them is still refused as
    // long as this change isn't finished.
    life_.change.reset();
    // The other way has already done this within `SetInstanceObject`.
    if (in_place) CheckAndAddSpBoneCtrls();
}

void ModelData::describe(engine::Describe<ModelData>& c) {
    using Self = ModelData;
    using enum EntityType;
    // A script that leaves the argument out gets true.
    c.function<[](Self& self, std::optional<bool> cacheInstance) {
         self.Destroy(cacheInstance.value_or(true));
     }>("Destroy", "cacheInstance")
        .function<&Self::GetId>("GetId")
        .function<&Self::GetSceneKey>("GetSceneKey")
        .function<&Self::GetEntityType>("GetEntityType")
        .function<&Self::IsUsingDummy>("IsUsingDummy")
        .function<&Self::UseBackNormalRes>("UseBackNormalRes", "callBack()")
        .function<&Self::ChangeElement>("ChangeElement", "vpi, callBack()")
        .function<&Self::HaveChangedFashion>("HaveChangedFashion")
        .enumeration<EntityType>("EntityType", {{"Invalid", Invalid},
                                                {"MainRole", MainRole},
                                                {"OtherRole", OtherRole},
                                                {"NPC", NPC},
                                                {"Monster", Monster},
                                                {"AnimItem", AnimItem},
                                                {"Item", Item},
                                                {"FX", FX},
                                                {"Weapon", Weapon},
                                                {"Mount", Mount},
                                                {"Pet", Pet},
                                                {"Wing", Wing},
                                                {"Sprite", Sprite},
                                                {"Soldier", Soldier},
                                                {"Unknown", Unknown}});
    // These functions add their own parts to the same description, so a name given in one of them
    // is seen by scripts beside those above.
    describe_object(c);
    describe_placement(c);
    describe_animation(c);
    describe_materials(c);
    describe_attachments(c);
    describe_effects(c);
    describe_switches(c);
}

}  // namespace client
