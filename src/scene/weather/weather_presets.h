// What authors set for each family of weather, as scenes keep it. Each has a preset: values that
// have proved themselves, to begin from.
#pragma once

#include <vector>

#include "core/math/tween.h"
#include "scene/weather/lightning/lightning_look.h"
#include "scene/weather/rain/rain_look.h"
#include "scene/weather/rain/rain_splashes_look.h"
#include "scene/weather/snow_look.h"

namespace engine {
template <typename T>
class Describe;
}

namespace client {

// One step of a brightness that changes over time.
struct FlashTweenData {
    float from = 0, to = 0;
    float duration = 0;  // seconds
    TweenType type = TweenType::Linear;

    static void describe(engine::Describe<FlashTweenData>& c);
};
struct StrikeTweenData : FlashTweenData {
    float delay = 0;

    static void describe(engine::Describe<StrikeTweenData>& c);
};

// The masks make a character's materials look wet: those of four parts of it.
struct RainConfig : RainLook, RainSplashesLook {
    engine::Vector4 b_MaskCoefficient{0}, b_MaskConsttant{0};
    engine::Vector4 f_MaskCoefficient{0}, f_MaskConsttant{0};
    engine::Vector4 tf_MaskCoefficient{0}, tf_MaskConsttant{0};
    engine::Vector4 s_MaskCoefficient{0}, s_MaskConsttant{0};

    static RainConfig preset(int selector);  // 2 is a lighter rain, all others are alike
    static void describe(engine::Describe<RainConfig>& c);
};

struct LightningConfig : LightningLook {
    std::vector<FlashTweenData> flashTweenData;
    std::vector<StrikeTweenData> strikeTweenData;
    engine::Vector2 center{0};      // where it strikes in a test
    float interval = 0, error = 0;  // only stored

    static LightningConfig preset();
    static void describe(engine::Describe<LightningConfig>& c);
};

// Its angles are in degrees.
struct SnowConfig : SnowLook {
    static SnowConfig preset();
    static void describe(engine::Describe<SnowConfig>& c);
};

}  // namespace client
