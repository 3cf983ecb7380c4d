/*
 * Keeps a model's attached effects in three lists, by what ends them, and its effect components in
 * `parts_`. `ModelData::AttachFx` creates a record and puts it in a list; `UpdateAttachedFX` then
 * drives it until `remove` takes it out and hands it to `CAttachedFxManager`. The model's changes
 * of animation, object and visibility arrive through the `ModelEffects` overrides. The `ModelData`
 * operations at the end are what scripts call.
 */
#include "effects/effects_of_model.h"

#include <algorithm>
#include <ranges>

#include "effects/attached_fx.h"
#include "effects/manager/fx_manager.h"
#include "engine/object/describe.h"
#include "model/model_data.h"

namespace client {
namespace {

// An effect as a script holds it, which may have ended long ago.
struct ScriptFx {
    // Only compared with the records in the lists, never followed, so an effect that is no longer
    // there just isn't found.
    const AttachedFX* fx;
};

}  // namespace
}  // namespace client

template <>
struct engine::lua::Convert<client::ScriptFx> {
    static constexpr const char* kScriptType = "AttachedFX";
    static bool fits(lua_State* L, int index) {
        return fits_object(L, index, class_of<client::AttachedFX>());
    }
    static client::ScriptFx read(lua_State* L, int index) {
        if (!fits(L, index)) fail_type(L, index, class_of<client::AttachedFX>());
        return {pointer_in<client::AttachedFX>(ObjectTable::at(L, index))};
    }
};

