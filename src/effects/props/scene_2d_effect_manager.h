// `Scene2DEffectManager`: the effects of a battle scene's tile object, as scripts ask for them.
//
// No scene has such an object. Scripts may call all that concerns it, but nothing happens, and no
// callback is called. `scene_tweens.h` and `scene_ripple_effect.h` have the effects themselves.
#pragma once

#include "core/singleton.h"
#include "engine/object/ref.h"

namespace engine {
class Material;
class Shader;
}  // namespace engine

namespace client {

class Scene2DEffectManager : public Singleton<Scene2DEffectManager> {
public:
    static engine::Ref<engine::Shader> battleShader;
    static engine::Shader* GetbattleShader();  // looks it up while there is none

    // One with the battle shader becomes white, at intensity 1.
    void ResetBattleSceneTileMaterial(engine::Material* material);

    static void describe(engine::Describe<Scene2DEffectManager>& c);
};

}  // namespace client
