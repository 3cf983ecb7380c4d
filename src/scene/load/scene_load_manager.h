// `SceneLoadManager`: takes the client from one map to the next, in six logged steps. Scripts drive
// it through `TerrainHelper`.
//
//     PreLoadScene    1 reads the map's manifest                     while the old map plays
//                     2 opens the scene's bundles
//                     3 tells the script
//     ChangeScene     4 ages the caches                              (`TerrainHelper`)
//     LoadScene       5 waits for all that, has the engine load the scene, and tells the script
//                     6 adds the map's groups from near to far, combines their meshes, and tells
//                       the script
//
// The script hears of the end of a step, once at most:
//
//     3  by the preload's callback, unless that fails, is cleared, or another one comes before
//     5  by the change's, unless nothing was preloaded, the engine can't load the scene, or another
//        change comes before
//     6  by `LoadSceneOtherCompleteCallback`, unless a preload comes before
//
// A callback is taken out before it is called, so it may begin the next preload or change.
//
// A map is one object from step 1 to its end, with its own manifest and bundles: what is left of
// one switch touches nothing of a later one. A later preload stops step 6 after its present group,
// and waits for that. Failures are logged. A change whose preload has failed waits for the next
// one; one whose preload is cleared or replaced ends with it. An outage only delays a preload,
// which fails once the servers have refused a file for 20 s; a group that it has cost comes once
// the map is full. A map whose files an update of the running game has replaced is preloaded anew
// before it's entered. Main thread.
#pragma once

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "core/content_age.h"
#include "core/once.h"
#include "core/singleton.h"
#include "engine/content/bundle_manifest.h"
#include "engine/lua/values.h"
#include "engine/scene/routine.h"
#include "resources/loading/www_loader_batch.h"
#include "scene/load/depends_object.h"

namespace client {

class GrassGPUManager;

class SceneLoadManager : public Singleton<SceneLoadManager> {
public:
    using LuaFunction = engine::LuaFunction;

    ~SceneLoadManager();

    // For the map that is preloaded already, only the callback is taken: in place of the one that
    // waits, else it is called at once. `configID` names the walk map.
    void PreLoadScene(const std::string& sceneName, const std::string& configID = "",
                      LuaFunction ready = nullptr);
    void ClearPreLoadedScene();

    // The preload's callback, until it is called: the scripts' `PreLoadCallback`.
    LuaFunction ready() const { return preload_ ? preload_->ready : nullptr; }
    void set_ready(LuaFunction ready);

    // May come before the preload has finished. While the engine loads the last preloaded map, only
    // the callback is taken. That hears whether the map was entered.
    void LoadScene(engine::Vector3 playerPosition, Once<void(bool)> changed = nullptr);

    // Whether a map is about to be entered. Not while a change waits for the next preload.
    bool is_changing() const;

    // Ends the change as if the map had been entered, whatever has come of it.
    void ChangeSceneSuccess();

    // Of the map that a change would enter; empty without one.
    std::string GetCurrentSceneId() const { return coming() ? coming()->name : ""; }

    // Asks step 6 to stop; true when it isn't running.
    bool StopLoadingPrevScene();

    // Loads the grass of the present or the preloaded map, once in each visit, and gives it to the
    // manager. Grass that comes after its map has gone is dropped (scene_grass.cpp).
    void LoadGrassRes(const std::string& sceneName, GrassGPUManager* manager);

    // ---- Shaders (scene_shaders.cpp). No scene is loaded before they are there, or refused ----

    static inline bool LateLoadShader = false;  // scripts ask for them, not the shader manager
    void LoadSceneShader();                     // once, and again after an update
    bool asked_for_shaders() const { return shaders_age_ != kNever; }

    // For a batch of one bundle, which stays open: a copy of its object of that name.
    static void LoadShader(WWWLoaderBatch batch, const std::string& shaderName,
                           engine::SceneObject* shaderRootObj, Once<void()> callback);

private:
    friend class Singleton<SceneLoadManager>;
    SceneLoadManager();

    struct Map {
        // One after the other.
        enum Stage {
            kPreloading,
            kTelling,  // the script, whose callback may ask for this map again
            kReady,
            kEntering,  // the engine loads its scene
            kEntered,
            kAddingGroups,
            kCombining,
            kFilled,  // however that went
        };

        std::string name, configID;
        LuaFunction ready;
        int age = ContentAge::now();
        Stage stage = kPreloading;
        float preloadStartTime = 0;
        engine::Ref<engine::BundleManifest> manifest;
        std::vector<WWWLoaderBatch> batches;  // the scene's, then those of its groups
        bool stop = false;
        bool grassLoaded = false;

        bool outdated() const { return manifest && age != ContentAge::now(); }
        void ReleaseAllBundles();
        void drop();
    };
    using SharedMap = std::shared_ptr<Map>;

    // ---- Settings (scene_settings.cpp) ----

    // From a preload to the end of the switch, content may take most of each frame. Then it gets
    // the least that any preload has found.
    static void raise_loading_settings();
    static void restore_loading_settings();

    // While this exists, more bundles load at once.
    struct ManyLoaders {
        ManyLoaders();
        ~ManyLoaders();
        const int at_once, per_frame;  // before that
    };

    void begin_preload(std::string name, std::string configID, LuaFunction ready);
    bool begins_anew();
    void manifest_loaded(SharedMap map, WWWLoaderBatch batch);
    engine::Routine load_depends(SharedMap map);
    void depends_loaded(SharedMap map, WWWLoaderBatch batch);
    void drop_preload();
    void end_preload();
    void end_waiting_change();
    bool loadingOtherSceneObjects() const { return scene_ && scene_->stage < Map::kFilled; }

    // The engine has taken the last preload.
    bool is_entering() const { return !preload_ && scene_ && scene_->stage == Map::kEntering; }
    const SharedMap& coming() const { return is_entering() ? scene_ : preload_; }
    engine::Routine wait_for_all(engine::Vector3 playerPosition);
    engine::Routine enter(SharedMap map, engine::Vector3 playerPosition);

    // ---- Step 6 (scene_objects.cpp) ----
    static engine::Routine LoadOther(SharedMap map, engine::Vector3 playerPosition);
    static engine::Routine renew_manifest(SharedMap map);
    static engine::Routine load_group(SharedMap map, DependsObject::PrefabGroup group);
    static engine::Routine load_late_group(SharedMap map, DependsObject::PrefabGroup group);

    engine::Routine load_shader_bundle();
    engine::Routine LoadSceneSingleShaderVariantsCollection(std::string path);

    std::string PreLoadSceneName;  // stays when the preload fails or is taken
    SharedMap preload_, scene_;
    engine::Routine change_;  // while it waits
    Once<void(bool)> changed_;
    std::optional<ManyLoaders> many_loaders_;  // in step 2

    static constexpr int kNever = -1;
    int shaders_age_ = kNever;  // of those that were asked for last
    bool sceneShaderLoaded = false;
    WWWLoaderBatch shaders_;
    std::set<std::string> mWarmupMap;

    static const engine::Reset reset_;
};

}  // namespace client
