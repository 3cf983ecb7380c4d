// The effects' timing test: `FxManager` declares it for scripts, and its report is here.

#include <chrono>

#include "diag/checks/collect_effect_data_manager.h"
#include "effects/manager/fx_manager.h"
#include "effects/scene_fx.h"
#include "engine/scene/scene_object.h"

namespace client {
namespace {

// Also the unit in which `m_EffectInitCount` is kept: three effects add 30, and each that is done
// takes 10 off, whether or not its copies were made.
constexpr int kCopies = 10;
constexpr std::string_view kMainBundle = "_prefab";

std::string m_EffectInfoReportUrl;
int m_EffectInitCount = 0;  // the copies that are still to be made

const engine::Reset reset{m_EffectInfoReportUrl, m_EffectInitCount};

// In milliseconds.
double time_copy(const engine::SceneObject& object) {
    using Clock = std::chrono::steady_clock;
    // A steady clock doesn't jump when the system time is changed. The time is taken before the
    // copy is destroyed, so only the copying counts.
    const Clock::time_point begin = Clock::now();
    engine::SceneObject* const copy = engine::copy(&object);
    const std::chrono::duration<double, std::milli> taken = Clock::now() - begin;
    engine::destroy(copy);
    return taken.count();
}

void CreateSuccess(std::shared_ptr<SceneFx> fx) {
    // Over the budget of particle systems, an empty object stands in the effect's place.
    engine::SceneObject* const object =
        fx->IsFxHideByPerformance() ? nullptr : fx->GetSceneObject();
    for (int i = 0; object && i < kCopies; ++i) {
        object->set_active(true);
        CollectEffectDataManager::CollectEffectInitInfo(fx->GetEffectName(), time_copy(*object));
    }
    // Taken off even when there was no object to copy; otherwise the count would never come down
    // to 0 and the report would not be sent.
    m_EffectInitCount -= kCopies;
    fx->Destroy();
    if (m_EffectInitCount > 0) return;
    CollectEffectDataManager::GetInstance().CollectEffectInitInfo(m_EffectInfoReportUrl);
}

}  // namespace

void FxManager::SendEffectInitMessage(const std::string& url) {
    // Kept in a variable because `CreateSuccess` is a plain function that captures nothing and
    // needs the address later.
    m_EffectInfoReportUrl = url;
    ReadEffectDependencyConfig();
    for (const auto& [bundle, needs] : FxdependInfo.m_ResourcesInfo) {
        if (bundle.find("prefab") == bundle.npos) continue;
        const std::shared_ptr<SceneFx> fx = CSceneFxManager::Instance().CreateSceneFx();
        if (!fx) continue;
        // Added before `Create`, so that the callback finds its share already counted. An effect
        // that couldn't be made adds nothing, as no callback will come for it.
        m_EffectInitCount += kCopies;

        std::string name = bundle;
        // Cuts out the first "_prefab" and keeps what follows, so "hit_prefab" becomes "hit". A
        // name that has "prefab" without the underscore stays as it is.
        if (const std::size_t end = name.find(kMainBundle); end != name.npos) {
            name.erase(end, kMainBundle.size());
        }
        SceneFxBuildInfo info;
        info.Reset();
        info.fxName = name;
        info.mSuccessCallBack = CreateSuccess;
        fx->SetEffectName(name);
        fx->Create(info);
    }
}

}  // namespace client
