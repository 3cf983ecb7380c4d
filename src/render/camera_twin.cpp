/*
 * Listens to the engine's event before culling and copies the original's place and view when the
 * twin's turn comes, so that the twin already culls by them.
 */
#include "render/camera_twin.h"

#include "engine/graphics/cameras/camera.h"
#include "engine/scene/transform.h"

namespace client {

using engine::Camera;

CameraTwin::CameraTwin(Camera& twin) : twin_(&twin) {}

void CameraTwin::follow(Camera* original) {
    original_ = original;
    // The listener depends on whether there is an original, not on which: going from one camera to
    // another keeps it, and a second null removes nothing.
    if (bool(original) == (before_cull_ != 0)) return;
    if (original) {
        before_cull_ = Camera::on_before_cull().add([this](Camera& at_work) {
            if (&at_work == twin_.get()) take_over();
        });
    } else {
        Camera::on_before_cull().remove(std::exchange(before_cull_, 0));
    }
}

void CameraTwin::take_over() const {
    if (!original_) return;
    const engine::Transform& place = original_->transform();
    twin_->transform().set_position(place.position());
    twin_->transform().set_rotation(place.rotation());
    twin_->set_field_of_view(original_->field_of_view());
    twin_->set_orthographic(original_->orthographic());
    twin_->set_orthographic_size(original_->orthographic_size());
    twin_->set_aspect(original_->aspect());
}

}  // namespace client
