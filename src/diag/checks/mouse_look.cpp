#include "diag/checks/mouse_look.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/main_camera.h"
#include "engine/application/device.h"
#include "engine/application/input.h"
#include "engine/application/time.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/rotations.h"
#include "engine/scene/routine.h"
#include "engine/scene/scene.h"
#include "engine/scene/transform.h"
#include "platform/input/input_ctrl.h"
#include "ui/toolkit/input/ui_camera.h"

namespace client {
namespace {

constexpr float kTurn = 180;          // degrees for the height of the screen
constexpr float kSpeed = 8;           // metres in a second
constexpr float kLongestStep = 0.1f;  // seconds, also when the game was asleep for an hour

// To the right, up and forward.
Vector3 way_of(const InputCtrl& held) {
    if (UICamera::inputHasFocus()) return Vector3(0);
    return {int(held.KeyPress_D) - int(held.KeyPress_A),
            int(held.KeyPress_E) - int(held.KeyPress_Q),
            int(held.KeyPress_W) - int(held.KeyPress_S)};
}

// Also for cameras that effects have copied from it meanwhile: those go by its place.
void forget_view(Camera& camera) {
    const engine::Matrix4x4 view = camera.view();
    for (Camera* const copy : Camera::all()) {
        if (copy->view() == view) copy->reset_view();
    }
    camera.reset_view();
}

}  // namespace

void MouseLook::enable() { start_routine(in_every_frame()); }

void MouseLook::disable() {
    stop_routines();
    turning_ = false;
    land();
}

// After the frame steps, in which games place their camera, and before the late ones, in which
// others follow it.
engine::Routine MouseLook::in_every_frame() {
    for (;; co_await engine::next_frame()) step();
}

void MouseLook::step() {
    InputCtrl& held = *InputCtrl::GetInstance();
    held.update();
    // The way to where the button was let go counts as well.
    const bool turns = std::exchange(turning_, held.mouse_button_down1);
    const Vector2 pointer = engine::Input::pointer();
    const Vector2 moved = pointer - std::exchange(pointer_, pointer);
    const Vector2 turn = turns ? moved * kTurn / float(engine::Screen::height()) : Vector2(0);
    const Vector3 way = way_of(held);

    Camera* const camera = MainCamera::GetMainCamera();
    if (camera != flown_.get() || scene_ != engine::Scene::name) land();
    if (!camera || (!flown_ && turn == Vector2(0) && way == Vector3(0))) return;
    forget_view(*camera);
    engine::Transform& eye = camera->transform();
    if (!flown_) {
        flown_ = camera;
        scene_ = engine::Scene::name;
        place_ = eye.position();
        angles_ = eye.euler_angles();
    }
    angles_.x = std::clamp(std::remainder(angles_.x, 360.0f) - turn.y, -90.0f, 90.0f);
    angles_.y += turn.x;
    eye.set_euler_angles(angles_);
    place_ +=
        engine::direction_of(eye.right() * way.x + engine::kUp * way.y + eye.forward() * way.z) *
        kSpeed * std::min(engine::Time::unscaled_delta(), kLongestStep);
    eye.set_position(place_);
    // Kept for the next frame's scripts: they place the camera, and then names above heads.
    camera->set_view(camera->view());
}

void MouseLook::land() {
    if (flown_) forget_view(*flown_);
    flown_ = nullptr;
}

void MouseLook::describe(engine::Describe<MouseLook>& c) { c.base<Component>(); }

}  // namespace client
