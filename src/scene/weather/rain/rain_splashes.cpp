/*
 * Keeps nine particle emitters in a grid around the target, so that splashes surround it wherever
 * it goes. `InternalInit` makes the emitters and their one material, `OnLoaded` adds the texture,
 * and `Apply` sizes everything by the look. `OnUpdate` then follows the target: it deals the
 * emitters out to new cells through `kMoves` when the target leaves the middle one, and
 * `Reposition` places them all. At High, `late_update` also hands the material the map that
 * `RainOcclusion` draws from above, so it depends on that capture being on.
 */
#include "scene/weather/rain/rain_splashes.h"

#include <cmath>

#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/particles/particle_renderer.h"
#include "engine/graphics/particles/particle_system.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/object/describe.h"
#include "engine/physics/physics.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene_object.h"
#include "scene/weather/rain/rain_occlusion.h"
#include "scene/weather/weather_controller.h"

namespace client {
namespace {

using engine::ParticleSystem;
using engine::Vector3;
using engine::Vector4;

constexpr float BEYOND_RADIUS = 0.5f;  // the ring begins so far from the middle
constexpr int SEQUENCE_LENGTH = 21;
constexpr float DELAY_RANGE = 1;  // seconds
constexpr float kHeadHeight = 1.8f, kDeepestGround = 2000;

constexpr std::size_t kCenter = 4;
constexpr const char* kNames[]{"TopLeft", "Top",        "TopRight", "Left",       "Center",
                               "Right",   "BottomLeft", "Bottom",   "BottomRight"};

const engine::Property kCapture = "_RainCameraCollisionDepthMap", kPlanes = "_AuxCamParams",
                       kDirection = "_RainCameraForward", kPlace = "_RainCameraPos",
                       kProjection = "_RainCameraProjectionMatrix";

// By the cell that the target has entered: where the emitter of each cell goes.
constexpr std::uint8_t kMoves[][9]{
    {4, 5, 3, 7, 8, 6, 2, 1, 0}, {3, 4, 5, 6, 7, 8, 0, 1, 2}, {8, 3, 4, 5, 6, 7, 2, 1, 0},
    {1, 2, 0, 4, 5, 3, 7, 8, 6}, {0, 1, 2, 3, 4, 5, 6, 7, 8}, {2, 0, 1, 5, 3, 4, 8, 6, 7},
    {8, 7, 6, 1, 2, 3, 4, 5, 0}, {6, 7, 8, 0, 1, 2, 3, 4, 5}, {8, 7, 6, 5, 0, 1, 2, 3, 4},
};

// Rows go from far to near, +z first.
Vector3 offset_of(std::size_t cell) { return {int(cell % 3) - 1, 0, 1 - int(cell / 3)}; }

// From the middle, in cells; at most one and a half either way.
std::size_t cell_at(Vector3 way) {
    // Exactly -0.5 counts as the next cell, exactly 0.5 still as the middle. Since rows run from
    // +z down, z is subtracted: a way of (1, 0, 0.7) gives 4 + 1 - 3 = 2, "TopRight".
    const auto step = [](float way) { return way <= -0.5f ? -1 : way > 0.5f ? 1 : 0; };
    return std::size_t(int(kCenter) + step(way.x) - 3 * step(way.z));
}

}  // namespace

WeatherAssets RainSplashes::InternalInit() {
    for (const char* const ground : {"Water", "Terrain", "Collider"}) {
        raycastLayer |= engine::Layers::bit(WeatherSystemGeneralInterface::FindLayer(ground));
    }
    splashMat = engine::make<engine::Material>(
        WeatherSystemGeneralInterface::LoadShader("Weather/RainSplash"));
    for (std::size_t cell = 0; cell < kCells; ++cell) add_emitter(cell);
    set_enabled(false);
    // `OnLoaded` finds the texture by its place in this list.
    return {{"Textures/SplashSequence.png", &engine::class_of<engine::Texture2D>()}};
}

void RainSplashes::add_emitter(std::size_t cell) {
    engine::SceneObject* const child = engine::SceneObject::create(kNames[cell]);
    child->set_active(false);
    child->transform().set_parent(&transform(), false);
    ParticleSystem& system = *child->add_component<ParticleSystem>();
    // Stand-by values, most of which `Apply` replaces once there is a look.
    system.duration = 0;
    system.max_particles = 1;
    system.rate = 1;
    system.start_lifetime = 0;
    system.start_speed = 0;
    system.shape.scale = {1, 0, 1};
    system.sheet.columns = SEQUENCE_LENGTH;
    // All nine share the material, so that one change of texture, intensity or map reaches the
    // whole grid.
    child->component<engine::ParticleRenderer>()->set_shared_material(splashMat.get());
    grid_[cell] = &system;
}

void RainSplashes::OnLoaded(const WeatherObjects& objects) {
    if (splashMat) splashMat->set_main_texture(engine::as<engine::Texture2D>(objects[0]));
}

void RainSplashes::Apply(const RainSplashesLook& look) {
    look_ = look;
    for (std::size_t cell = 0; cell < kCells; ++cell) {
        if (!grid_[cell]) continue;
        ParticleSystem& system = *grid_[cell];
        // A different delay for each emitter keeps the nine from starting in step.
        system.start_delay = dice_.between(0.0f, DELAY_RANGE);
        system.start_lifetime = look.lifeTime;
        system.start_size = look.splashSize;
        // As many drops a second as keep `maxParticles` alive: 12 drops that live 0.2 seconds need
        // 60. The floor of 0.01 avoids a division by zero. The outer cells get the same rate, but
        // their own cap of `minParticles`.
        system.rate = float(look.maxParticles) / std::max(0.01f, look.lifeTime);
        fit_to_cell(cell);
    }
    SetTarget();
    if (!splashMat) return;
    splashMat->set("_Intensity", look.intensity);
    splashMat->set("_SplashSize", look.splashSize);
}

void RainSplashes::fit_to_cell(std::size_t cell) {
    ParticleSystem& system = *grid_[cell];
    if (cell == kCenter) {
        // The ring runs from 0.5 to one and a half cells. With a side of 12, the tube is (18 -
        // 0.5) / 2 = 8.75 and the radius 9.25, which reaches from 0.5 to 18.
        const float tube = (1.5f * look_.sideLen - BEYOND_RADIUS) / 2;
        system.max_particles = look_.maxParticles;
        system.shape = {true, tube + BEYOND_RADIUS, tube, {90, 0, 0}, {1, 1, 0}};
    } else {
        system.max_particles = look_.minParticles;
        system.shape = {.scale = {look_.sideLen, 0, look_.sideLen}};
    }
}

void RainSplashes::enter(std::size_t cell) {
    // A copy, since the loop writes cells that it has yet to read. Each row of `kMoves` must name
    // every cell once, or an emitter would be lost. On entering "Right", the emitter of "Top"
    // becomes "TopLeft" and stays in place, while that of "TopLeft" goes round to "TopRight".
    const auto before = grid_;
    for (std::size_t i = 0; i < kCells; ++i) grid_[kMoves[cell][i]] = before[i];
    for (std::size_t i = 0; i < kCells; ++i) {
        if (!grid_[i]) continue;
        grid_[i]->object().set_name(kNames[i]);
        // The old middle is an outer cell now and the new one was, so their shapes and caps have
        // to change.
        fit_to_cell(i);
    }
}

void RainSplashes::SetTarget() {
    // Raised by half a splash, as `OnUpdate` does too. Without a target the grid goes to the
    // world's origin.
    Reposition(target ? target->position() + engine::kUp * (look_.splashSize / 2) : Vector3(0));
}

void RainSplashes::Reposition(Vector3 center) {
    for (std::size_t cell = 0; cell < kCells; ++cell) {
        if (!grid_[cell]) continue;
        grid_[cell]->transform().set_position(center + offset_of(cell) * look_.sideLen);
    }
}

float RainSplashes::ground_below(Vector3 point) const {
    // Starts 1.8 above the point, so that ground a little higher than the feet is still met. If
    // nothing is hit, the point's own height serves.
    const engine::Ray down{point + engine::kUp * kHeadHeight, -engine::kUp};
    const auto hit = engine::Physics::raycast(down, kDeepestGround, raycastLayer);
    return hit ? hit->point.y : point.y;
}

// When the rain has placed its camera for this frame. It captures nothing unless it is at High too:
// the splashes are at the target's feet then.
void RainSplashes::late_update() {
    if (!on_captured_ground_) return;
    const auto& weather = WeatherController::Instance;
    const RainOcclusion* const occlusion = weather ? weather->rain_occlusion() : nullptr;
    const engine::Camera* const above = occlusion ? occlusion->rainCollisionCam() : nullptr;
    // The camera above has a target only while the rain captures, so without one the material
    // keeps its former values.
    if (!splashMat || !above || !above->target()) return;
    const Vector3 down = above->transform().forward();
    splashMat->set(kCapture, above->target());
    splashMat->set(kPlanes, Vector4(0, 0, above->near_plane(), above->far_plane()));
    // The last component is how steeply the camera looks down: 1 when straight down.
    splashMat->set(kDirection, Vector4(down, -down.y));
    splashMat->set(kPlace, Vector4(above->transform().position(), 0));
    splashMat->set(kProjection, occlusion->GetCameraProjectionMatrix());
}

void RainSplashes::OnUpdate() {
    if (!target || !grid_[kCenter]) return;
    const Vector3 feet = target->position();
    const Vector3 way =
        (feet - grid_[kCenter]->transform().position()) / std::max(0.01f, look_.sideLen);
    // Farther than the grid reaches, as after a jump, there is no cell to enter and the whole grid
    // moves. Written as a negation, so that a NaN ends up here too.
    if (!(std::abs(way.x) <= 1.5f && std::abs(way.z) <= 1.5f)) return SetTarget();
    if (const std::size_t cell = cell_at(way); cell != kCenter) enter(cell);

    // Read after `enter`, when the middle is the emitter that already stands in the entered cell.
    // With a side of 12 and the target 7 to the right, the way is 0.58 and the middle moves by 12.
    Vector3 center = grid_[kCenter]->transform().position();
    center.y = (on_captured_ground_ ? feet.y : ground_below(feet)) + look_.splashSize / 2;
    Reposition(center);
}

void RainSplashes::OnQualityChanged(Quality q) {
    if (q == Quality::None) return;
    engine::Shader* const shader = splashMat ? splashMat->shader() : nullptr;
    if (shader && !shader->supported()) _quality = Quality::Low;
    on_captured_ground_ = q == Quality::High;
    if (shader) shader->set_max_level(on_captured_ground_ ? 500 : 100);
}

void RainSplashes::enable() {
    // Before the emitters wake, so that no splash appears at their former place.
    SetTarget();
    for (const auto& system : grid_) {
        if (system) system->object().set_active(true);
    }
}

void RainSplashes::disable() {
    for (const auto& system : grid_) {
        if (system) system->object().set_active(false);
    }
}

void RainSplashes::end() { engine::destroy(splashMat.get()); }

void RainSplashes::describe(engine::Describe<RainSplashes>& c) { c.base<Weather>(); }

}  // namespace client
