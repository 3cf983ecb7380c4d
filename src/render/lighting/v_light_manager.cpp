/*
 * Keeps directional and point lights in two lists and writes their counts, colours and places to
 * the shaders' global values. `AddLight` and `RemoveLight` end in `Reset`, which publishes
 * everything again; the three setters publish one part each. The free functions do the writing and
 * read `profilerLevel`, which lives outside the manager, so a level set before there is one still
 * counts.
 */
#include "render/lighting/v_light_manager.h"

#include <array>

#include "engine/graphics/shading/shader_globals.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "engine/scene/scene.h"
#include "render/lighting/light_colors.h"
#include "render/lighting/v_light.h"

namespace client {
namespace {

using engine::Property;
using engine::Vector4;
using Lights = std::span<const engine::Ref<VLight>>;

constexpr std::size_t kSlots = 4;

engine::Ref<VLightManager> mInstance;
int profilerLevel = 2;
const engine::Reset reset{mInstance, profilerLevel};

const Property kCount = "VLightNum", kColors = "VLightColor", kDirections = "VLightDir";
const Property kPointCount = "VPointLightNum", kPointColors = "VPointLightColor",
               kPlaces = "VPointLightDir";

// The intensity goes in before the conversion to linear space. That conversion is a curve, so
// swapping the two would change the colour.
Vector4 color_of(const VLight& light) {
    return {engine::Vector3(channels_of(linear_color(scaled(light.Color(), light.Intensity())))),
            1};
}
Vector4 direction_to(const VLight& light) { return {-light.transform().forward(), 0}; }
Vector4 place_of(const VLight& light) { return {light.transform().position(), light.Range()}; }

// Writes all four slots each time, so one that has lost its light goes back to zero instead of
// keeping old values.
void publish_slots(Property name, Lights lights, Vector4 (*value)(const VLight&)) {
    std::array<Vector4, kSlots> slots{};
    for (std::size_t i = 0; i < std::min(lights.size(), kSlots); ++i) {
        if (!lights[i]) continue;
        const VLight& light = *lights[i];
        // At level 0 a marked light overwrites slot 0 and ends the loop. With A and B unmarked and
        // C marked, A takes slot 0, B slot 1, then C replaces A; the published count of 1 covers C
        // alone. Point lights never meet the condition, and a marked light past the fourth isn't
        // reached.
        const bool only_one = profilerLevel == 0 && light.LowProfilerLight() &&
                              light.LightType() == VLight::VLightType::Directional;
        slots[only_one ? 0 : i] = value(light);
        if (only_one) break;
    }
    engine::shader_globals().put(name, slots);
}

void publish_counts(Lights directional, Lights points) {
    // Three lights count as 1 at level 0, as 2 at level 1 and as 3 at any other.
    const std::size_t most = profilerLevel == 0 ? 1 : profilerLevel == 1 ? 2 : kSlots;
    engine::shader_globals().set(kCount, float(std::min(directional.size(), most)));
    engine::shader_globals().set(kPointCount, float(std::min(points.size(), most)));
}

void publish_colors(Lights directional, Lights points) {
    publish_slots(kColors, directional, color_of);
    publish_slots(kPointColors, points, color_of);
}

void publish_places(Lights directional, Lights points) {
    publish_slots(kDirections, directional, direction_to);
    publish_slots(kPlaces, points, place_of);
}

void publish_all(Lights directional, Lights points) {
    publish_counts(directional, points);
    publish_colors(directional, points);
    publish_places(directional, points);
}

}  // namespace

VLightManager& VLightManager::Instance() {
    if (mInstance) return *mInstance;
    // A scene's lights may wake before their manager's object is active.
    const auto found = engine::Scene::components<VLightManager>(true);
    mInstance = found.empty()
                    ? engine::SceneObject::create("LightManager")->add_component<VLightManager>()
                    : found.front();
    return *mInstance;
}

void VLightManager::SetLevel(int level) {
    profilerLevel = level;
    if (mInstance) mInstance->Reset();
}

void VLightManager::take_out(VLight& light) {
    if (mInstance) return mInstance->RemoveLight(light);
    publish_all({}, {});
}

void VLightManager::Init() {
    lights.clear();
    pointLights.clear();
    for (VLight* light : object().components_in_children<VLight>()) {
        if (light->active()) AddLight(*light);
    }
}

void VLightManager::AddLight(VLight& light) {
    // Compares addresses, so a light added twice keeps one entry. A light of neither type joins no
    // list.
    const auto join = [&](std::vector<engine::Ref<VLight>>& list, VLight::VLightType type) {
        if (light.LightType() != type) return;
        if (std::ranges::find(list, &light, &engine::Ref<VLight>::get) == list.end()) {
            list.emplace_back(&light);
        }
    };
    join(lights, VLight::VLightType::Directional);
    join(pointLights, VLight::VLightType::Point);
    Reset();
}

void VLightManager::RemoveLight(VLight& light) {
    // Both lists are swept, so a light whose type has changed since it joined is found too. Empty
    // references go as well, since the counts follow the lists' length.
    for (auto* list : {&lights, &pointLights}) {
        std::erase_if(*list, [&](const auto& known) { return !known || known.get() == &light; });
    }
    Reset();
}

void VLightManager::Reset() { publish_all(lights, pointLights); }
void VLightManager::SetLightNumber() { publish_counts(lights, pointLights); }
void VLightManager::SetLightColor() { publish_colors(lights, pointLights); }
void VLightManager::SetLightDir() { publish_places(lights, pointLights); }

void VLightManager::describe(engine::Describe<VLightManager>& c) { c.base<Component>(); }

}  // namespace client
