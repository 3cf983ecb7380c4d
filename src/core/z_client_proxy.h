// `zClientProxy`: the client's main driver, a component of the object tagged "MainCamera". It
// starts every service in order, ticks them once a frame, and ends them; only a few components have
// frame steps of their own (`engine/scene/lasting.h`). There is one driver: another, as on a copy
// of the camera, does nothing. Content can't make one: its callbacks could then quit or restart the
// game.
//
// Others need these of it:
//
//     const engine::Routine check = zClientProxy::StartRoutineFunc(check_files(paths));
//     zClientProxy::StopRoutineFunc(check);
//     zClientProxy::UnloadUnusedAssets(1);
//
// It carries the routines of the whole client, which have no component of their own. They and the
// tick outlast changes of maps, and go on while a script has switched the camera's object off. The
// first part of a routine runs within the starting call, the others with the frames.
//
// Main thread, except for `IsInMainThread`. Implemented in app/, where every subsystem is known:
// start_up.cpp, tick.cpp, reload.cpp, memory.cpp.
#pragma once

#include <string>
#include <thread>

#include "engine/application/log.h"
#include "engine/reset.h"
#include "engine/scene/component.h"
#include "engine/scene/routine.h"

namespace client {

class zClientProxy : public engine::Component {
public:
    // What carries the routines: there from the start-up to the driver's end.
    static inline engine::Ref<engine::Component> instance;

    // Nothing starts once a script has ended the driver with its camera.
    static engine::Routine StartRoutineFunc(engine::Routine routine) {
        return instance ? instance->start_routine(std::move(routine)) : engine::Routine();
    }
    // Goes on within a frame, as long as it waits for nothing else, until so many milliseconds
    // have passed.
    static engine::Routine StartRoutineFunc(engine::Routine routine, int maxTime) {
        return instance ? instance->start_routine(std::move(routine), maxTime) : engine::Routine();
    }
    static void StopRoutineFunc(engine::Routine routine) { routine.stop(); }

    static bool IsInMainThread() { return std::this_thread::get_id() == MainThreadId; }
    static inline const std::thread::id MainThreadId = std::this_thread::get_id();

    // ---- Starting the game's scripts, once an update flow has finished (app/reload.cpp) ----
    static inline bool IsReConnect = false;   // the scripts run already, and only hear of it
    static inline bool mLoadMainLua = false;  // "main.lua" has run
    static inline bool mStartingLua = false;  // they start, and hear no news yet
    static engine::Routine Reload();

    // ---- Memory (app/memory.cpp) ----
    //
    // Asks for the assets that nobody uses to be unloaded. That is done with the first check after
    // `mGCDelayTime` seconds, and at once when the system runs low on memory.
    static void UnloadUnusedAssets(int weight);
    static void DoUnloadUnusedAssets(bool onlyDoGcCollect);
    static void DoGCCollect();  // of the scripts' memory
    // Empties the caches, and halves the seconds for which they keep things, down to these.
    struct LeastCacheTimes {
        float templates = 15, models = 15, pools = 60;
    };
    static void ImmediateClearCache(const LeastCacheTimes& least);
    static void ImmediateClearCache() { ImmediateClearCache(LeastCacheTimes()); }
    static void SetGCWeightThreshold(int weight) { mNeedUnloadUnusedAssetsThreshold = weight; }
    static void OnLowMemory();

    static inline double mGCDelayTime = 3000;
    static inline int mNeedUnloadUnusedAssetsThreshold = 100000;
    static inline int mNeedUnloadUnusedAssetsWeight = 0;
    static inline bool mNeedUnloadUnusedAssets = false;
    static inline double mLastGcTime = 0;
    static inline double mLastLowMemoryTime = 0;

    static inline bool m_upload_engine_error = false;  // the engine's errors go to the log too
    static inline bool mForceUseLocalModel = false;    // development builds read models from files

    // ---- The end (app/memory.cpp) ----
    //
    // Waits until the disk has what scripts have saved: the host may end the process at any moment
    // from here on.
    static void save_all();
    // Also gives what scripts have sent a few seconds to go out.
    static void finish_all();
    void OnQuitGame(const std::string& = {});
    void OnCancleGameStart() { OnQuitGame(); }
    void Restart();

    void awake() override;
    void update() override;
    void late_update() override;
    void enable() override;
    void disable() override;
    void end() override;

    static void describe(engine::Describe<zClientProxy>& c);

private:
    engine::Routine StartUp();
    void start_up_first();
    void start_up_last();
    void listen_to_engine();
    static void HandleLog(engine::LogKind kind, const std::string& condition);

    static void LoadMainLua();
    static engine::Routine StartLuaAfterShaderComplete();
    static void StartLua();
    static void PrintObfuscatorInfo();

    static void unload_check();
    static void forget_unload_request();
    static engine::Routine unload_assets();

    bool mBInit = false;    // the start-up is through: from then on services are ticked
    bool mStopped = false;  // the scripts' "Stop" has been called
    std::uint32_t updated_in_ = ~0u, late_updated_in_ = ~0u;  // the last frame with such a tick
    int quitting_ = 0, low_memory_ = 0, engine_log_ = 0;      // the numbers of its listeners

    static const engine::Reset reset_;
};

}  // namespace client
