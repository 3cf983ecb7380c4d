// `SceneLoadManager`: takes the client from one map to the next, in six logged steps. Scripts drive
// it through `TerrainHelper`.
//
//     PreLoadScene    1 reads the map's manifest                     while the old map plays
//                     2 opens the scene's bundles
//                     3 tells the script
//     ChangeScene     4 ages the caches, loads the walk map          (`TerrainHelper`)
//     LoadScene       5 waits for all that, and has the engine load the scene
//                     6 adds the map's groups from near to far, then combines their meshes
//
// A map is one object from step 1 to its end, with its own manifest and bundles: what is left of
// one switch touches nothing of a later one. There is one preload and one waiting change at a time,
// the newest. A later preload stops step 6 after its present group, and waits for that. A change
// that comes while the engine loads the last preloaded map only takes over the script's callback.
//
// Failures are logged, and no script hears of them. A change whose preload has failed waits for the
// next one. Main thread.
#pragma once

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "core/singleton.h"
#include "engine/content/bundle_manifest.h"
#include "engine/scene/routine.h"
#include "resources/loading/www_loader_batch.h"
#include "scene/load/depends_object.h"

namespace client {

class GrassGPUManager;

class SceneLoadManager : public Singleton<SceneLoadManager> {
public:
    ~SceneLoadManager();

    void PreLoadScene(const std::string& sceneName);
    void ClearPreLoadedScene();
    void LoadScene(engine::Vector3 playerPosition);

    // Asks step 6 to stop; true when it isn't running.
    bool StopLoadingPrevScene();

    // The engine has taken the last preload, and that switch is still to end.
    bool is_entering() const { return !preload_ && scene_ && scene_->entering; }

    // Loads the grass of the present or the preloaded map, once in each visit, and gives it to the
    // manager. Grass that comes after its map has gone is dropped (scene_grass.cpp).
    void LoadGrassRes(const std::string& sceneName, GrassGPUManager* manager);

    // ---- Shaders (scene_shaders.cpp). No scene is loaded before they are there ----

    static inline bool LateLoadShader = false;  // scripts ask for them, not the shader manager
    void LoadSceneShader();                     // once in a run

    // For a batch of one bundle, which stays open: a copy of its object of that name.
    static void LoadShader(WWWLoaderBatch batch, const std::string& shaderName,
                           engine::SceneObject* shaderRootObj, Once<void()> callback);

private:
    friend class Singleton<SceneLoadManager>;
    SceneLoadManager();

    struct Map {
        std::string name;
        float preloadStartTime = 0;
        engine::Ref<engine::BundleManifest> manifest;
        std::vector<WWWLoaderBatch> batches;  // the scene's, then those of its groups
        bool preloadSceneComplete = false;
        bool entering = false;  // from the call to the engine until the script is told
        bool filling = false;   // from that call to the end of step 6
        bool adding_groups = false;
        bool stop = false;
        bool grassLoaded = false;

        void ReleaseAllBundles();
    };
    using SharedMap = std::shared_ptr<Map>;

    // What `CommonConst` had before step 2.
    struct LoaderLimits {
        int at_once, per_frame;
    };

    void manifest_loaded(SharedMap map, WWWLoaderBatch batch);
    engine::Routine load_depends(SharedMap map);
    void depends_loaded(SharedMap map, WWWLoaderBatch batch);
    void drop_preload();
    void fail_preload();
    void restore_limits();
    bool loadingOtherSceneObjects() const { return scene_ && scene_->filling; }
    engine::Routine wait_for_all(engine::Vector3 playerPosition);
    engine::Routine enter(SharedMap map, engine::Vector3 playerPosition);

    // ---- Step 6 (scene_objects.cpp) ----
    static engine::Routine LoadOther(SharedMap map, engine::Vector3 playerPosition);
    static engine::Routine load_group(SharedMap map, DependsObject::PrefabGroup group);

    engine::Routine load_shader_bundle();
    engine::Routine LoadSceneSingleShaderVariantsCollection(std::string path);

    std::string PreLoadSceneName;  // stays when the preload fails or is taken
    SharedMap preload_, scene_;
    engine::Routine change_;  // while it waits
    std::optional<LoaderLimits> usual_limits_;

    bool shaderLoaded = false;  // begun
    bool sceneShaderLoaded = false;
    WWWLoaderBatch shaders_;
    std::set<std::string> mWarmupMap;

    static const engine::Reset reset_;
};

}  // namespace client
