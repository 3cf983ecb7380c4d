/*
 * Keeps two stocks, hidden objects and finished bolt meshes, and joins one of each for a strike.
 * An update first drops references to ended objects, then matches the number of objects to the
 * look, tops up the meshes and moves the running strikes along their curves. A mesh goes from the
 * generator's callback into the reserve and on to the striking object, which destroys it when the
 * strike is over, while the object returns to its pool. Nothing happens until `awake` has made the
 * generator and the shader is there.
 */
#include "scene/weather/lightning/lightning.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/application/time.h"
#include "engine/color.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/meshes/mesh.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {
namespace {

using engine::Vector2;
using engine::Vector3;

constexpr int kMostBolts = 16;  // that are ready or strike: the largest take 23 MB each

}  // namespace

void Lightning::awake() {
    dice_ = engine::Dice(std::uint64_t(engine::Time::real() * 1000));
    generator = add_core("Generator");
}

WeatherAssets Lightning::InternalInit() {
    shader_ = WeatherSystemGeneralInterface::LoadShader("Weather/Lightning");
    layer_ = WeatherSystemGeneralInterface::FindLayer("VeryFar");
    return {};
}

LightningCore* Lightning::add_core(std::string_view name) {
    engine::SceneObject* const made = engine::SceneObject::create(name);
    made->transform().set_parent(&transform(), false);
    return made->add_component<LightningCore>();
}

void Lightning::Apply(const LightningLook& look) {
    look_ = look;
    // Both limits are turned into `std::size_t` later, where -1 would be a huge number and
    // `keep_instances` would go on adding objects; the clamp makes it 0.
    look_.maxReserve = std::clamp(look.maxReserve, 0, kMostBolts);
    look_.maxNumOfLightning = std::clamp(look.maxNumOfLightning, 0, kMostBolts);
    if (!generator) return;
    generator->randomMidOffsetRadius = look.randomMidOffsetRadius;
    generator->randomRotation = look.randomRotation;
    generator->widthAttenuation = look.widthAttenuation;
    generator->segmentWidth = look.segmentWidth;
}

void Lightning::Strike(Vector2 center, float from, float to, float duration, TweenType tweenType) {
    forget_ended();
    if (lightningInstancePool.empty() || lightningMeshPool.empty()) return;
    const engine::Ref<LightningCore> inst = lightningInstancePool.back();
    lightningInstancePool.pop_back();

    const engine::Camera* const eye = engine::Camera::main();
    const float yaw = eye ? glm::radians(eye->transform().euler_angles().y)
                          : dice_.between(0.0f, 2 * std::numbers::pi_v<float>);
    const float distance = dice_.between(look_.minPolarRadius, look_.maxPolarRadius);
    // Yaw 0 looks along z. From a centre of (10, 20), a yaw of 90 degrees and a distance of 180
    // give (190, 20), which is (190, 0, 20) in the world; the heights are in the mesh.
    const Vector2 place = center + Vector2(std::sin(yaw), std::cos(yaw)) * distance;
    inst->transform().set_position({place.x, 0, place.y});

    inst->set_outsideColor(engine::to_color32(look_.outsideColor));
    inst->set_insideColor(engine::to_color32(look_.insideColor));
    // The object owns the mesh from here on, so it has to leave the reserve, or `ReleaseMeshPool`
    // would destroy it again.
    inst->SetMesh(lightningMeshPool.back().get());
    lightningMeshPool.pop_back();
    activeLightningInstanceList.push_back({duration, 0, from, to, tweenType, inst});
}

void Lightning::ReleaseMeshPool() {
    for (const auto& mesh : lightningMeshPool) engine::destroy(mesh.get());
    lightningMeshPool.clear();
}

void Lightning::disable() {
    std::exchange(generating_, nullptr).stop();
    for (const LightningCoreData& strike : activeLightningInstanceList) take_back(strike);
    activeLightningInstanceList.clear();
}

// Destroys the bolt, which serves for one strike, and hides the object for the next. Removing the
// entry is left to the callers, who are going through the list.
void Lightning::take_back(const LightningCoreData& strike) {
    if (!strike.inst) return;
    strike.inst->SetMesh(nullptr);
    strike.inst->object().set_active(false);
    lightningInstancePool.push_back(strike.inst);
}

