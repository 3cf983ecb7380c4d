/*
 * Blows on a tree's material in gusts. In each frame update counts down to the next gust, has
 * pick_gust choose a new goal when the time is up, and writes a speed eased from the last goal's
 * reach to the new one. While mat is unset, find_material is tried again in each frame and nothing
 * else happens.
 */
#include "scene/tree_wind_manager.h"

#include <algorithm>

#include "core/math/tween.h"
#include "engine/application/time.h"
#include "engine/finite.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {

bool TreeWindManager::find_material() {
    const auto* const renderer = object().component<engine::MeshRenderer>();
    engine::Material* const shared = renderer ? renderer->shared_material() : nullptr;
    if (!shared || !shared->shader() || shared->shader()->name() != "Scene/SpeedTree") return false;
    mat = shared;
    return true;
}

void TreeWindManager::pick_gust() {
    const float r = float(random() >> 7) * 0x1p-24f;  // of 31 bits; never 1
    // The new gust starts from the wind as it is now, so the speed does not jump.
    lastWindSpeed = currentWindSpeed;
    // The cube favours low values: an r of 0.5 gives -0.75, and only above about 0.79 does the
    // wind blow along direct.
    newWindSpeed = engine::Vector4(direct * (2 * r * r * r - 1) * strength, 0, 0);
    timeSinceLastThing = changeWindPerTime;
}

void TreeWindManager::update() {
    if (!mat && !find_material()) return;
    timeSinceLastThing -= engine::Time::delta();
    if (timeSinceLastThing <= 0) pick_gust();

    // Without a positive span there is nothing to divide by, and the new speed holds at once.
    const float progress =
        changeWindPerTime > 0 ? (changeWindPerTime - timeSinceLastThing) / changeWindPerTime : 1;
    const float eased = engine::clamp01(Tween::tweenTo(progress, TweenType::Sine_EaseInOut));
    currentWindSpeed = lastWindSpeed + (newWindSpeed - lastWindSpeed) * eased;
    static const engine::Property kWindSpeed = "WindSpeed";
    mat->set(kWindSpeed, currentWindSpeed);
}

void TreeWindManager::describe(engine::Describe<TreeWindManager>& c) {
    c.base<Component>()
        .stored<&TreeWindManager::valid>("valid")
        .stored<&TreeWindManager::mat>("mat")
        .stored<&TreeWindManager::direct>("direct")
        .stored<&TreeWindManager::strength>("strength")
        .stored<&TreeWindManager::changeWindPerTime>("changeWindPerTime");
}

}  // namespace client
