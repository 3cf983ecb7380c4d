// A running game with the sample's effects and some small ones, whose scripts ask for them:
//
//     lua("a = place('puff', { fxType = Scene.PlayLoop }, 'a')");   // tells "a", then "a gone"
//     lua("b = attach(model, 'puff', Stick.Follow, { FxType = Attached.StaticFx }, 'b')");
//
// "puff" is one particle of size 2 that lives a second; it has the details "fine_gj" and
// "coarse_zj". "spinner" is the same with an animation.
#pragma once

#include "effects/attached_fx.h"
#include "effects/manager/fx_manager.h"
#include "effects/scene_fx.h"
#include "engine/graphics/particles/particle_system.h"
#include "script/lua_script_mgr.h"
#include "tests/model/model_fixture.h"

namespace client {

// Drives effects through Lua and looks at the outcome in C++. The constructor leaves global
// functions behind: place and attach fill a build info, create the effect and return it, and a
// test's script keeps it in a global. object_of and system_of take that name and reach the
// engine's objects, preload fetches a template beforehand, and pass lets game time go by.
class EffectsTest : public ModelTest {
public:
    explicit EffectsTest(bool drawn = false) : ModelTest(drawn) {
        // scene_info and attach reset and refill a shared build info, so it has to be used before
        // the next call. The fields are copied in last and so override what was set before them.
        lua(R"(
            effects, pools = FxManager.GetInstance(), PoolManager.instance
            Scene, Attached = SceneFx.SceneFxType, AttachedFX.TAttachedFxType
            Weight, Hide, Stick = FxManager.FxWeight, FxManager.FxHideStrategy, FxStickMode.TStickMode
            local function filled(info, fields)
                for key, value in pairs(fields or {}) do info[key] = value end
                return info
            end
            function scene_info(name, fields, event)
                local info = SceneFx.mSceneBuildInfo
                info:Reset()
                info.fxName = name
                if event then info.sucCallBack, info.destroyCallBack = tell(event), tell(event .. " gone") end
                return filled(info, fields)
            end
            function place(...)
                local effect = CSceneFxManager.GetInstance():CreateSceneFx()
                effect:Create(scene_info(...))
                return effect
            end
            function attach(model, name, mode, fields, event, bone)
                local info = AttachedFX.mStaticBuildInfo
                info:Reset()
                info.PSName, info.SucCallBack = name, event and tell(event)
                info.StickMode:Set(mode, bone or "Bip_Head", Vector3(0, 1, 0))
                return model:AttachFx(filled(info, fields))
            end
        )");
        install("effect/puff_prefab", {{"puff.object.json", puff("")}});
        install("effect/spinner_prefab",
                {{"spinner.object.json",
                  puff(R"(, {"class": "Animation", "clip": {"asset": "spin"}})")},
                 {"spin.clip.json", "{}"}});
    }

    // The text is put right behind the particle system in the same JSON array, so it must be empty
    // or begin with a comma.
    static std::string puff(const std::string& more_components) {
        return R"({"children": [{"name": "fine_gj"}, {"name": "coarse_zj"}], "components": [
            {"class": "ParticleSystem", "loop": false, "duration": 0.5, "rate": 0, "startSize": 2,
             "startLifetime": {"from": 1, "to": 0.9}, "bursts": [{"count": 1}]})" +
               more_components + "]}";
    }

    static FxManager& effects() { return FxManager::Instance(); }

    void preload(const std::string& name) {
        // The assert demands that the request is accepted. The heard events are emptied before and
        // after, so that a test's own events start from nothing.
        lua("heard = {} assert(effects:PreLoadCommonFxTemplate('" + name +
            "', tell('loaded'), Weight.DestroyOnLoad))");
        wait_for("loaded");
        lua("heard = {}");
    }
    engine::SceneObject& object_of(const std::string& effect) {
        // The argument is pasted in as a Lua expression, and its object is handed over through the
        // global "found".
        lua("found = " + effect + ":GetSceneObject() assert(found)");
        return **scripts().GetLuaTable("_G").get<engine::SceneObject*>("found");
    }
    engine::ParticleSystem& system_of(const std::string& effect) {
        return *object_of(effect).component_in_children<engine::ParticleSystem>();
    }
    // Eighths of a second add up exactly, but the cast drops a remainder: 0.3 seconds would give 2
    // frames, which is 0.25.
    void pass(double seconds) { frames(static_cast<int>(seconds * 8), 0.125); }
};

}  // namespace client
