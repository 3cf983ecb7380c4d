/*
 * Reads memory figures from the device, the scripts and the engine's profiler, logs particle
 * counts, and compares the engine's objects at two moments. The comparison is the only part with
 * state: the first call stores counts and the highest object number, and the second uses them up.
 * It rests on engine::all_objects() giving the objects by rising number.
 */
#include "diag/stats/performance_module.h"

#include <algorithm>
#include <vector>

#include "core/log/vlog.h"
#include "effects/manager/fx_manager.h"
#include "effects/particle_instance.h"
#include "engine/application/profiler.h"
#include "engine/content/unused_assets.h"
#include "engine/object/all_objects.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "platform/zdevice.h"
#include "render/quality/hard_ware_quality.h"
#include "script/lua_script_mgr.h"

namespace client {
namespace {

using Objects = std::vector<engine::Object*>;

bool is_scene_object(const engine::Object* object) {
    return object->is(engine::class_of<engine::SceneObject>());
}

void log_title(std::string_view text) {
    VLog::PerformanceLog("-----------------------------" + std::string(text));
}

void log_separators() {
    for (int i = 0; i < 3; ++i) {
        VLog::PerformanceLog(
            "--------------------------------------------- ------------------------------------");
    }
}

// Gives totals only. New and ended objects can cancel out in them, which is why
// EndObjectLeakChecks() also lists names.
void log_counts(std::string_view kind, std::size_t before, std::size_t after) {
    log_separators();
    log_title("delta " + std::string(kind) + " ------------------------------------");
    log_title("before count : " + std::to_string(before));
    log_title("after count : " + std::to_string(after));
}

}  // namespace

int PerformanceModule::GetCurrentMem() const { return ZDevice::Instance().GetUsedMemory(); }

int PerformanceModule::GetLuaCount() const {
    return Singleton<LuaScriptMgr>::Instance().LuaGCCount();
}

// The shift divides by 1,048,576 and rounds down, so 1,572,864 bytes count as 1.
std::uint32_t PerformanceModule::GetTotalAllocatedMemory() const {
    return std::uint32_t(engine::Profiler::memory().in_use >> 20);
}

std::uint32_t PerformanceModule::GetTotalReservedMemory() const {
    return std::uint32_t(engine::Profiler::memory().reserved >> 20);
}

void PerformanceModule::PrintPartcleCountInfo() const {
    const FxManager& effects = FxManager::Instance();
    VLog::LogWarning("Current allow particle max count = {0}",
                     HardWareQuality::GetParticleBalanceCount());
    VLog::LogWarning("active ParticleSystem count = {0}",
                     effects.GetTotalActiveParticleSystemCount());
    VLog::LogWarning("nonFakceParticleCount = {0}, totalParticleCount = {1}",
                     effects.GetTotalNonFakeEffectCount(), effects.GetTotalEffectCount());
    for (const auto& [key, instance] : effects.GetAllParticleInstance()) {
        const engine::SceneObject* const object = instance->InstanceObject();
        // Effects without an object, or with an inactive one, get no line, so the list can be
        // shorter than the totals above suggest.
        if (!object || !object->active()) continue;
        VLog::LogWarning("psName = {0},  active particleSystem count = {1}", instance->PSName(),
                         instance->ActiveParticleSystemCnt());
    }
}

void PerformanceModule::BeginObjectLeakChecks() {
    // A second call before the end keeps the first snapshot.
    if (snapshot_) return;
    // Both clean-ups have to precede the snapshot. Garbage counted in it could vanish during the
    // test and hide new objects in the totals.
    engine::unload_unused_assets();
    Singleton<LuaScriptMgr>::Instance().LuaGC();
    const Objects all = engine::all_objects();
    // Only numbers are kept, no pointers, so objects may end freely before the second call. The
    // last object has the highest number; without objects, 0 lets all later ones count as new.
    snapshot_ = {std::size_t(std::ranges::count_if(all, is_scene_object)), all.size(),
                 all.empty() ? 0 : all.back()->id()};
}

void PerformanceModule::EndObjectLeakChecks() {
    if (!snapshot_) return;
    // Emptying the snapshot lets the next BeginObjectLeakChecks() take a new one.
    const Snapshot before = *std::exchange(snapshot_, {});
    // Nothing is collected before this, so objects that only garbage still holds are listed as
    // well.
    const Objects all = engine::all_objects();
    // A binary search for the first number above the old highest. With 3, 7, 9 before and 3, 9,
    // 12, 15 now, it finds 12: the totals say 3 and 4, yet two objects are new, because 7 has
    // ended.
    const auto first_new = std::ranges::upper_bound(all, before.last, {}, &engine::Object::id);

    log_counts("SceneObject", before.scene_objects,
               std::size_t(std::ranges::count_if(all, is_scene_object)));
    for (auto object = first_new; object != all.end(); ++object) {
        if (is_scene_object(*object)) VLog::PerformanceLog("name:" + (*object)->name());
    }
    log_counts("Object", before.objects, all.size());
    // Scene objects appear here a second time, now with their class.
    for (auto object = first_new; object != all.end(); ++object) {
        VLog::PerformanceLog("name:" + (*object)->name() +
                             "  type:" + (*object)->class_info().name());
    }
    log_separators();
}

void PerformanceModule::describe(engine::Describe<PerformanceModule>& c) {
    using P = PerformanceModule;
    // Scripts get these four functions; the profiler's figures and the particle counts are for
    // native callers.
    c.base<Singleton<P>>()
        .constructor<>()
        .function<&P::GetCurrentMem>("GetCurrentMem")
        .function<&P::GetLuaCount>("GetLuaCount")
        .function<&P::BeginObjectLeakChecks>("BeginObjectLeakChecks")
        .function<&P::EndObjectLeakChecks>("EndObjectLeakChecks");
}

}  // namespace client
