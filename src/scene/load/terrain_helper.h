// `TerrainHelper`: how scripts change maps (`docs/maps.md`).
//
//     local terrain = TerrainHelper.Instance
//     terrain.LoadSceneOtherCompleteCallback = function() --[[ all of its objects are there ]] end
//     terrain:PreLoadScene("town", function()                 -- the old map plays meanwhile
//         terrain:ChangeScene(arrived, progress, nil, player_position)
//     end)
//
// `scene_load_manager.h` runs the switch, and tells its steps and when these callbacks come. Here
// is what scripts set for it.
//
// A client that doesn't hold every file gets a map's with `GetSceneDependRes`, `AddSceneResInfo`
// and `DownloadSceneRes`, and the rest with `StartDownloadResSilence` while the game is played.
//
// There is one, on an object that stays across scenes. Main thread.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/lua/values.h"
#include "engine/reset.h"
#include "engine/scene/component.h"

namespace client {

class TerrainHelper : public engine::Component {
public:
    using LuaFunction = engine::LuaFunction;

    static TerrainHelper& GetInstance();

    // ---- The switch ----

    // `UnloadResourceInLua` is called within it.
    void ChangeScene(LuaFunction changeSceneSuccessCallBack, LuaFunction NotifyProgress,
                     LuaFunction UnloadResourceInLua, engine::Vector3 playerPosition);

    LuaFunction NotifyProgressStage;             // hears of the preload in percent, up to 50
    LuaFunction LoadSceneOtherCompleteCallback;  // the map is filled
    bool openSceneStaticBatching = true;

    // While a change is on its way, but not while one waits for a map that couldn't be had.
    // Meanwhile no unused assets are asked to go, and bundles close without a limit.
    static bool IsLoadingScene();
    void UnLoadResourceInPool();  // calls the function that was registered, as within a change
    void RegisterUnLoadResCompleteCallBack(LuaFunction callback);

    // ---- Boxes that paths go around and rays hit; turned by `rot` degrees. They end with their
    // map

    int AddDynamicBlock(engine::Bounds bounds, float rot, int layer);
    void RemoveDynamicBlock(int id);

    // ---- Downloads (scene_downloads.cpp) ----

    // The callback gets the list of the map's bundles; nothing when there is no manifest.
    void GetSceneDependRes(const std::string& sceneName, LuaFunction callback);
    void AddSceneResInfo(const std::string& res);  // noted until it has been downloaded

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
    bool CheckResource(const std::vector<std::string>& res);
    void DownloadCompleted(bool success, ResCheckType checked);

    LuaFunction mUnLoadResCompleteCallBack;
    std::vector<std::string> mTmpResEnsureList;
    std::map<int, engine::Ref<engine::SceneObject>> dynamicBlocks;

    static inline bool empties_caches_ = false;
    static const engine::Reset reset_;
};

}  // namespace client