namespace client {

// Null until `of` has made one. The cast relies on `model.effects` holding nothing but an
// `EffectsOfModel`.
EffectsOfModel* EffectsOfModel::find(const ModelData& model) {
    return static_cast<EffectsOfModel*>(model.effects.get());
}

EffectsOfModel& EffectsOfModel::of(ModelData& model) {
    if (!model.effects) model.effects = std::make_shared<EffectsOfModel>();
    return *find(model);
}

void EffectsOfModel::adopt(const Part& part) {
    // Components may end by themselves; dropping their entries here keeps the list from growing
    // with each new one.
    std::erase_if(parts_, [](const Part& known) { return !known.component; });
    parts_.push_back(part);
}

void EffectsOfModel::end_components() {
    // `parts_` is emptied before the first component is destroyed, so whatever that sets off can't
    // disturb this loop.
    for (const Part& part : std::exchange(parts_, {})) destroy_now(part.component.get());
}

void EffectsOfModel::object_changed() {
    end_components();
    each_attached([](AttachedFX& fx) { fx.leave_dummy(); });
}

void EffectsOfModel::end() {
    RemoveAllAttachedFX();
    end_components();
}

void EffectsOfModel::UpdateAttachedFX() {
    const auto update = [](AttachedFX& fx) { fx.Update(); };
    pass_.over(mAttachedFXListForCurrentAnim | std::views::reverse, update);
    pass_.over(mStaticFx | std::views::reverse, update);
    // Only these are checked for their end; the other two lists wait for a removal. The check
    // follows `Update`, so an effect that runs out in this update leaves in the same pass. Unlike
    // the explicit removals, it passes `giveBack` as false, so the record isn't returned for
    // another effect to use.
    pass_.over(mPlayOnceFx | std::views::reverse, [this](AttachedFX& fx) {
        fx.Update();
        if (fx.IsTimeOut() || fx.lost()) remove(mPlayOnceFx, &fx, false);
    });
}

void EffectsOfModel::hide(bool hidden) {
    for (const Part& part : parts_) {
        if (part.component && part.hide) part.hide(*part.component, hidden);
    }
    hide_attached(hidden);
}

void EffectsOfModel::hide_attached(bool hidden) {
    each_attached([hidden](AttachedFX& fx) { fx.SetHideObject(hidden); });
}

template <typename Visit>
void EffectsOfModel::each_attached(Visit visit) {
    for (const List* list : {&mAttachedFXListForCurrentAnim, &mPlayOnceFx, &mStaticFx}) {
        pass_.over(*list, visit);
    }
}

void EffectsOfModel::RemoveAllAttachedFX() {
    for (List* list : {&mAttachedFXListForCurrentAnim, &mPlayOnceFx, &mStaticFx}) remove_all(*list);
}

// Asks for the last entry anew each round instead of iterating, since `remove` erases from the
// list. An effect added meanwhile is ended as well.
void EffectsOfModel::remove_all(List& list) {
    while (!list.empty()) remove(list, list.back().get(), true);
}

bool EffectsOfModel::remove(List& list, const AttachedFX* fx, bool giveBack) {
    const auto found = std::ranges::find(list, fx, &std::shared_ptr<AttachedFX>::get);
    if (found == list.end()) return false;
    // The record is taken out of the list before it is destroyed, so code that runs during its end
    // no longer finds it there. This local pointer keeps it alive until then, even if the list was
    // its last owner.
    const std::shared_ptr<AttachedFX> record = std::move(*found);
    list.erase(found);
    CAttachedFxManager::Instance().DestroyAttachedFx(*record, giveBack);
    return true;
}

// ---- The model's operations ----

std::shared_ptr<AttachedFX> ModelData::AttachFx(const AttachFxBuildInfo* buildInfo) {
    if (!buildInfo || buildInfo->PSName.empty() || FxManager::hide_all_effects) return nullptr;
    CAttachedFxManager& records = CAttachedFxManager::Instance();
    std::shared_ptr<AttachedFX> fx = ModelRef(this) ? records.CreateAttachedFx() : nullptr;
    if (!fx) return nullptr;
    // A record that fails here has not entered a list yet, so it goes straight back to the pool.
    if (!fx->Create(*this, *buildInfo)) {
        records.DestroyAttachedFx(*fx, true);
        return nullptr;
    }
    EffectsOfModel& own = EffectsOfModel::of(*this);
    // The list decides how the effect ends: `AnimFx` with the next change of animation,
    // `PlayOnceFx` once it has timed out or is lost, the others by removal. `None` shares the list
    // of `StaticFx`.
    switch (buildInfo->FxType) {
        using Type = AttachedFX::TAttachedFxType;
        case Type::AnimFx:
            return own.mAttachedFXListForCurrentAnim.emplace_back(fx);
        case Type::PlayOnceFx:
            return own.mPlayOnceFx.emplace_back(fx);
        case Type::StaticFx:
        case Type::None:
            return own.mStaticFx.emplace_back(fx);
    }
    VLog::LogWarning("Unknown FxType to Attach, fxName={0}", buildInfo->PSName);
    return fx;
}

// Finds effects of the other types too, not just static ones. The search stops at the first list
// that holds the record; false means that none did, or that the model never had effects.
bool ModelData::RemoveStaticFx(const AttachedFX* fx) {
    EffectsOfModel* const own = EffectsOfModel::find(*this);
    return own &&
           (own->remove(own->mStaticFx, fx, true) || own->remove(own->mPlayOnceFx, fx, true) ||
            own->remove(own->mAttachedFXListForCurrentAnim, fx, true));
}

void ModelData::RemoveAnimFx() {
    if (auto* const own = EffectsOfModel::find(*this))
        own->remove_all(own->mAttachedFXListForCurrentAnim);
}

void ModelData::RemoveAllAttachedFX() {
    if (auto* const own = EffectsOfModel::find(*this)) own->RemoveAllAttachedFX();
}

void ModelData::HideAllAttachedFx(bool hide) {
    if (auto* const own = EffectsOfModel::find(*this)) own->hide_attached(hide);
}

void ModelData::describe_effects(engine::Describe<ModelData>& c) {
    c.function<[](ModelData& model, AttachFxBuildInfo* info) { return model.AttachFx(info); }>(
         "AttachFx", "info")
        .function<[](ModelData& model, ScriptFx held) { return model.RemoveStaticFx(held.fx); }>(
            "RemoveStaticFx", "fx")
        .function<&ModelData::RemoveAnimFx>("RemoveAnimFx")
        .function<&ModelData::RemoveAllAttachedFX>("RemoveAllAttachedFX")
        .function<&ModelData::HideAllAttachedFx>("HideAllAttachedFx", "hide");
}

}  // namespace client
