/*
 * Registers the scene's classes with the engine by handing each type to `engine::Classes::add`, in
 * groups that belong together.
 */
#include "scene/classes.h"

#include "engine/object/describe.h"
#include "scene/aoi.h"
#include "scene/culing_tool.h"
#include "scene/fade_out_planar_reflection.h"
#include "scene/grass/grass_gpu_manager.h"
#include "scene/grass/grass_painting.h"
#include "scene/scene_realtime_shadow.h"
#include "scene/sky/environ_ctrl.h"
#include "scene/sky/sky_ctrl.h"
#include "scene/sky/sky_mgr.h"
#include "scene/sky/time_ctrl.h"
#include "scene/tree_wind_manager.h"
#include "scene/v_reflection.h"
#include "scene/weather/rain/rain_occluder.h"
#include "scene/weather/weather_controller.h"
#include "scene/weather/weather_controller_proxy.h"

namespace client {

// A new class takes two changes: its header among the includes above, and its name in one of these
// lists.
void add_scene_classes() {
    // `Aoi::describe` names `Singleton<Aoi>` as its base, so that one is added along with it.
    engine::Classes::add<Aoi, Singleton<Aoi>>();
    engine::Classes::add<CulingTool, FadeOutPlanarReflection, TreeWindManager, VReflection>();
    engine::Classes::add<GrassData, GrassGPUManager, GrassPaintGroup>();
    engine::Classes::add<CloudSetting, EnvironCtrl, MyTime, SceneRealtimeShadow, SkyCtrl, SkyMgr,
                         SkyParamCollection, SkySetting, TimeCtrl>();
    engine::Classes::add<RainOccluder, WeatherController, WeatherControllerProxy>();
}

}  // namespace client
