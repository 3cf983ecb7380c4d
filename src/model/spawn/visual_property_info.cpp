/*
 * Holds the names that make up a model's look: skeleton, animation set, parts with mesh and
 * material, and the clips to load first. Callers fill it through the setters, and spawners read it
 * to request assets and to build the keys of their templates. Two looks can be combined, by
 * filling the gaps of the newer one or by taking out of the older one what the newer replaces. The
 * lists of clips that must be loaded first are shared by all looks, while the merged list is
 * worked out once for each look.
 */
#include "model/spawn/visual_property_info.h"

#include <algorithm>

#include "core/data/hash_util.h"
#include "core/log/vlog.h"
#include "core/text/text.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "model/springbone/spring_bone_info.h"

namespace client {
namespace {

using Names = VisualPropertyInfo::Names;

Names MustPreLoadAnims4AllAnim{"stat"};
std::map<std::string, Names> MustPreLoadAnims4SpecificAnim;
const engine::Reset reset{MustPreLoadAnims4AllAnim, MustPreLoadAnims4SpecificAnim};

// Appends what isn't there yet and keeps the order: {"stat", "walk"} with {"walk", "run"} becomes
// "stat", "walk", "run".
void add_new(Names& names, const Names& more) {
    for (const std::string& name : more) {
        if (std::ranges::find(names, name) == names.end()) names.push_back(name);
    }
}

}  // namespace

void VisualPropertyInfo::addPartElement(std::string_view partName, std::string meshName,
                                        std::string materialName) {
    // In lower case because `MergeVisualInfo` and `leave_to` compare part names exactly. A name
    // added twice makes two parts.
    mParts.push_back({in_lower_case(partName), std::move(meshName), std::move(materialName)});
}

void VisualPropertyInfo::setBoneAndAnim(std::string boneName, std::string animName) {
    mBoneName = std::move(boneName);
    mAnimName = std::move(animName);
}

void VisualPropertyInfo::setPreLoadAnims(std::optional<Names> names) {
    // No list leaves the earlier one in place, while an empty list replaces it.
    if (names) mPreLoadAnims = std::move(*names);
}

const Names& VisualPropertyInfo::getPreloadAnims() {
    // Worked out at the first call and kept. Names set on this look or added to the shared lists
    // afterwards no longer reach it, so they have to be given before.
    if (!mPreLoadAnimsResult) {
        Names& all = mPreLoadAnimsResult.emplace();
        // The look's own clips come first, then those of its set, then those for all. Own
        // {"walk"}, the set's {"run", "walk"} and the common {"stat"} give "walk", "run", "stat",
        // which is also the order in which a split set requests them.
        add_new(all, mPreLoadAnims);
        const auto of_set = MustPreLoadAnims4SpecificAnim.find(mAnimName);
        if (of_set != MustPreLoadAnims4SpecificAnim.end()) add_new(all, of_set->second);
        add_new(all, MustPreLoadAnims4AllAnim);
    }
    return *mPreLoadAnimsResult;
}

void VisualPropertyInfo::AddMustPreLoadAnims(std::optional<Names> names) {
    if (names) add_new(MustPreLoadAnims4AllAnim, *names);
}

void VisualPropertyInfo::AddMustPreLoadAnims4SpecificAnim(const std::string& animName,
                                                          Names names) {
    // The first list for a set stays; a later call with the same name changes nothing.
    MustPreLoadAnims4SpecificAnim.try_emplace(animName, std::move(names));
}

void VisualPropertyInfo::AddSpBoneCtrlInfo(const std::string& key,
                                           std::shared_ptr<SpringBoneControllerInfo> info) {
    // The check comes before the map is touched, so a null `info` doesn't leave an empty entry
    // under the key.
    if (info) mSpBoneCtrlInfoMap[key].push_back(std::move(info));
}

void VisualPropertyInfo::MergeVisualInfo(VisualPropertyInfo* newInfo, VisualPropertyInfo* oldInfo) {
    if (!newInfo || !oldInfo || newInfo == oldInfo) return;
    // Skeleton and set are taken over as a pair, and only when the new look names no skeleton. A
    // new look with a skeleton but no set keeps its empty set name.
    if (newInfo->mBoneName.empty() && !oldInfo->mBoneName.empty()) {
        newInfo->setBoneAndAnim(oldInfo->mBoneName, oldInfo->mAnimName);
    }
    std::vector<Part>& parts = newInfo->mParts;
    for (const Part& old : oldInfo->mParts) {
        // Parts are filled in whole and by name. If the new look has a "body" with just a
        // material, the old mesh is not added to it; a part with neither name likewise keeps the
        // old one out.
        if (std::ranges::find(parts, old.name, &Part::name) == parts.end()) parts.push_back(old);
    }
}

// Takes out of this look what `newer` brings itself, so that the two don't name different assets
// for the same place.
void VisualPropertyInfo::leave_to(const VisualPropertyInfo& newer) {
    if (!newer.mBoneName.empty()) mBoneName.clear();
    if (!newer.mAnimName.empty()) mAnimName.clear();
    for (const Part& named : newer.mParts) {
        // A part with neither name stands for one that is taken off. Against an old "body" with
        // mesh m1 and material t1, a newer "body" with only t2 leaves m1 behind, while one with
        // neither removes the part.
        const bool is_taken_off = named.mesh.empty() && named.material.empty();
        std::erase_if(mParts, [&](Part& part) {
            if (part.name != named.name) return false;
            if (is_taken_off || !named.mesh.empty()) part.mesh.clear();
            if (is_taken_off || !named.material.empty()) part.material.clear();
            return part.mesh.empty() && part.material.empty();
        });
    }
    // The spring bones are not merged: the newer look's map replaces this one entirely, even when
    // it is empty.
    mSpBoneCtrlInfoMap = newer.mSpBoneCtrlInfoMap;
}

std::set<std::string> VisualPropertyInfo::resources() const {
    std::set<std::string> names{mBoneName, mAnimName};
    for (const Part& part : mParts) names.insert({part.mesh, part.material});
    // Whatever the look leaves out went in as an empty name. The set holds that at most once, so
    // one erase is enough.
    names.erase("");
    return names;
}

// One part with a mesh or a material is enough. A look whose parts all have neither gives false,
// as does one without parts.
bool VisualPropertyInfo::CheckIsValidChangeElementVPI() const {
    return std::ranges::any_of(
        mParts, [](const Part& part) { return !part.mesh.empty() || !part.material.empty(); });
}

std::string VisualPropertyInfo::GetSingleSkinTemplateKey() const {
    if (mParts.empty()) return "";
    // Only the first part counts. Mesh m, material t, skeleton b and set a give "m_t_b_a".
    return mParts[0].mesh + "_" + mParts[0].material + "_" + mBoneName + "_" + mAnimName;
}

std::string VisualPropertyInfo::GetMultiSkinTemplateKey() const {
    auto hash = HashUtil::InitHashValue();
    // The part names don't enter the hash, only their meshes and materials, in the order of the
    // list.
    for (const Part& part : mParts) {
        HashUtil::HashCode(hash, part.mesh);
        HashUtil::HashCode(hash, part.material);
    }
    HashUtil::HashCode(hash, mAnimName);
    // The cast makes the number signed, so the key can have a minus sign after the underscore.
    return mBoneName + "_" + std::to_string(static_cast<std::int32_t>(hash));
}

std::string VisualPropertyInfo::GetInfo() const {
    // The first name at hand describes the look: the skeleton, else the first part's mesh, else
    // the prefab.
    if (!mBoneName.empty()) return "BoneName = " + mBoneName;
    if (!mParts.empty()) return "MeshName = " + mParts[0].mesh;
    return mPrefabName.empty() ? "NullVisualInfo" : "PrefabName = " + mPrefabName;
}

void VisualPropertyInfo::PrintPartInfo() const {
    for (const Part& part : mParts) {
        VLog::Log("partName: {0}, meshRes: {1}, materialRes: {2}", part.name, part.mesh,
                  part.material);
    }
    VLog::Log("BondRes: {0}, AnimName: {1}, prefabName : {2}", mBoneName, mAnimName, mPrefabName);
    std::string preloaded;
    // These are the look's own clips, joined by spaces, without those that the shared lists add.
    for (const std::string& name : mPreLoadAnims)
        preloaded += (preloaded.empty() ? "" : " ") + name;
    VLog::Log("rapidCreate: {0}, useAbsoultePath: {1}, preLoadAllAnim: {2}", mRapidCreate,
              mUseAbsolutePath, preloaded);
}

void VisualPropertyInfo::describe(engine::Describe<VisualPropertyInfo>& c) {
    using V = VisualPropertyInfo;
    using Name = std::optional<std::string>;
    c.constructor<>()
        // A change of parts leaves out what stays.
        .function<[](V& look, std::string_view part, Name mesh, Name material) {
            // A name left out becomes empty. `leave_to` then keeps the older mesh or material if
            // the other one is given, and takes the part off if both are left out.
            look.addPartElement(part, mesh.value_or(""), material.value_or(""));
        }>("addPartElement", "part, mesh, material")
        .function<&V::setBoneName>("setBoneName", "name")
        .function<&V::setBoneAndAnim>("setBoneAndAnim", "boneName, animName")
        .function<&V::setPrefabName>("setPrefabName", "path")
        .function<&V::setUseAbsolutePath>("setUseAbsolutePath", "on")
        .function<&V::getUseAbsolutePath>("getUseAbsolutePath")
        .function<&V::setRapidCreate>("setRapidCreate", "on")
        .function<&V::getRapidCreate>("getRapidCreate")
        .function<&V::setPreLoadAnims>("setPreLoadAnims", "names")
        .function<&V::getPreloadAnims>("getPreloadAnims")
        .function<&V::AddSpBoneCtrlInfo>("AddSpBoneCtrlInfo", "key, info")
        .function<&V::PrintPartInfo>("PrintPartInfo")
        .function<&V::MergeVisualInfo>("MergeVisualInfo", "newInfo, oldInfo")
        .function<&V::AddMustPreLoadAnims>("AddMustPreLoadAnims", "names")
        .function<&V::AddMustPreLoadAnims4SpecificAnim>("AddMustPreLoadAnims4SpecificAnim",
                                                        "animName, names");
}

}  // namespace client
