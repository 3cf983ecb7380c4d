// A running game with the sample's figures, whose scripts make models:
//
//     lua("a = create(hero(), 'a')");      // `heard` has "a" once its callback has come
//     wait_for("a");
//
// The looks are `hero(coat)` of three parts, `beast()` of one, and `prop(name)`: a ready object, of
// which "crate" has one mesh renderer and "pair" two. `on[event]` runs when that event is heard.
#pragma once

#include "core/settings/common_const.h"
#include "engine/scene/scene_object.h"
#include "model/model_data.h"
#include "model/model_data_manager.h"
#include "model/template_factory_manager.h"
#include "script/lua_script_mgr.h"
#include "tests/support/game_fixture.h"

namespace client {

// Scripts and C++ share their models through Lua globals: make() stores a model under a name, and
// model() goes from that global back to the C++ record. Keys count up from 1 within a test, so the
// order of creation decides them.
class ModelTest : public GameTest {
public:
    // The off-screen surface is asked for before the game starts. Tests that compare no picture
    // leave `drawn` false and do without it.
    explicit ModelTest(bool drawn = false) {
        if (drawn) draw_off_screen(320, 180);
        // A part's slot is the letters after the first underscore of its mesh name: "hero_coat2"
        // gives "_coat" and so "coat", which is why it takes the place of "hero_coat". Without a
        // figure, parts() sets neither bone nor animation, so the look is a change of parts alone.
        // create() reports the dummy's callback as an event of its own, the name with " dummy"
        // after it.
        start_game_with(R"(
            Type, Wrap, Fade = ModelData.EntityType, ModelData.WrapMode, ModelData.EAnimCrossFadeType
            SkinQualityConfig = { MainRole = 4 }
            function parts(figure, ...)
                local look = VisualPropertyInfo.New()
                if figure then look:setBoneAndAnim(figure .. "_bone", figure .. "_anim") end
                for _, mesh in ipairs({ ... }) do
                    look:addPartElement(mesh:match("_%a+"):sub(2), mesh, mesh .. "_mat")
                end
                return look
            end
            function hero(coat) return parts("hero", "hero_body", "hero_hair", coat or "hero_coat") end
            function beast() return parts("beast", "beast_body") end
            function prop(name)
                local look = VisualPropertyInfo.New()
                look:setPrefabName("model/prefab/" .. name .. ".kessab")
                return look
            end
            local last_key = 0
            function create(look, event, dummy, type)
                last_key = last_key + 1
                return models:CreateModelData(last_key, type or Type.MainRole, tell(event), look,
                    dummy or false, tell(event .. " dummy"))
            end
            function stick(bone)
                local mode = FxStickMode.New()
                mode:Set(FxStickMode.TStickMode.UserBone, bone, Vector3.zero)
                return mode
            end
            function stand(model, x)
                model:SetPosition(Vector3(x, 0, 0))
                model:ImmediateDir(Vector3(0.4, 0, -1))
            end
            function rounded(v)
                local function whole(n) return math.floor(n + 0.5) end
                return ("%d %d %d"):format(whole(v.x), whole(v.y), whole(v.z))
            end
            function start()
                CommonConst.initLayers()
                models = ModelDataManager.Instance
            end
        )");
        install("model/prefab/crate", prop(1));
        install("model/prefab/pair", prop(2));
        // Messages from the start are dropped here, so that a test's checks of the log see what
        // the test itself caused.
        forget_log();
    }

    // ---- Content ----

    // Squares of 2 x 2 that lie on the ground.
    static tools::BundleFiles prop(int renderers) {
        // The corners run from -1 to 1 in x and z at height 0, so the mesh measures 2 x 0 x 2,
        // which the collider test counts on. For two renderers the same square is listed twice, as
        // children of an object that has no mesh itself.
        const std::string square = R"({"components": [
            {"class": "MeshFilter", "mesh": {"asset": "square"}},
            {"class": "MeshRenderer", "materials": [{"asset": "wood"}]}]})";
        return {{"bundle.json", R"({"main": "prop"})"},
                {"prop.object.json",
                 renderers == 1 ? square : R"({"children": [)" + square + "," + square + "]}"},
                {"wood.material.json",
                 R"({"shader": {"asset": "character", "bundle": "shader/model.kessab"},
                     "numbers": {"_Color": [0.4, 0.45, 0.3, 1]}})"},
                {"square.mesh.json",
                 R"({"positions": [-1, 0, -1, -1, 0, 1, 1, 0, 1, 1, 0, -1],
                     "normals": [0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0],
                     "triangles": [[0, 1, 2, 0, 2, 3]]})"}};
    }

    // ---- Playing ----

    // Creates a model as that global, and waits for its object.
    ModelData& make(const std::string& name, const std::string& look) {
        // `heard` is emptied first, or an earlier callback of the same name would end the wait at
        // once. The name is both Lua global and event, so it must be a valid identifier.
        lua("heard = {} " + name + " = create(" + look + ", '" + name + "')");
        wait_for(name);
        return model(name);
    }
    ModelData& model(const std::string& name) {
        // The record found is dereferenced, so the global must hold a model that still exists.
        return *ModelDataManager::Instance().GetModelData(std::stoi(lua(name + ":GetId()")));
    }
    static int pooled() {
        return TemplateFactoryManager::GetInstance().GetModelInstancePool().GetAllCacheCount();
    }
};

}  // namespace client
