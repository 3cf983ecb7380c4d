/*
 * Holds a light's settings and reports changes to VLightManager: colour and intensity through
 * SetLightColor, range and placement through SetLightDir, the type through Init. Setters report at
 * once, while update compares with the values it saw last and so catches changes that bypass them.
 * Setters leave those last values alone, so a changed colour is reported again in the next update.
 */
#include "render/lighting/v_light.h"

#include <utility>

#include "engine/object/describe.h"
#include "engine/scene/transform.h"
#include "render/lighting/v_light_manager.h"

namespace client {
namespace {

// Remembers the value, and tells whether it is new.
template <typename T>
bool renew(T& last, const T& now) {
    return std::exchange(last, now) != now;
}

}  // namespace

void VLight::set_LightType(VLightType type) {
    lightType = type;
    VLightManager::Instance().Init();
}

void VLight::set_Color(engine::Color color) {
    mColor = color;
    VLightManager::Instance().SetLightColor();
}

void VLight::set_Intensity(float intensity) {
    mIntensity = intensity;
    VLightManager::Instance().SetLightColor();
}

void VLight::set_Range(float range) {
    mRange = range;
    VLightManager::Instance().SetLightDir();
}

void VLight::set_LDir(engine::Vector3 direction) {
    mDir = direction;
    VLightManager::Instance().SetLightDir();
}

void VLight::set_LowProfilerLight(bool marked) {
    mLowProfilerLight = marked;
    VLightManager::Instance().Reset();
}

void VLight::enable() { VLightManager::Instance().AddLight(*this); }

// Static, so that switching off doesn't go through Instance(), which makes a manager where there
// is none.
void VLight::disable() { VLightManager::take_out(*this); }

void VLight::update() {
    bool tinted = renew(lastColor, mColor);
    // With `||` a changed colour would skip this call, and a simultaneous change of intensity
    // would be reported again a frame later.
    tinted |= renew(lastIntensity, mIntensity);
    if (tinted) VLightManager::Instance().SetLightColor();

    bool moved = false;
    // A directional light that is moved but not turned reports nothing.
    if (lightType == VLightType::Point) {
        moved = renew(lastPosition, transform().position());
        moved |= renew(lastRange, mRange);
    } else if (lightType == VLightType::Directional) {
        moved = renew(lastRotation, transform().rotation());
    }
    if (moved) VLightManager::Instance().SetLightDir();
}

void VLight::describe(engine::Describe<VLight>& c) {
    c.base<Component>()
        .stored<&VLight::lightType>("lightType")
        .stored<&VLight::mColor>("mColor")
        .stored<&VLight::mIntensity>("mIntensity")
        .stored<&VLight::mRange>("mRange")
        .stored<&VLight::mLowProfilerLight>("mLowProfilerLight")
        .stored<&VLight::mDir>("mDir");
}

}  // namespace client
