// `ResKey` and `ResValue`: an entry of the `ModelResourceManager`, and what it is found by.
//
// The entry of an animation set also has the one override controller that all its models share. A
// set may be split into a bundle for each clip. Its states then begin with empty clips named
// "walk_tmp", and each real one takes its place when it arrives: with the model, or when it is
// first asked for. One that isn't on the device is downloaded then.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "engine/object/object.h"

namespace engine {
class AnimationClip;
class OverrideController;
}  // namespace engine

namespace client {

class TemplateFactory;

enum class ResCacheType : int {
    MaterialType,
    TextureType,
    AnimationType,
    SceneObjectType,  // a skeleton
    ObjectType,       // a `MeshHolder`
};

struct ResKey {
    ResCacheType resType;
    std::string resName;

    bool operator==(const ResKey&) const = default;
    bool operator<(const ResKey& other) const {
        return resType != other.resType ? resType < other.resType : resName < other.resName;
    }
};

// The members of a JSON object that has nothing but texts. Throws when the text is anything else.
using TextsByName = std::map<std::string, std::string, std::less<>>;
TextsByName parse_texts_by_name(std::string_view json);

class ResValue : public std::enable_shared_from_this<ResValue> {
public:
    engine::AnyRef obj;
    std::vector<engine::AnyRef> objs;  // of an animation set, in place of `obj`
    int refCount = 0;
    double lastUseTime = 0;  // real time: when it was made, or when its last holder let go
    float extraCacheTime = 0;

    // ---- Animation sets ----

    // Over the first controller among its assets; null when there is none.
    engine::OverrideController* override_controller();

    // Makes it a split set, of which no clip has arrived.
    void SetAnim2BundleName(TextsByName bundles) { anim2BundleName = std::move(bundles); }
    const std::string* bundle_of(std::string_view animName) const;  // null when it names none

    bool GetAnimationLoadCompleted() const;
    bool GetOneAnimationLoadCompleted(std::string_view animName) const;  // true for unknown ones
    void SetPreLoadAnimCompleted(bool completed) { preLoadAnimCompleted = completed; }
    bool GetPreLoadAnimCompleted() const { return preLoadAnimCompleted; }

    // The templates that hear of each clip that arrives.
    void AddReferenceFac(const std::shared_ptr<TemplateFactory>& factory);
    void RemoveReferenceFac(const TemplateFactory& factory);

    // Loads the clip at once unless it is there. False when it can't be had, or not yet.
    bool TryLoadAnimAssetBeforePlay(std::string_view animName);
    // With `check`, a clip that one of the templates can't take is unloaded again.
    bool HandleLoadClipComplete(engine::AnimationClip* clip, const std::string& animName,
                                const std::string& bundleName, bool needDownload, bool check);

    // Ends the assets, but for a mesh holder: that ends with the other unused ones.
    void unload(ResCacheType type);

private:
    void download(const std::string& animName, const std::string& bundleName);

    engine::AnyRef overrideController;
    bool preLoadAnimCompleted = true;
    TextsByName anim2BundleName;
    std::set<std::string, std::less<>> loadCompletedAnim, downloading_;
    std::vector<std::weak_ptr<TemplateFactory>> referenceFactory;
};

}  // namespace client
