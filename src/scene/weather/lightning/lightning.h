// `Lightning`: bolts that strike where the camera looks.
//
//     lightning->Apply(look);
//     lightning->Strike({x, z}, 10, 3, 0.5f, TweenType::Cubic_EaseIn);    // as bright as that
//
// It keeps a reserve of bolts, which are built one at a time over many frames, and begins to fill
// it again once it is used up. Each strike takes a new one from there. It does nothing while there
// is none, or while as many strike as the look allows. Switched off, it ends those that strike and
// the bolt that is being built; the reserve stays.
#pragma once

#include <vector>

#include "core/math/tween.h"
#include "scene/weather/lightning/lightning_core.h"
#include "scene/weather/lightning/lightning_look.h"
#include "scene/weather/weather.h"

namespace client {

class Lightning : public Weather {
public:
    void Apply(const LightningLook& look);
    void Strike(engine::Vector2 center, float from, float to, float duration, TweenType tweenType);
    void ReleaseMeshPool();

    void awake() override;
    void disable() override;
    void end() override { ReleaseMeshPool(); }
    static void describe(engine::Describe<Lightning>& c);

private:
    struct LightningCoreData {
        float duration, accumulation;  // seconds, and how many have passed
        float from, to;                // intensity
        TweenType tweenType;
        engine::Ref<LightningCore> inst;
        bool over() const { return !(duration >= accumulation); }
    };

    WeatherAssets InternalInit() override;
    void OnUpdate() override;
    void OnQualityChanged(Quality) override {}

    LightningCore* add_core(std::string_view name);
    void forget_ended();
    void keep_instances();
    void keep_reserve();
    void show_strikes();
    void GenerateLightningMesh();
    void take_back(const LightningCoreData& strike);

    LightningLook look_;
    engine::Dice dice_;
    engine::Ref<engine::Shader> shader_;
    int layer_ = -1;

    engine::Ref<LightningCore> generator;
    engine::Routine generating_;
    bool bRunGenerateThread = false;  // the reserve is being filled

    std::vector<engine::Ref<LightningCore>> lightningInstancePool;
    std::vector<LightningCoreData> activeLightningInstanceList;
    std::vector<engine::Ref<engine::Mesh>> lightningMeshPool;
};

}  // namespace client
