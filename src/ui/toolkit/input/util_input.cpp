/*
 * Helpers around the UI's camera and buttons: they find a child's button, switch the debug flag of
 * the UI camera, and give the place of the last event as plain numbers in a tuple.
 */
#include "core/util/util.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/input/ui_button.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/ui_root.h"

namespace client {

engine::Component* Util::GetChildUIButton(SceneObject* go, std::string_view name) {
    const SceneObject* const child = GetChild(go, name);
    return child ? child->component<UIButton>() : nullptr;
}

void Util::SetUICameraDebug(bool on) {
    // Only the first root counts; without a root, a camera or its UICamera nothing happens.
    const Camera* const camera = UIRoot::list().empty() ? nullptr : UIRoot::list()[0]->camera();
    if (UICamera* const events = camera ? camera->object().component<UICamera>() : nullptr)
        events->debug = on;
}

std::tuple<float, float, float> Util::GetLastWorldPosition() {
    const Vector3 at = UICamera::lastWorldPosition;
    return {at.x, at.y, at.z};
}

std::tuple<float, float> Util::GetLastTouchPosition() {
    const Vector2 at = UICamera::lastEventPosition();
    return {at.x, at.y};
}

}  // namespace client
