#include "diag/records/lua_test_help.h"

#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {

LuaTestHelp& LuaTestHelp::Instance() {
    static engine::Ref<LuaTestHelp> the_one;
    if (!the_one) {
        engine::SceneObject* const home = engine::SceneObject::create("TerrainHelper");
        home->keep_across_scenes();
        the_one = home->add_component<LuaTestHelp>();
    }
    return *the_one;
}

void LuaTestHelp::describe(engine::Describe<LuaTestHelp>& c) { c.base<engine::Component>(); }

}  // namespace client
