// All of the toolkit's ground that has to do with cameras, the UI's event cameras, and colliders.
#include "engine/application/device.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/physics/box_collider_2d.h"
#include "engine/physics/collider.h"
#include "engine/scene/layers.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/tools/local_space.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"
#include "ui/toolkit/ui_root.h"

namespace client {
namespace {

bool draws(const Camera* camera, int layer) {
    // The range is checked before the shift, which would be undefined for a negative layer. The
    // shift binds tighter than `&`: with only bit 5 set, layer 5 gives 1 and layer 4 gives 0.
    return camera && layer >= 0 && layer < engine::Layers::kCount && camera->layers() >> layer & 1;
}

// A root above the transform wins even if it is on another layer; the layer only decides when
// there is none.
UIRoot* find_root(int layer, Transform* transform) {
    if (transform) {
        if (auto* const above = WDGTTools::FindInParents<UIRoot>(&transform->object()))
            return above;
    }
    for (UIRoot* root : UIRoot::list()) {
        if (root->object().layer() == layer) return root;
    }
    return nullptr;
}

void add_camera(UIRoot& root, bool advanced3D) {
    const std::uint32_t layer = 1u << root.object().layer();
    float depth = 0;
    // Ends one above the highest camera, but not below 0: depths -1 and 3 give 4, a single -5
    // gives 0. Has to run before the new camera is added, or that would count too.
    for (Camera* other : Camera::all()) depth = std::max(depth, other->depth() + 1);

    auto* const camera = WDGTTools::AddChild<Camera>(&root.object());
    camera->set_depth(depth);
    camera->set_layers(layer);
    camera->set_clear_mode(engine::ClearMode::kDepth);
    if (advanced3D) {
        camera->set_near_plane(0.1f);
        camera->set_far_plane(4);
        camera->transform().set_local_position({0, 0, -700});
    } else {
        camera->set_orthographic(true);
        camera->set_orthographic_size(1);
        camera->set_near_plane(-10);
        camera->set_far_plane(10);
    }
    // `UIRoot::camera` finds the camera by this component, so without it the next `CreateUI` would
    // add another camera.
    camera->object().add_component<UICamera>();
}

}  // namespace

// Remembers the camera once it is found. While there is none, each call searches again, so a
// camera added later is picked up.
Camera* UIRoot::camera() {
    if (mCamera) return mCamera.get();
    if (const UICamera* events = object().component_in_children<UICamera>()) {
        mCamera = events->object().component<Camera>();
    }
    return mCamera.get();
}

bool UIPanel::takes_pointer_in_3d() {
    const UICamera* events =
        anchorCamera() ? anchorCamera()->object().component<UICamera>() : nullptr;
    // A panel without an anchor camera, or whose camera handles no events, counts as not 3D.
    return events && events->eventType == UICamera::EventType::UI_3D;
}

UIPanel* WDGTTools::CreateUI(bool advanced3D, int layer, Transform* transform) {
    // A negative layer means that the caller named none; "UI" is preferred to "2D UI".
    if (layer < 0) layer = engine::Layers::find("UI");
    if (layer < 0) layer = engine::Layers::find("2D UI");
    UIRoot* root = find_root(layer, transform);
    if (!root) {
        SceneObject* const object = SceneObject::create(advanced3D ? "UI Root (3D)" : "UI Root");
        object->set_layer(layer);
        root = object->add_component<UIRoot>();
        // Only a root made here gets this style; one that was found keeps its own settings,
        // whatever `advanced3D` says.
        if (advanced3D) root->scalingStyle = UIRoot::Scaling::Constrained;
        root->UpdateScale(false);
    }
    // Also completes a root that was found but lacks a camera or a panel.
    if (!root->camera()) add_camera(*root, advanced3D);
    UIPanel* const panel = AddMissingComponent<UIPanel>(root->object());

    if (transform && !transform->is_child_of(&root->transform())) {
        // Moves the topmost ancestor, not just the transform, so the whole hierarchy comes under
        // the root in one piece.
        Transform& top = transform->root();
        top.set_parent(&root->transform(), false);
        SetLayer(&top.object(), root->object().layer());
        // Comes after the move and the layer change, so the rectangles look for their parents in
        // the new place.
        MarkParentAsChanged(&top.object());
    }
    return panel;
}

// Prefers a camera that handles UI events, then the main camera if it draws the layer, then the
// first that does. Null if none draws it.
Camera* WDGTTools::FindCameraForLayer(int layer) {
    if (const UICamera* events = UICamera::FindCameraForLayer(layer)) {
        return events->object().component<Camera>();
    }
    if (Camera* const main = Camera::main(); draws(main, layer)) return main;
    for (Camera* camera : Camera::all()) {
        if (draws(camera, layer)) return camera;
    }
    return nullptr;
}

Corners WDGTTools::GetWorldCorners(Camera* camera, std::optional<float> depth,
                                   Transform* relativeTo) {
    if (!camera) return {};
    // Planes at -10 and 10 give 0; planes at 0.1 and 4 give 2.05.
    const float z = depth.value_or((camera->near_plane() + camera->far_plane()) / 2);
    // Half the view's height at that depth. In perspective it grows with distance: 90 degrees at
    // depth 2 gives 2, and an aspect of 1.5 then makes `right` 3.
    const float up = camera->orthographic()
                         ? camera->orthographic_size()
                         : z * std::tan(glm::radians(camera->field_of_view()) / 2);
    const float right = up * camera->aspect();
    // Bottom left, top left, top right, bottom right, in the camera's own space.
    Corners corners{Vector3(-right, -up, z), Vector3(-right, up, z), Vector3(right, up, z),
                    Vector3(right, -up, z)};

    // As ways from the camera, which stay exact however far it stands from the world's origin.
    const Transform& eye = camera->transform();
    // The fourth column is the translation: where the camera stands in the space of `relativeTo`,
    // or in the world without one.
    const Vector3 origin = space_between(&eye, relativeTo)[3];
    for (Vector3& corner : corners) {
        const Vector3 way = eye.direction_to_world(corner);
        // Turned as a vector, without translation, since `origin` already holds the camera's
        // place.
        corner = origin + (relativeTo ? relativeTo->vector_to_local(way) : way);
    }
    return corners;
}

Sides WDGTTools::GetSides(Camera* camera, std::optional<float> depth, Transform* relativeTo) {
    return sides_of(GetWorldCorners(camera, depth, relativeTo));
}

Vector2 WDGTTools::screenSize() {
    return Vector2(engine::Screen::width(), engine::Screen::height());
}

void WDGTTools::AddWidgetCollider(SceneObject* object, bool considerInactive) {
    if (!object) return;
    // A collider that is there already is kept, whatever its kind. If it isn't a box, the update
    // below finds nothing to change.
    if (!object->component<engine::Collider>() && !object->component<engine::BoxCollider2D>()) {
        const UICamera* const events = UICamera::FindCameraForLayer(object->layer());
        // Only an event camera in `World_2D` mode calls for a 2D collider; without an event camera
        // it is the 3D box.
        if (events && events->eventType == UICamera::EventType::World_2D) {
            object->add_component<engine::BoxCollider2D>()->trigger = true;
        } else {
            object->add_component<engine::BoxCollider>()->set_trigger(true);
        }
    }
    UpdateWidgetCollider(object, considerInactive);
}

void WDGTTools::UpdateWidgetCollider(SceneObject* object, bool considerInactive) {
    if (!object) return;
    engine::Component* box = object->component<engine::BoxCollider>();
    UpdateWidgetCollider(box ? box : object->component<engine::BoxCollider2D>(), considerInactive);
}

void WDGTTools::UpdateWidgetCollider(engine::Component* box, bool considerInactive) {
    if (!box) return;
    Bounds bounds;
    // The object's own widget decides the size alone; `considerInactive` matters only for the
    // bounds of those below.
    if (auto* const widget = box->object().component<UIWidget>()) {
        const Corners corners = widget->localCorners();
        const Vector4 region = widget->drawRegion();
        const Vector3 size = corners[2] - corners[0];
        const Vector3 low(region.x, region.y, 0), high(region.z, region.w, 0);
        // The region holds fractions of the widget. Corners from (-50, -50) to (50, 50) with
        // region (0, 0, 0.5, 1) give the centre (-25, 0) and extents (25, 50): the left half.
        bounds = {corners[0] + size * (low + high) / 2.0f, size * (high - low) / 2.0f};
    } else {
        bounds = WDGTMath::CalculateRelativeWidgetBounds(&box->transform(), considerInactive);
    }
    if (auto* const solid = engine::as<engine::BoxCollider>(box)) {
        solid->set_center(bounds.center);
        // Extents are half sizes, hence the doubling. The box is flat, whatever depth the bounds
        // have.
        solid->set_size({2.0f * Vector2(bounds.extents), 0});
    } else if (auto* const flat = engine::as<engine::BoxCollider2D>(box)) {
        flat->offset = bounds.center;
        flat->size = 2.0f * bounds.extents;
    }
}

}  // namespace client