// Scripts can reach the objects below this one, and end them.
void Lightning::forget_ended() {
    std::erase(lightningInstancePool, nullptr);
    std::erase_if(activeLightningInstanceList, [](const auto& strike) { return !strike.inst; });
}

void Lightning::OnUpdate() {
    if (!shader_ || !generator) return;
    forget_ended();
    keep_instances();
    keep_reserve();
    show_strikes();
}

void Lightning::keep_instances() {
    const auto most = std::size_t(look_.maxNumOfLightning);
    const auto total = [this] {
        return lightningInstancePool.size() + activeLightningInstanceList.size();
    };
    while (total() < most) {
        LightningCore* const made = add_core("Lightning Instance");
        made->Initialzie(shader_.get());
        made->object().set_active(false);
        if (layer_ >= 0) made->object().set_layer(layer_);
        lightningInstancePool.push_back(made);
    }
    // Objects that strike are left until they are back in the pool. If the limit drops from 5 to 2
    // while 4 strike, the idle one goes now and two more after their strikes.
    while (total() > most && !lightningInstancePool.empty()) {
        engine::destroy(&lightningInstancePool.back()->object());
        lightningInstancePool.pop_back();
    }
}

void Lightning::keep_reserve() {
    const auto most = std::size_t(look_.maxReserve);
    const std::size_t building = generating_.running();
    const auto total = [&] { return lightningMeshPool.size() + building; };
    // Filling starts at none and stops at the limit, with the bolt being built counted in. With a
    // limit of 3 it builds three, then rests while 2 or 1 are left. With 0 the second line undoes
    // the first.
    if (total() == 0) bRunGenerateThread = true;
    if (total() >= most) bRunGenerateThread = false;
    while (total() > most && !lightningMeshPool.empty()) {
        engine::destroy(lightningMeshPool.back().get());
        lightningMeshPool.pop_back();
    }
    if (bRunGenerateThread && !building) GenerateLightningMesh();
}

void Lightning::GenerateLightningMesh() {
    // Every pass at least doubles the segments: 12 make 4096 even without forks, so the look can't
    // ask for more.
    generator->iteration =
        std::clamp(dice_.between(look_.minJitterIntensity, look_.maxJitterIntensity), 0,
                   BoltShape::kMostIterations);
    generator->maxForkGeneration =
        std::clamp(dice_.between(look_.minForkDensity, look_.maxForkDensity), 0,
                   BoltShape::kMostForkGenerations);
    generator->forkLengthScalar = dice_.between(look_.minForkScale, look_.maxForkScale);

    const float startHeight = dice_.between(look_.startHeightLower, look_.startHeightUpper);
    const float endHeight = dice_.between(look_.endHeightLower, look_.endHeightUpper);
    const float lean = glm::radians(dice_.between(-look_.polarAngle, look_.polarAngle));
    // The end lies one unit to the side of the start, turned from the z axis: 60 degrees gives
    // (0.87, endHeight, 0.5).
    generating_ = generator->Generate(
        look_.frame, {0, startHeight, 0}, {std::sin(lean), endHeight, std::cos(lean)},
        [this](engine::Mesh* bolt) { lightningMeshPool.push_back(bolt); });
}

void Lightning::show_strikes() {
    for (const auto& strike : activeLightningInstanceList) {
        if (strike.over()) take_back(strike);
    }
    std::erase_if(activeLightningInstanceList, [](const auto& strike) { return strike.over(); });
    for (auto& [duration, accumulation, from, to, tweenType, inst] : activeLightningInstanceList) {
        const float time = duration > 0 ? accumulation / duration : 1;
        const float eased = engine::clamp01(Tween::tweenTo(time, tweenType));
        inst->object().set_active(true);
        inst->set_intensity(from + (to - from) * eased);
        // Added after showing, so that a strike begins at 0. With a duration of 0.5 and frames of
        // 0.2 it shows at 0, 0.4 and 0.8 of its way, and is over at 0.6 seconds.
        accumulation += engine::Time::delta();
    }
}

void Lightning::describe(engine::Describe<Lightning>& c) { c.base<Weather>(); }

}  // namespace client
