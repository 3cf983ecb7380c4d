// `VisualPropertyInfo`: what a model looks like. It names a skeleton, a set of animations and
// parts, each a mesh with a material; or instead one ready object.
//
//     local look = VisualPropertyInfo.New()
//     look:setBoneAndAnim("hero_bone", "hero_anim")
//     look:addPartElement("body", "hero_body", "hero_body_mat")
//
// It holds names and flags, never assets. The script and the models that it was given to share it.
// Looks with the same template key share one template; keys hold for this run only.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace engine {
template <typename T>
class Describe;
}

namespace client {

struct SpringBoneControllerInfo;

class VisualPropertyInfo {
public:
    using Names = std::vector<std::string>;
    using SpBoneCtrlInfos =
        std::map<std::string, std::vector<std::shared_ptr<SpringBoneControllerInfo>>>;
    struct Part {
        std::string name;  // in lower case
        std::string mesh, material;
    };

    void addPartElement(std::string_view partName, std::string meshName, std::string materialName);
    const std::vector<Part>& parts() const { return mParts; }
    int partCount() const { return static_cast<int>(mParts.size()); }

    void setBoneName(std::string name) { mBoneName = std::move(name); }
    void setBoneAndAnim(std::string boneName, std::string animName);
    const std::string& boneName() const { return mBoneName; }
    const std::string& animName() const { return mAnimName; }

    // The path of a bundle whose main asset is the whole model. The parts don't count then.
    void setPrefabName(std::string path) { mPrefabName = std::move(path); }
    const std::string& prefabName() const { return mPrefabName; }

    // The names are paths below the root of all bundles, not within the entity type's folder.
    void setUseAbsolutePath(bool on) { mUseAbsolutePath = on; }
    bool getUseAbsolutePath() const { return mUseAbsolutePath; }

    // Loaded before others, and put together in one frame.
    void setRapidCreate(bool on) { mRapidCreate = on; }
    bool getRapidCreate() const { return mRapidCreate; }

    // Clips of a split set that are loaded before the model shows: its own, those for its set,
    // those for all. The first answer stays.
    void setPreLoadAnims(std::optional<Names> names);
    const Names& getPreloadAnims();
    static void AddMustPreLoadAnims(std::optional<Names> names);
    // The first list for a set stays.
    static void AddMustPreLoadAnims4SpecificAnim(const std::string& animName, Names names);

    void AddSpBoneCtrlInfo(const std::string& key, std::shared_ptr<SpringBoneControllerInfo> info);
    SpBoneCtrlInfos& GetSpBoneCtrlInfos() { return mSpBoneCtrlInfoMap; }

    // The new one gets the parts that it doesn't name, and without a skeleton the old one's with
    // its animations.
    static void MergeVisualInfo(VisualPropertyInfo* newInfo, VisualPropertyInfo* oldInfo);
    // Of two changes of a model: this one loses what the newer one names too, and takes over its
    // spring bones.
    void leave_to(const VisualPropertyInfo& newer);
    bool is_empty() const { return mParts.empty() && mBoneName.empty() && mAnimName.empty(); }
    std::set<std::string> resources() const;  // all names that it loads by

    bool CheckIsValidNoSkin() const { return mParts.size() == 1; }
    bool CheckIsValidSingleSkin() const { return mParts.size() == 1 && is_skinned(); }
    bool CheckIsValidMultiSkin() const { return mParts.size() > 1 && is_skinned(); }
    bool CheckIsValidPrefab() const { return !mPrefabName.empty(); }
    bool CheckIsValidChangeElementVPI() const;

    std::string GetNoSkinTemplateKey() const { return GetSingleSkinTemplateKey(); }
    std::string GetSingleSkinTemplateKey() const;
    std::string GetMultiSkinTemplateKey() const;
    std::string GetPrefabTemplateKey() const { return mPrefabName; }

    std::string GetInfo() const;  // one line, for messages
    void PrintPartInfo() const;

    static void describe(engine::Describe<VisualPropertyInfo>& c);

private:
    bool is_skinned() const { return !mBoneName.empty() && !mAnimName.empty(); }

    std::vector<Part> mParts;
    std::string mBoneName, mAnimName, mPrefabName;
    bool mUseAbsolutePath = false, mRapidCreate = false;
    Names mPreLoadAnims;
    std::optional<Names> mPreLoadAnimsResult;
    SpBoneCtrlInfos mSpBoneCtrlInfoMap;
};

}  // namespace client
