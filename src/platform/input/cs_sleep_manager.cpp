/*
 * Counts checks without a touch and, past a limit, lowers the screen's light and the frame rate.
 * `OnTick` drives it: `SetLight` puts it to sleep and `ResetLight` undoes that at the first check
 * that sees a touch. Both set the frame rate, then call the script's function, then tell the host.
 * `IsWakeUp` keeps either from being repeated at each check.
 */
#include "platform/input/cs_sleep_manager.h"

#include "core/log/vlog.h"
#include "engine/application/application.h"
#include "engine/application/input.h"
#include "engine/application/time.h"
#include "engine/object/describe.h"
#include "platform/platform_sdk.h"

namespace client {
namespace {

using engine::Input, engine::LuaFunction;

bool touched() {
    return !Input::touches().empty() || Input::mouse_button(0) || Input::mouse_button(1) ||
           Input::mouse_button(2);
}

}  // namespace

CSSleepManager::CSSleepManager() = default;
CSSleepManager::~CSSleepManager() = default;

void CSSleepManager::StartSleepManager(int light, int normal_rate, int sleeping_rate,
                                       int idle_checks) {
    VLog::Log("[key-path] StartSleepManager");
    sleepLight = light;
    normalFrameRate = normal_rate;
    pecificFrameRate = sleeping_rate;
    // The count so far stays, so a second start while running changes the limits but doesn't begin
    // the wait anew.
    maxIdelCount = idle_checks;
    canCheck = true;
}

void CSSleepManager::StopSleepManager() {
    canCheck = false;
    IsWakeUp = true;
    idelCount = 0;
}

void CSSleepManager::RegisterLuaFun(LuaFunction wakeup, LuaFunction sleep) {
    onWakeUp = std::move(wakeup);
    onSleep = std::move(sleep);
}

void CSSleepManager::OnTick() {
    if (!canCheck) return;
    curCheckTime += engine::Time::delta();
    if (curCheckTime < checkDeltaTime) return;
    // What exceeds the interval is dropped. At 30 frames a second two frames make a check of about
    // 0.067 seconds, so 6000 of them take some 400 seconds, not 300.
    curCheckTime = 0;

    if (touched()) {
        idelCount = 0;
        if (!IsWakeUp) ResetLight();
        // Set after `ResetLight`, so the waking function still finds it false.
        IsWakeUp = true;
    } else if (!IsWakeUp) {
        // Already asleep: without this branch the count would run up again and `SetLight` would be
        // repeated.
        idelCount = 0;
    } else if (++idelCount > maxIdelCount) {
        // With a limit of 6000 this is reached at the 6001st idle check.
        SetLight(sleepLight);
        IsWakeUp = false;  // whatever the script has made of it
    }
}

void CSSleepManager::SetLight(int rate) {
    VLog::Log("[key-path] SleepManager sleep, set light to {0} and set targetFrameRate to {1}",
              rate, pecificFrameRate);
    engine::Application::target_frame_rate = pecificFrameRate;
    IsWakeUp = false;
    idelCount = 0;
    // A copy is called, since the script may register other functions meanwhile. It already finds
    // `IsWakeUp` false.
    LuaFunction(onSleep).call();
    PlatformSDK::Instance().CallPlatformFunc("SetLight", std::to_string(rate));
}

void CSSleepManager::ResetLight() {
    VLog::Log("[key-path] SleepManager wakeup, reset light and set targetFrameRate to {0}",
              normalFrameRate);
    engine::Application::target_frame_rate = normalFrameRate;
    idelCount = 0;
    LuaFunction(onWakeUp).call();
    PlatformSDK::Instance().CallPlatformFunc("ResetLight");
}

void CSSleepManager::describe(engine::Describe<CSSleepManager>& c) {
    using T = CSSleepManager;
    c.function<&T::shared>("GetInstance")
        .function<&T::StartSleepManager>("StartSleepManager",
                                         "light, normalRate, sleepingRate, idleChecks")
        .function<&T::RegisterLuaFun>("RegisterLuaFun", "wakeup(), sleep()")
        .function<&T::StopSleepManager>("StopSleepManager")
        .function<&T::OnTick>("OnTick")
        .function<&T::SetLight>("SetLight", "rate")
        .function<&T::ResetLight>("ResetLight")
        .property<&T::canCheck>("canCheck")
        .property<&T::IsWakeUp>("IsWakeUp");
}

}  // namespace client
