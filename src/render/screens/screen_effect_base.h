// `ScreenEffectBase`: a screen effect that is written in Lua. It sits on the first UI camera, hands
// its steps to the script, and shows a mesh that covers that camera's view.
//
//     local effect = ScreenEffectBase.Create(self, nil, OnEnable, nil, nil, nil, OnUpdate, nil)
//     ScreenEffectBase.render.material = frost
//     effect.enabled = false
//
// Each function gets the table. There is one such effect at a time: `Create` replaces the last.
#pragma once

#include "engine/lua/values.h"
#include "engine/scene/component.h"

namespace engine {
class Mesh;
class Renderer;
}  // namespace engine

namespace client {

class ScreenEffectBase : public engine::Component {
public:
    using Function = engine::LuaFunction;

    // Of the shared object "ScreenEffectMesh". The script gives it a material.
    static inline engine::Ref<engine::Renderer> render;
    static inline engine::Ref<engine::Mesh> mesh;

    // Null without a UI camera. `onEnable` is called by this alone.
    static ScreenEffectBase* Create(engine::LuaTable table, Function onPreRender, Function onEnable,
                                    Function onDisable, Function onDestroy, Function onPostRender,
                                    Function onUpdate, Function onLateUpdate);
    void Clear() { script_ = {}; }

    void update() override { call(script_.update); }
    void late_update() override { call(script_.late_update); }
    void before_render() override { call(script_.before_render); }
    void after_render() override { call(script_.after_render); }
    void disable() override;
    void end() override;
    static void describe(engine::Describe<ScreenEffectBase>& c);

private:
    struct Script {
        engine::LuaTable table;
        Function before_render, disable, end, after_render, update, late_update;
    };

    void call(const Function& function) const;

    Script script_;
};

}  // namespace client
