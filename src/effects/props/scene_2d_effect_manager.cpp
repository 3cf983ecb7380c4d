/*
 * Offers scripts the interface for effects on a battle scene's tile. Only the shader lookup and
 * the reset of a material do any work here; the calls that concern a tile are all bound to
 * `without_a_tile`, which accepts their arguments and does nothing.
 */
#include "effects/props/scene_2d_effect_manager.h"

#include "engine/graphics/shading/material.h"
#include "engine/lua/values.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "resources/shaders/shader_manager.h"

namespace client {

engine::Ref<engine::Shader> Scene2DEffectManager::battleShader;

namespace {

using engine::Color;
using engine::LuaFunction;

// Gives null for the functions that return a pointer and nothing for the `void` ones. The
// arguments are dropped, so a `callBack` passed to one of them isn't called.
template <typename Result, typename... Parameters>
Result without_a_tile(Scene2DEffectManager&, Parameters...) {
    return Result();
}

}  // namespace

engine::Shader* Scene2DEffectManager::GetbattleShader() {
    // Looked up on first use and then shared by all callers; while the reference is empty, each
    // call searches again.
    if (!battleShader) {
        battleShader = ShaderManager::Instance().FindShader("V/Scene/SceneSpriteOrder5ForBattle");
    }
    return battleShader.get();
}

void Scene2DEffectManager::ResetBattleSceneTileMaterial(engine::Material* material) {
    // Materials with another shader keep their values; those of the battle shader go back to white
    // and an intensity of 1.
    if (!material || material->shader() != GetbattleShader()) return;
    material->set(ShaderManager::ColorId, Color{1, 1, 1, 1});
    material->set(ShaderManager::IntensityId, 1.0f);
}

void Scene2DEffectManager::describe(engine::Describe<Scene2DEffectManager>& c) {
    using T = Scene2DEffectManager;
    using Text = std::string_view;
    // The template arguments spell out each signature for the binding, so they have to agree in
    // number and order with the parameter names in the text beside them.
    c.base<Singleton<T>>()
        .property<&battleShader>("battleShader")
        .function<&GetbattleShader>("GetbattleShader")
        .function<&T::ResetBattleSceneTileMaterial>("ResetBattleSceneTileMaterial", "material")
        .function<&without_a_tile<engine::SceneObject*>>("GetBattleSceneTileObject")
        .function<&without_a_tile<engine::Material*>>("GetBattleSceneTileObjectMaterial")
        .function<&without_a_tile<void, float, float, float, float, float, float, float, float>>(
            "OpenScene2DRippleEffect",
            "centerX, centerY, waveIntensity, ringWidth, radius, maxWaveSpeed, minWaveSpeed, "
            "dampSpeed")
        .function<&without_a_tile<void, float, float, LuaFunction>>(
            "BeginScene2DChangeAlpha", "dstAlpha, duration, callBack()")
        .function<&without_a_tile<void, float, float, LuaFunction>>(
            "BeginScene2DChangeIntensity", "dstIntensity, duration, callBack()")
        .function<&without_a_tile<void, Color, float, LuaFunction>>("BeginScene2DChangeColor",
                                                                    "color, duration, callBack()")
        .function<&without_a_tile<void, float, float, float>>("SetBattleSceneScale", "x, y, z")
        .function<&without_a_tile<void, Text, float, float, float, float>>(
            "OpenScene2DWaveEffect", "name, tilingX, tilingY, speed, strength")
        .function<&without_a_tile<void, Text>>("ResetSceneBackGroundNormalEffect", "name")
        .function<&without_a_tile<void>>("ResetBattleSceneNormalEffect");
}

}  // namespace client
