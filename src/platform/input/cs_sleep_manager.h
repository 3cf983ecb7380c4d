// `CSSleepManager`: saves power while nobody touches the screen. It dims it and slows the frames;
// the next touch, or a held mouse button, brings both back.
//
//     local sleep = CSSleepManager.GetInstance()
//     sleep:RegisterLuaFun(on_waking, on_falling_asleep)
//     sleep:StartSleepManager(20, 60, 10, 6000)     -- light 20 and 10 frames after five minutes
#pragma once

#include "core/singleton.h"
#include "engine/lua/values.h"

namespace client {

class CSSleepManager : public Singleton<CSSleepManager> {
public:
    CSSleepManager();
    ~CSSleepManager();

    static constexpr float checkDeltaTime = 0.05f;  // seconds; a frame has one check at most

    bool canCheck = false;
    bool IsWakeUp = true;

    // It falls asleep when more than `idle_checks` in a row saw no touch.
    void StartSleepManager(int light, int normal_rate, int sleeping_rate, int idle_checks);
    void StopSleepManager();  // light and frame rate stay as they are
    void RegisterLuaFun(engine::LuaFunction wakeup, engine::LuaFunction sleep);

    void OnTick();  // each frame

    void SetLight(int rate);  // falls asleep
    void ResetLight();        // `IsWakeUp` follows only with the next touch

    static void describe(engine::Describe<CSSleepManager>& c);

private:
    engine::LuaFunction onWakeUp, onSleep;
    int sleepLight = 0, normalFrameRate = 0, pecificFrameRate = 0;
    int idelCount = 0, maxIdelCount = 6000;
    float curCheckTime = 0;
};

}  // namespace client
