// `RainSplashes`: drops that burst on the ground around `target`.
//
// Nine emitters make a grid of square cells. The one in the middle sprays a ring that reaches as
// far as the others' cells; each of those covers its own. When the target enters another cell, that
// becomes the middle: the emitters beside it stay where they are, with their splashes, and the
// others go to the far side.
//
// The grid lies on what a ray down from the target meets on the layers "Water", "Terrain" and
// "Collider". At High it lies at the target's feet, and the shader puts each splash onto what the
// rain has captured from above, so none is seen under a roof.
#pragma once

#include <array>
#include <cstdint>

#include "engine/dice.h"
#include "engine/object/ref.h"
#include "scene/weather/rain/rain_splashes_look.h"
#include "scene/weather/weather.h"

namespace engine {
class Material;
class ParticleSystem;
class Transform;
}  // namespace engine

namespace client {

class RainSplashes : public Weather {
public:
    engine::Ref<engine::Transform> target;  // without one, the grid stays where it is

    void Apply(const RainSplashesLook& look);

    void enable() override;
    void late_update() override;
    void disable() override;
    void end() override;
    static void describe(engine::Describe<RainSplashes>& c);

private:
    static constexpr std::size_t kCells = 9;

    WeatherAssets InternalInit() override;
    void OnLoaded(const WeatherObjects& objects) override;
    void OnUpdate() override;
    void OnQualityChanged(Quality q) override;

    void add_emitter(std::size_t cell);
    void fit_to_cell(std::size_t cell);
    void enter(std::size_t cell);
    void SetTarget();
    void Reposition(engine::Vector3 center);
    float ground_below(engine::Vector3 point) const;

    RainSplashesLook look_{3, 2, 12, 0.2f, 0.2f, {5, 5, 5, 1}};
    engine::Ref<engine::Material> splashMat;
    std::array<engine::Ref<engine::ParticleSystem>, kCells> grid_;  // by cell, row by row
    std::uint32_t raycastLayer = 0;
    bool on_captured_ground_ = false;
    engine::Dice dice_;
};

}  // namespace client
