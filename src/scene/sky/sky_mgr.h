// `SkyMgr`: a scene's sky, as scripts know it. In every frame it runs its clock, places sun, moon
// and stars, and brings the sky's material up to date. The post-processing stack draws it:
//
//     stack.skyMgr = sky
//     stack.OpenDynamicSky, stack.OpenLightShaft = true, true
//     sky.timeline = 17.5
//
// It doesn't light the scene: scripts do that, by its `SunDir` and `DayTime`. Materials that are
// missing at its start are made, and end with it. A missing reference is logged once.
#pragma once

#include "render/stack/sky_base.h"
#include "scene/sky/game_clock.h"
#include "scene/sky/sky_terms.h"

namespace engine {
class Light;
}

namespace client {

class SkyMgr : public SkyBase, public GameClock {
public:
    engine::Ref<SkyParamCollection> skyParamCollection;
    engine::Ref<engine::Transform> mainLightTransform;  // clouds take the colour of its `Light`
    engine::Ref<engine::Transform> sky, moon, stars;    // `sky` is the root

    bool autoTime = false;    // the clock runs
    float timeSpeed = 0.05f;  // hours in a second
    float timeline = 10;      // the time of day, in hours
    bool bNight = false;      // the scripts' own

    void UpdateTime();
    void UpdateSky();

    // As things stand now; by the usual parameters while it has none.
    SkyTerms terms() const;

    std::optional<Look> look() const override;
    void start() override;
    void update() override;
    void end() override;
    static void describe(engine::Describe<SkyMgr>& c);

private:
    std::optional<Parts> parts() override;
    void UpdateSkyMaterial();

    engine::Ref<engine::Light> mainLight;
    float exposure = 0, rayleighScattering = 0;
    std::vector<engine::Ref<engine::Material>> own_materials_;
};

}  // namespace client
