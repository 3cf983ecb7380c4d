/*
 * Fades the colour, alpha or intensity of a mesh's shared material over a given time. Each `Init`
 * goes through `start_tween`, which takes hold of the material and starts the clock, and then
 * reads the start value; `show` turns the time into a share and hands it to the subclass's
 * `write`. Since the material is shared, whatever else draws with it changes too.
 */
#include "effects/props/scene_tweens.h"

#include <cmath>

#include "effects/props/scene_2d_effect_manager.h"
#include "engine/color.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "resources/shaders/shader_manager.h"

namespace client {

using engine::Color;
using engine::LuaFunction;
using engine::Material;

Material* shared_mesh_material(const engine::SceneObject& object) {
    const auto* const renderer = object.component<engine::MeshRenderer>();
    return renderer ? renderer->shared_material() : nullptr;
}

SceneTween::SceneTween() : TimedValue(Clock::kGame) {}
SceneTween::~SceneTween() = default;

Material* SceneTween::start_tween(float duration, LuaFunction callBack) {
    Material* const material = shared_mesh_material(object());
    // Leaving before any field is written keeps a tween that is already running as it was.
    if (!material) return nullptr;
    // This must come before the caller reads its start value, which is thus read with the battle
    // shader in place. Without that shader the material keeps its own.
    if (auto* const shader = Scene2DEffectManager::GetbattleShader()) material->set_shader(shader);
    mMaterial = material;
    mDuration = duration;
    begin(std::move(callBack));
    return material;
}

bool SceneTween::show(Moment time) {
    if (!mMaterial) return false;
    write(*mMaterial, share(time.now, mDuration));
    // The write comes before this test, so the call that reaches `mDuration` still writes its
    // value before the tween ends.
    return time.now < mDuration;
}

void SceneTween::conclude() { mMaterial = nullptr; }

void SceneChangeColor::Init(Color dstColor, float duration, LuaFunction callBack) {
    if (const Material* const material = start_tween(duration, std::move(callBack))) {
        mSrcColor = material->get<Color>(ShaderManager::ColorId);
        mDstColor = dstColor;
    }
}

void SceneChangeColor::write(Material& material, float share) {
    material.set(ShaderManager::ColorId, engine::mix(mSrcColor, mDstColor, share));
}

void SceneChangeAlpha::Init(float dstAlpha, float duration, LuaFunction callBack) {
    if (const Material* const material = start_tween(duration, std::move(callBack))) {
        mSrcColor = material->get<Color>(ShaderManager::ColorId);
        mDstAlpha = dstAlpha;
    }
}

void SceneChangeAlpha::write(Material& material, float share) {
    Color color = mSrcColor;
    // Red, green and blue stay as they were at the start; from alpha 1 to 0, a share of 0.25 gives
    // 0.75.
    color.a = std::lerp(color.a, mDstAlpha, share);
    material.set(ShaderManager::ColorId, color);
}

void SceneChangeIntensity::Init(float dstIntensity, float duration, LuaFunction callBack) {
    if (const Material* const material = start_tween(duration, std::move(callBack))) {
        mSrcIntensity = material->get<float>(ShaderManager::IntensityId);
        mDstIntensity = dstIntensity;
    }
}

void SceneChangeIntensity::write(Material& material, float share) {
    material.set(ShaderManager::IntensityId, std::lerp(mSrcIntensity, mDstIntensity, share));
}

void SceneTween::describe(engine::Describe<SceneTween>& c) { c.base<TimedValue>(); }
void SceneChangeColor::describe(engine::Describe<SceneChangeColor>& c) { c.base<SceneTween>(); }
void SceneChangeAlpha::describe(engine::Describe<SceneChangeAlpha>& c) { c.base<SceneTween>(); }
void SceneChangeIntensity::describe(engine::Describe<SceneChangeIntensity>& c) {
    c.base<SceneTween>();
}

}  // namespace client
