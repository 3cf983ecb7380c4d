// `HardWareQuality`: what the device can do, and how much work the game spends on it.
//
//     HardWareQuality::Init();                                  // asks the device, at start-up
//     HardWareQuality::GetQualityInfo().mParticleBalanceCount   // the tuning in force
//
// Scripts choose the level from what `Init` found, and fill the three tuning records; nothing here
// chooses by itself. Setting the player's level also sets the engine up for it. Records are shared:
// a change of a field, and a record put in place of another, hold from the next look on.
//
// Until `Init`, the device counts as one that has image effects, render textures, stencil and ASTC,
// and nothing else. Main thread.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/math.h"
#include "engine/reset.h"

namespace engine {
template <typename T>
class Describe;
}

namespace client {

class HardWareQuality {
public:
    enum QualityLevelType { Low, Medium, High, Movie };

    // Distances are in metres, times in seconds.
    struct QualityInfo {
        float mCameraClipFar = 120;
        float mTerrainLayerCullDistance = 45;
        float mObjectLayerClipDistance = 35;
        float mMonsterLayerCullDistance = 35;
        float mNPCLayerCullDistance = 35;
        float mStaticEffectLayerCullDistance = 30;
        std::int32_t mTargetFrameRate = 30;
        std::int16_t mParticleBalanceCount = 60;  // particle systems active at one time
        float mFxUpdateFrequency = 60;            // between sweeps of unused effects,
        float mFxTemplateLiveTime = 120;          // which stay for so long
        float mUpdateFrequency = 20;              // the same for pooled scene objects
        float mWornTime = 180;
        engine::Vector2 mSceneEffectAoiRadis = {70, 80};
        std::int32_t mSceneEffectCount = 20;
        std::int32_t mPlayerCount = 20;
        std::int32_t mPlayerWingCount = 20;
        float mMemoryVailRatio = 0.2f;
        float mMemoryBaselineRatio = -1;
        std::int32_t mGCWeightThreshold = 400;

        static void describe(engine::Describe<QualityInfo>& c);
    };
    using Record = std::shared_ptr<QualityInfo>;

    static inline Record mHighQuality = std::make_shared<QualityInfo>();  // also for films
    static inline Record mMediumQuality = std::make_shared<QualityInfo>();
    static inline Record mLowQuality = std::make_shared<QualityInfo>();

    // ---- The device ----
    static inline std::string deviceModel;
    static inline std::string processorType;
    static inline int processorCount = 0;    // as the engine counts them,
    static inline int cpuCores = 0;          // and the host
    static inline double processorFreq = 0;  // the highest, in 1024 kHz
    static inline int systemMemorySize = 0;  // MB
    static inline std::string graphicsDeviceVersion;
    static inline std::string graphicsDeviceName;
    static inline int graphicsMemorySize = 0;  // MB
    static inline int graphicsPixelFillrate = 0;
    static inline bool supportImageEffects = true;
    static inline bool supportRenderTexture = true;
    static inline int supportStencilBuffer = 1;
    static inline bool supportRenderTextureARGBHalf = false;
    static inline bool supportRenderTextureRGB111110Float = false;
    static inline bool supportRenderTextureDefaultHDR = false;
    static inline bool supportTextureRGBAHalf = false;
    static inline bool supportTextureFormatASTC = true;

    static void Init();
    static void PrintDeviceInfo();
    static std::string GetDeviceHareWareInfo();

    static bool IsMetalGraphicAPI() { return isMetalGraphicAPI; }
    static bool SupportImageEffects() { return supportImageEffects && supportRenderTexture; }
    static bool SupportStencilBuffer() { return supportStencilBuffer > 0; }
    static bool SupportTextureFormatASTC() { return supportTextureFormatASTC; }
    static bool ModelCanLoadASTCTexture();
    static bool SceneCanLoadASTCTexture();
    // Whether models may be animated on the graphics processor. Decided once.
    static bool SupportAnimationInstance();

    // ---- The level; what is out of range counts as the nearest ----
    static void SetFirstQualityLevel(int level);  // the one that suits the device: only kept
    static QualityLevelType GetFirstQualityLevel() { return mFirstQualityLevel; }
    static void SetPlayerQualityLevel(int level);
    static QualityLevelType GetPlayerQualityLevel() { return mPlayerQualityLevel; }
    static bool IsPlayerQualityLow() { return mPlayerQualityLevel == Low; }
    static bool IsPlayerQualityMedium() { return mPlayerQualityLevel == Medium; }
    static bool IsPlayerQualityLowOrMedium() { return mPlayerQualityLevel <= Medium; }

    // ---- The tuning ----
    static void SetHighQualityInfo(Record info) { mHighQuality = std::move(info); }
    static void SetMediumQualityInfo(Record info) { mMediumQuality = std::move(info); }
    static void SetLowQualityInfo(Record info) { mLowQuality = std::move(info); }
    static QualityInfo& GetQualityInfo() { return *record(); }
    static std::int32_t GetGCWeightThreshold() { return GetQualityInfo().mGCWeightThreshold; }
    static std::int16_t GetParticleBalanceCount() { return GetQualityInfo().mParticleBalanceCount; }
    static std::int32_t GetTargetFrameRate() { return GetQualityInfo().mTargetFrameRate; }
    static int GetParseSceneMatCntPerFrame();

    // ---- The engine ----
    static void SetQualitySetting(int level);  // its preset alone
    static void SetPixelLightCount(int count);
    static void SetvSyncCount(int count);
    // The engine simulates no flat physics: the second switch does nothing.
    static void OpenPhysicsSimulation(bool physics3d, bool physics2d);
    static void SetCameraQuality() {}  // scripts made for an older client call it

    static void describe(engine::Describe<HardWareQuality>& c);

private:
    static inline QualityLevelType mPlayerQualityLevel = Low;
    static inline QualityLevelType mFirstQualityLevel = Low;
    static inline bool supportInstancing = false;
    static inline bool isMetalGraphicAPI = false;

    static const Record& record();
    static const engine::Reset reset_;
};

}  // namespace client
