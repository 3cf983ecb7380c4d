// `Snow`: snowfall around `movingRef`, which is the player or the camera.
//
// Veils and far flakes drift on a dome at the height of `heightRef`. Ahead of the player, three
// emitters make single flakes and two kinds of streaks: one kind from a fixed height, the other
// two from a place on a sphere. What has fallen out of them stays in the world. Quality changes
// nothing.
#pragma once

#include "engine/object/ref.h"
#include "scene/weather/snow_look.h"
#include "scene/weather/weather.h"

namespace engine {
class Material;
class MeshFilter;
class ParticleSystem;
class Transform;
}  // namespace engine

namespace client {

class Snow : public Weather {
public:
    // Without both of these everything stays where it is.
    engine::Ref<engine::Transform> heightRef, movingRef;

    // A kind of snow whose lifetime isn't above 0 doesn't fall.
    void Apply(const SnowLook& look);

    void late_update() override;
    void end() override;
    static void describe(engine::Describe<Snow>& c);

private:
    WeatherAssets InternalInit() override;
    void OnLoaded(const WeatherObjects& objects) override;
    void OnQualityChanged(Quality) override {}

    engine::ParticleSystem& add_emitter(std::string_view name, engine::Material* material);
    engine::ParticleSystem& add_streaks(std::string_view name);
    void add_dome();

    SnowLook look_;
    engine::Ref<engine::MeshFilter> coldDome;
    engine::Ref<engine::Material> coldDomeMat, snowPieceMat, snowStretchMat;
    engine::Ref<engine::ParticleSystem> piecePS, fixStretchPS, tanStretchPS;
};

}  // namespace client
