// How the driver gives memory back, and how it ends.

#include <algorithm>
#include <utility>

#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "core/z_client_proxy.h"
#include "effects/manager/fx_manager.h"
#include "effects/pool_manager.h"
#include "engine/application/free_memory.h"
#include "engine/application/preferences.h"
#include "engine/application/time.h"
#include "engine/content/unused_assets.h"
#include "model/spawn/model_resource_manager.h"
#include "model/template_factory_manager.h"
#include "native/network_manager.h"
#include "net/http/http_accessor.h"
#include "platform/platform_sdk.h"
#include "platform/zdevice.h"
#include "render/quality/hard_ware_quality.h"
#include "resources/pictures/tex_decoder.h"
#include "resources/store/res_service.h"
#include "scene/load/terrain_helper.h"
#include "script/cookie_manager.h"
#include "script/lua_script_mgr.h"
#include "ui/framework/assets/ui_resource_manager.h"

namespace client {
namespace {

int heap_in_megabytes() {
    return static_cast<int>(ZDevice::Instance().getNativeHeapAllocateSize());
}

engine::Routine give_memory_back() {
    const auto unloaded = [] { return !engine::is_unloading_over_frames(); };
    // Waits for the unloading that `OnLowMemory` has started just before; memory given back
    // earlier would miss what is still to be freed.
    co_await engine::until(unloaded);
    co_await engine::next_frame();  // ended objects are freed as theirs ends
    engine::give_free_memory_back();
}

// Caches live half as long from now on, but never shorter than `least`.
void halve(float& seconds, float least) { seconds = std::max(seconds / 2, least); }

}  // namespace

// Only notes the wish; `unload_check` acts on it later. Wishes during the loading of a scene are
// dropped, not put off. The weights add up, but here they only reach the log and don't hasten
// anything.
void zClientProxy::UnloadUnusedAssets(int weight) {
    if (TerrainHelper::IsLoadingScene()) return;
    mNeedUnloadUnusedAssets = true;
    mNeedUnloadUnusedAssetsWeight += weight;
}

void zClientProxy::unload_check() {
    const double now = engine::Time::real();
    const double passed = now - mLastGcTime;
    if (passed < mGCDelayTime) return;
    // The clock starts again even if nobody has asked, so a request waits for the end of the
    // current span. With a delay of 30 s and the last check at 100 s, a request at 110 s is served
    // by the first check from 130 s on.
    mLastGcTime = now;
    if (!mNeedUnloadUnusedAssets) return;
    VLog::LogWarning(
        "KeyPath: zClientProxy update do UnloadUnusedAssets and GC, mNeedUnloadUnusedAssetsWeight "
        "= {0}, deltaTime = {1} s",
        mNeedUnloadUnusedAssetsWeight, passed);
    DoUnloadUnusedAssets(false);
}

void zClientProxy::forget_unload_request() {
    mNeedUnloadUnusedAssets = false;
    mNeedUnloadUnusedAssetsWeight = 0;
    mLastGcTime = engine::Time::real();
}

void zClientProxy::DoUnloadUnusedAssets(bool onlyDoGcCollect) {
    // Cleared first, so that `unload_check` doesn't start a second round for the same request.
    forget_unload_request();
    if (onlyDoGcCollect) {
        DoGCCollect();
    } else {
        StartRoutineFunc(unload_assets());
    }
}

engine::Routine zClientProxy::unload_assets() {
    VLog::Log("KeyPath: Do UnloadUnusedAssets!");
    engine::unload_unused_assets_over_frames();
    co_await engine::next_frame();
    Singleton<LuaScriptMgr>::Instance().LuaGC();
    // Also drops requests that came during the wait for the next frame, and counts the delay from
    // here.
    forget_unload_request();
    VLog::LogWarning("KeyPath: after UnloadUnusedAssets, Current Memory={0}", heap_in_megabytes());
}

// Nothing but the scripts has garbage here.
void zClientProxy::DoGCCollect() {
    Singleton<LuaScriptMgr>::Instance().LuaGC();
    VLog::Log("KeyPath: ZclientProxy do gc.collect !");
}

void zClientProxy::OnLowMemory() {
    if (!CommonConst::HandleLowMemoryWarning) {
        VLog::Log("KeyPath: low memory, which isn't handled, Current Memory={0}",
                  heap_in_megabytes());
        return;
    }
    const double now = engine::Time::real();
    const bool handled = now - mLastLowMemoryTime >= CommonConst::HandleLowMemoryWarningInterval;
    VLog::LogWarning("KeyPath: low memory, Current Memory={0}, handled={1}", heap_in_megabytes(),
                     handled);
    // The scripts' garbage is collected at each warning that gets this far; only the costlier rest
    // is held to the interval.
    Singleton<LuaScriptMgr>::Instance().LuaGC();
    if (!handled) return;
    // Moves only when a warning is handled, so a steady stream can't put the work off for good.
    // With an interval of 60 s, of warnings at 100, 130 and 160 s the first and the last are
    // handled in full.
    mLastLowMemoryTime = now;
    ImmediateClearCache();
    DoUnloadUnusedAssets(false);
    StartRoutineFunc(give_memory_back());
}

void zClientProxy::ImmediateClearCache(const LeastCacheTimes& least) {
    PoolManager::Instance().ClearAllCache(false);
    FxManager::Instance().ReleaseAllCacheEffectTexture();
    UIResourceManager::instance()->TryUnloadUIResouce(true);
    TemplateFactoryManager::GetInstance().ImmediateReleaseAllUnUsedFactory();
    ModelResourceManager::GetInstance().ImmediateReleaseAllUnUsedCache();
    // Each call shortens the times further: 60 s with a least of 20 s becomes 30 s, then 20 s, and
    // stays there. Nothing in this function lengthens them again once memory is plentiful.
    halve(CommonConst::TemplateFactoryCacheTime, least.templates);
    halve(CommonConst::ModelResCacheTime, least.models);
    halve(HardWareQuality::GetQualityInfo().mWornTime, least.pools);
    CommonConst::SceneTileResMaxCacheCnt = std::min(CommonConst::SceneTileResMaxCacheCnt, 40);
    // Taken from the new maximum, so the minimum can't exceed it: a maximum of 100 gives 40 and
    // 20, one of 10 gives 10 and 10.
    CommonConst::SceneTileResMinCacheCnt = std::min(CommonConst::SceneTileResMaxCacheCnt, 20);
}

void zClientProxy::Restart() { PlatformSDK::Instance().CallPlatformFunc("RebootApplication"); }

void zClientProxy::save_all() {
    if (auto* const cookies = CookieManagerSpace::CookieManager::GetInstance(0)) {
        cookies->finish_saving();
    }
    engine::Preferences::save_changes();
}

// Saves and finishes what is under way, but unlike `OnQuitGame` neither calls the scripts' "Stop"
// nor any service's `OnDestroy`.
void zClientProxy::finish_all() {
    save_all();
    native::finish_sending();
    HttpAccessor::Instance().finish_latest();
}

void zClientProxy::OnQuitGame(const std::string&) {
    VLog::Log("[keypath] zClientProxy_OnQuitGame_begin");
    // A script that ends the process behind this, or within its "Stop", comes here again.
    if (!std::exchange(mStopped, true)) {
        // The flag is already set when "Stop" runs, so a nested call skips this and goes straight
        // on to saving and closing.
        Singleton<LuaScriptMgr>::Instance().CallLuaFunction("Stop");
    }
    // Comes after "Stop", so that what the scripts store there is saved too.
    save_all();
    native::finish_connections();
    HttpAccessor::Instance().OnDestroy();
    TexDecoder::Instance().OnDestroy();
    ResService::Instance().OnDestroy();
    VLog::Log("vn_log_extended_use_memory:{0}", heap_in_megabytes());
    VLog::Log("[keypath] zClientProxy_OnQuitGame_end");
}

}  // namespace client
