#include "diag/profilers/show_time.h"

#include <algorithm>
#include <utility>

#include "core/main_camera.h"
#include "core/text/format.h"
#include "engine/application/input.h"
#include "engine/application/log.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/physics/physics.h"
#include "engine/scene/scene_object.h"
#include "model/springbone/spring_bone_controller.h"

namespace client {

const engine::Reset ShowTime::reset_{instance_};

void ShowTime::update() {
    SpringBoneController::mUpdateTotalTime = 0;
    follow_pointer();
}

void ShowTime::draw_overlay() {
    engine::OverlayColumn column;
    engine::Overlay::text_field(column.take(350, 25),
                                format("update总时间:{0}", SpringBoneController::mUpdateTotalTime));
}

void ShowTime::follow_pointer() {
    using engine::Input;
    const bool was_pointed_at = std::exchange(pointed_at_, is_under_pointer());
    if (pointed_at_ && !was_pointed_at) engine::log_info("oooooooooooooo");
    held_ = Input::mouse_button(0) && (held_ || (pointed_at_ && Input::mouse_button_down(0)));
    if (held_) engine::log_info("kkkkkkkkkkkkkkkkkk");
}

bool ShowTime::is_under_pointer() const {
    const engine::Camera* const camera = MainCamera::GetMainCamera();
    if (!camera || !object().component<engine::Collider>()) return false;
    const auto hits =
        engine::Physics::raycast_all(camera->screen_ray({engine::Input::pointer(), 0}));
    return std::ranges::any_of(
        hits, [this](const engine::RayHit& hit) { return &hit.collider->object() == &object(); });
}

void ShowTime::describe(engine::Describe<ShowTime>& c) { c.base<engine::Component>(); }

}  // namespace client
