// `PerformanceModule`: memory and particles in numbers, and a search for objects that were left
// behind. Scripts know it as `StatManager.PerformanceModule`.
//
//     local stats = StatManager.PerformanceModule.Instance
//     stats:BeginObjectLeakChecks()
//     open_and_close_a_window()
//     stats:EndObjectLeakChecks()          -- logs every object that is new, by name and class
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>

#include "core/singleton.h"

namespace client {

class PerformanceModule : public Singleton<PerformanceModule> {
public:
    int GetCurrentMem() const;                      // of the native heap in use, in MB
    int GetLuaCount() const;                        // of the scripts, in KB
    std::uint32_t GetTotalAllocatedMemory() const;  // MB
    std::uint32_t GetTotalReservedMemory() const;   // MB

    void PrintPartcleCountInfo() const;  // as warnings

    // The first ends what nobody uses, and notes what there is. The second does nothing without it.
    void BeginObjectLeakChecks();
    void EndObjectLeakChecks();

    static void describe(engine::Describe<PerformanceModule>& c);

private:
    struct Snapshot {
        std::size_t scene_objects, objects;
        std::uint32_t last;  // all that came later have greater numbers
    };
    std::optional<Snapshot> snapshot_;
};

}  // namespace client
