/*
 * Puts a scripted component on the first UI camera's object, and a mesh that fills the camera's
 * view on an object of its own. `Create` keeps the functions, lays out the mesh, switches both on
 * and then calls `onEnable`; later steps reach the script through `call`. `disable` hides the
 * mesh, and `end` lets go of the script. The mesh object is shared and outlives scenes, so a later
 * `Create` uses it again.
 */
#include "render/screens/screen_effect_base.h"

#include "engine/application/device.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "engine/scene/layers.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {
namespace {

Ref<SceneObject> meshObj;

const engine::Reset reset{meshObj};

void cover_view(engine::Mesh& mesh, const Camera& camera) {
    const Vector2 screen(engine::Screen::width(), engine::Screen::height());
    // Two triangles that share a diagonal. The common corners are listed twice, so the indices
    // just count up, and the same places serve as texture coordinates.
    const Vector2 places[]{{0, 0}, {0, 1}, {1, 1}, {1, 1}, {1, 0}, {0, 0}};
    const std::uint16_t triangles[]{0, 1, 2, 3, 4, 5};
    std::vector<Vector3> corners;
    for (const Vector2 place : places) {
        // A place is a share of the screen: {1, 1} at 1920 by 1080 is the pixel (1920, 1080),
        // taken at depth 1.
        corners.push_back(camera.screen_to_world(Vector3(place * screen, 1)));
    }
    mesh.set_positions(corners);
    mesh.set_coordinates(0, std::span<const Vector2>(places));
    mesh.set_triangles(0, std::span<const std::uint16_t>(triangles));
    mesh.recalculate_bounds();
}

void put_mesh_before(const Camera& camera) {
    Ref<engine::Mesh>& mesh = ScreenEffectBase::mesh;
    if (!meshObj) {
        meshObj = SceneObject::create("ScreenEffectMesh");
        meshObj->set_layer(engine::Layers::find("UI"));
        meshObj->keep_across_scenes();
        ScreenEffectBase::render = meshObj->add_component<engine::MeshRenderer>();
    }
    // Checked apart from the object, since `mesh` is a public field that can be emptied or
    // replaced on its own.
    if (!mesh) mesh = engine::make<engine::Mesh>();
    WDGTTools::AddMissingComponent<engine::MeshFilter>(*meshObj)->set_mesh(mesh.get());

    Transform& place = meshObj->transform();
    // The corners are world positions, so a parent, offset, turn or scale here would shift the
    // mesh off the view. They are worked out only in `Create`, for the camera's place and the
    // screen's size at that moment.
    place.set_parent(nullptr);
    place.set_local_position(Vector3(0));
    place.set_local_euler_angles(Vector3(0));
    place.set_local_scale(Vector3(1));
    cover_view(*mesh, camera);
}

}  // namespace

ScreenEffectBase* ScreenEffectBase::Create(engine::LuaTable table, Function onPreRender,
                                           Function onEnable, Function onDisable,
                                           Function onDestroy, Function onPostRender,
                                           Function onUpdate, Function onLateUpdate) {
    Camera* const camera = UICamera::list().empty() ? nullptr : UICamera::list()[0]->cachedCamera();
    if (!camera) return nullptr;
    const Ref effect = WDGTTools::AddMissingComponent<ScreenEffectBase>(camera->object());
    // The order is that of the fields of `Script`, not of the parameters. `onEnable` isn't among
    // them, as it is called just once, below.
    effect->script_ = {std::move(table),       std::move(onPreRender),  std::move(onDisable),
                       std::move(onDestroy),   std::move(onPostRender), std::move(onUpdate),
                       std::move(onLateUpdate)};
    put_mesh_before(*camera);
    effect->set_enabled(true);
    meshObj->set_active(true);
    // Comes last, so that the script finds `render` and `mesh` ready and can set its material.
    if (effect) effect->call(onEnable);
    return effect.get();
}

// With copies, since the script may replace them.
void ScreenEffectBase::call(const Function& function) const {
    if (function) Function(function).call(engine::LuaTable(script_.table));
}

void ScreenEffectBase::disable() {
    if (meshObj) meshObj->set_active(false);
    call(script_.disable);
}

void ScreenEffectBase::end() {
    // Before `Clear`, which drops the very table and function that this call needs.
    call(script_.end);
    Clear();
}

void ScreenEffectBase::describe(engine::Describe<ScreenEffectBase>& c) {
    c.base<Component>()
        .function<&Create>(
            "Create",
            "table, onPreRender(table), onEnable(table), onDisable(table), "
            "onDestroy(table), onPostRender(table), onUpdate(table), onLateUpdate(table)")
        .function<&ScreenEffectBase::Clear>("Clear")
        .property<&render>("render")
        .property<&mesh>("mesh");
}

}  // namespace client
