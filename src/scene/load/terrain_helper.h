// `TerrainHelper`: how scripts change maps (`docs/maps.md`).
//
//     local terrain = TerrainHelper.Instance
//     terrain.LoadSceneOtherCompleteCallback = function() --[[ all of its objects are there ]] end
//     terrain:PreLoadScene("town", function()                 -- the old map plays meanwhile
//         terrain:ChangeScene(arrived, progress, nil, player_position)
//     end)
//
// `scene_load_manager.h` tells the steps. A callback is taken out before it is called, so it may
// begin the next preload, change or download. A switch that fails calls none.
//
// A client that doesn't hold every file gets a map's with `GetSceneDependRes`, `AddSceneResInfo`
// and `DownloadSceneRes`, and the rest with `StartDownloadResSilence` while the game is played.
//
// There is one, on an object that stays across scenes. Main thread.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/content/loading.h"
#include "engine/lua/values.h"
#include "engine/reset.h"
#include "engine/scene/component.h"

namespace client {

class TerrainHelper : public engine::Component {
public:
    using LuaFunction = engine::LuaFunction;

    static TerrainHelper& GetInstance();

    // ---- The switch ----

    // For the map that is preloaded already, only the callback is taken: in place of the one that
    // waits, else it is called at once. `configID` names the walk map.
    void PreLoadScene(const std::string& mapName, const std::string& configID,
                      LuaFunction callback);
    void ClearPreLoadedScene();

    // May come before the preload has finished. `UnloadResourceInLua` is called within it.
    void ChangeScene(LuaFunction changeSceneSuccessCallBack, LuaFunction NotifyProgress,
                     LuaFunction UnloadResourceInLua, engine::Vector3 playerPosition);
    void ChangeSceneSuccess() { switch_succeeded({}); }

    const std::string& GetCurrentSceneId() const { return nowSceneID; }  // of the preload
    void SetCurrentSceneId(std::string id) { nowSceneID = std::move(id); }

    LuaFunction PreLoadCallback;
    LuaFunction NotifyProgressStage;             // hears of the preload in percent, up to 50
    LuaFunction LoadSceneOtherCompleteCallback;  // not for a map that a later preload interrupts
    bool openSceneStaticBatching = true;

    // From a change to its end. Meanwhile no unused assets are asked to go, and bundles close
    // without a limit.
    static bool IsLoadingScene() { return mIsLoadingScene; }
    static void setIsLoadingScene(bool loading) { mIsLoadingScene = loading; }
    void UnLoadResourceInPool();  // raises the flag, and calls the function that was registered
    void RegisterUnLoadResCompleteCallBack(LuaFunction callback);

    // ---- Boxes that paths go around and rays hit; turned by `rot` degrees. A change forgets them

    int AddDynamicBlock(engine::Bounds bounds, float rot, int layer);
    void RemoveDynamicBlock(int id);

    // ---- The engine's settings for loading (`engine/content/loading.h`) ----

    static void SetApplicationBackgroundLoadingPriority(engine::Loading::Priority priority);
    static void SetAsyncUploadTimeSlice(int milliseconds);
    static void SetAsyncUploadBufferSize(int megabytes);

    // ---- Downloads (scene_downloads.cpp) ----

    // The callback gets the list of the map's bundles; nothing when there is no manifest.
    void GetSceneDependRes(const std::string& sceneName, LuaFunction callback);
    void AddSceneResInfo(const std::string& res);

    // What was added; that and the UI; or all that the client lacks, which makes it a full one.
    enum ResCheckType : int { None = 1, CheckUI, CheckAll };
    ResCheckType checkType = None;
    bool autoStopDownLoadResSilence = false;  // after such a download
    LuaFunction SceneResDownLoadCallback;

    // False when there is nothing to get. Else the callback hears whether all has come.
    bool DownloadSceneRes(LuaFunction callback);
    float GetSceneResDownloadedSize() const;  // MB
    float GetSceneResTotalSize() const;
    float GetSceneResDownloadSpeed() const;

    void StartDownloadResSilence(int threadNum);
    void StopDownLoadResSilence();

    // ---- Only kept for scripts ----

    static inline int MaxSceneLoadingWWWCnt = 10;
    LuaFunction NotifyTipsStage;
    engine::Ref<engine::Transform> SceneRootTransform;
    bool showSafeArea = false;

    static void describe(engine::Describe<TerrainHelper>& c);

private:
    friend class SceneLoadManager;

    // What scripts have begun since a switch called the engine. Its end leaves that alone.
    struct Later {
        bool preload = false, change = false;
    };

    static void raise_loading_settings();
    static void restore_loading_settings();
    void CallNotifyProgressStage(int progress) const;
    void CallPreLoadBack();
    void CallLoadOtherBack();
    void end_preload();
    void abandon_change();
    void switch_succeeded(Later later);
    void switch_failed(Later later);

    bool CheckResource(const std::vector<std::string>& res);
    void DownloadCompleted(bool success, ResCheckType checked);

    std::string nowSceneID = "701", configSceneID;
    LuaFunction mChangeSceneSuccessCallBack, mUnLoadResCompleteCallBack;
    std::vector<std::string> mTmpResEnsureList;
    std::map<int, engine::Ref<engine::SceneObject>> dynamicBlocks;

    static inline bool mIsLoadingScene = false;
    static inline int oldAsyncUploadTimeSlice = 4, oldAsyncUploadBufferSize = 8;  // the least seen
    static const engine::Reset reset_;
};

}  // namespace client
