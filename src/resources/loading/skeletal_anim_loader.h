// `SkeletalAnimLoader`: gets scripts copies of the game's 2D animations.
//
//     SkeletalAnimLoader.LoadManifest()                                  -- once, early
//     SkeletalAnimLoader.LoadSkeletalAnim("hero", function(object) ... end)
//
// The animations are scene objects in the folder "kelvo" of the bundles, which has a manifest and
// shaders of its own. The callback comes once and owns its copy; it never comes for what can't be
// loaded, which is logged. Requests wait while the manifest and the shaders are on their way.
// Originals are kept for `CommonConst::KelvoResCacheTime` after their last use. After an update of
// the running game, all of it is loaded anew. Main thread.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "core/content_age.h"
#include "engine/content/bundle_manifest.h"
#include "engine/lua/values.h"
#include "engine/reset.h"
#include "engine/scene/routine.h"

namespace engine {
class SceneObject;
}

namespace client {

class WWWLoaderBatch;

class SkeletalAnimLoader {
public:
    static void LoadManifest();
    static void LoadSkeletalAnim(const std::string& animName, engine::LuaFunction callback);

    static void describe(engine::Describe<SkeletalAnimLoader>& c);

private:
    struct SkeletalAnimResInfo {
        engine::Ref<engine::SceneObject> templateObject;
        double time;  // of the last use
    };

    struct Request {
        std::string animName;
        engine::LuaFunction callback;
    };

    static bool forget_outdated();
    static void load_first(const std::string& name, const std::vector<std::string>& bundles,
                           double bears_refusals_for, void (*complete)(const WWWLoaderBatch&));
    static void OnManifest(const WWWLoaderBatch& batch);
    static void OnAnimation(const std::string& name, const WWWLoaderBatch& batch,
                            const engine::LuaFunction& callback);
    static engine::Routine Update();

    static inline ContentAge age_;
    static inline engine::Ref<engine::BundleManifest> manifest;
    static inline std::unordered_map<std::string, SkeletalAnimResInfo> skeletalAnimCache;
    static inline int first_loads_ = 0;  // under way
    static inline std::vector<Request> waiting_;
    static inline engine::Routine sweeper_;
    static const engine::Reset reset_;
};

}  // namespace client
