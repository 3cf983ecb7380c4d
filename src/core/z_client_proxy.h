// `zClientProxy`: what every subsystem needs of the main driver. Its component carries the routines
// of the whole client, which have no component of their own:
//
//     const engine::Routine check = zClientProxy::StartRoutineFunc(check_files(paths));
//     zClientProxy::StopRoutineFunc(check);
//
// The first part of a routine runs within the starting call, the others with the frames. Main
// thread, except for `IsInMainThread`.
#pragma once

#include <thread>

#include "engine/scene/component.h"
#include "engine/scene/routine.h"

namespace client {

class zClientProxy {
public:
    static inline engine::Ref<engine::Component> instance;  // set by the driver itself

    static engine::Routine StartRoutineFunc(engine::Routine routine) {
        return instance->start_routine(std::move(routine));
    }
    // Goes on within a frame, as long as it waits for nothing else, until so many milliseconds
    // have passed.
    static engine::Routine StartRoutineFunc(engine::Routine routine, int maxTime) {
        return instance->start_routine(std::move(routine), maxTime);
    }
    static void StopRoutineFunc(engine::Routine routine) { routine.stop(); }

    // The next reload goes on with the scripts that have run, in place of starting them.
    static inline bool IsReConnect = false;

    // Asks for the assets that nobody uses to be unloaded, which the driver does in its own time.
    static void UnloadUnusedAssets(int weight) {
        mNeedUnloadUnusedAssets = true;
        mNeedUnloadUnusedAssetsWeight += weight;
    }
    static inline bool mNeedUnloadUnusedAssets = false;
    static inline int mNeedUnloadUnusedAssetsWeight = 0;

    static bool IsInMainThread() { return std::this_thread::get_id() == MainThreadId; }
    static inline const std::thread::id MainThreadId = std::this_thread::get_id();
};

}  // namespace client
