/*
 * Makes sure that one driver exists when the first scene wakes, either the built-in class on the
 * camera or the module's class on this object. When neither can be had, the reason is logged and
 * `Launch::failed` is raised.
 */
#include "app/main_start.h"

#include "app/launch.h"
#include "app/logic_module.h"
#include "core/log/vlog.h"
#include "core/z_client_proxy.h"
#include "engine/application/log.h"
#include "engine/object/describe.h"
#include "engine/scene/scene.h"
#include "engine/scene/scene_object.h"

namespace client {

void MainStart::awake() {
    // Scripts may load the first scene again; the driver has outlived it.
    if (!engine::Scene::components<zClientProxy>().empty()) return;
    // A module that can't be loaded doesn't lead back to the built-in driver.
    if (ForceUseDll) return StartLogic();
    if (engine::SceneObject* camera = engine::Scene::find_with_tag("MainCamera")) {
        camera->add_component<zClientProxy>();
    } else {
        VLog::LogError("MainStart Start : find MainCamera failed ");
        Launch::failed();
    }
}

void MainStart::StartLogic() {
    try {
        object().add_component(LogicModule::load());
    } catch (const std::exception& error) {
        engine::log_error(error.what());
        Launch::failed();
    }
}

void MainStart::describe(engine::Describe<MainStart>& c) {
    c.base<Component>().stored<&MainStart::ForceUseDll>("ForceUseDll");
}

}  // namespace client
