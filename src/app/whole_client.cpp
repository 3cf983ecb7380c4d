#include "app/whole_client.h"

#include "app/launch.h"
#include "app/main_start.h"
#include "core/classes.h"
#include "core/host.h"
#include "core/services.h"
#include "core/z_client_proxy.h"
#include "diag/classes.h"
#include "effects/classes.h"
#include "engine/animation/classes.h"
#include "engine/application/application.h"
#include "engine/application/classes.h"
#include "engine/audio/classes.h"
#include "engine/content/background.h"
#include "engine/content/bundle.h"
#include "engine/content/classes.h"
#include "engine/fracture/classes.h"
#include "engine/graphics/classes.h"
#include "engine/navigation/classes.h"
#include "engine/object/describe.h"
#include "engine/physics/classes.h"
#include "engine/reset.h"
#include "engine/scene/classes.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene.h"
#include "engine/sequencer/classes.h"
#include "engine/skeleton/classes.h"
#include "engine/timeline/classes.h"
#include "engine/video/classes.h"
#include "media/classes.h"
#include "model/classes.h"
#include "net/classes.h"
#include "platform/classes.h"
#include "render/classes.h"
#include "resources/classes.h"
#include "resources/update/classes.h"
#include "scene/classes.h"
#include "scene/load/classes.h"
#include "script/classes.h"
#include "ui/framework/classes.h"
#include "ui/toolkit/classes.h"

namespace client {
namespace {

void end_scene_objects() {
    const auto& roots = engine::Scene::roots();
    while (!roots.empty()) destroy_now(&roots.back()->object());
    engine::Objects::end_frame();
}

void end_assets() {
    const auto all = engine::Asset::all();
    for (const auto& asset : std::vector<engine::Ref<engine::Asset>>(all.begin(), all.end())) {
        destroy_now(asset.get());
    }
    engine::Objects::end_frame();
}

}  // namespace

void add_all_classes() {
    static bool added = false;
    if (std::exchange(added, true)) return;
    engine::add_animation_classes();
    engine::add_application_classes();
    engine::add_audio_classes();
    engine::add_content_classes();
    engine::add_fracture_classes();
    engine::add_graphics_classes();
    engine::add_navigation_classes();
    engine::add_physics_classes();
    engine::add_scene_classes();
    engine::add_sequencer_classes();
    engine::add_skeleton_classes();
    engine::add_video_classes();
    engine::add_timeline_classes();
    add_core_classes();
    add_diag_classes();
    add_effect_classes();
    add_map_classes();
    add_model_classes();
    add_media_classes();
    add_net_classes();
    add_platform_classes();
    add_render_classes();
    add_resource_classes();
    add_scene_classes();
    add_script_classes();
    add_toolkit_classes();
    add_framework_classes();
    add_update_classes();
    // Not `zClientProxy`: layouts could then have one, and quit or restart the game.
    engine::Classes::add<MainStart>();
}

bool open_first_scene() {
    if (const auto list = host().find_packaged("layers.json")) engine::Layers::read(as_text(*list));
    engine::Bundle* const bundle = engine::Bundle::open(engine::Application::folders.packaged +
                                                        "/assetbundle/android/start.kessab");
    const bool opened = bundle && engine::load_scene("start");
    if (bundle) bundle->unload(false);
    if (opened && !engine::Scene::components<MainStart>().empty()) return true;
    Launch::fail("its bundle \"start\" needs a scene \"start\" with a MainStart");
    return false;
}

void end_objects_and_services() {
    end_scene_objects();
    Services::destroy_all();
    end_scene_objects();  // the end of one may have called for the other
    Services::destroy_all();
    engine::end_background_work();
}

void reset_client() {
    engine::Application::quit();
    end_objects_and_services();
    end_assets();  // while the device that holds them is there
    engine::Reset::all();
    engine::Objects::end_frame();
}

}  // namespace client
