/*
 * Keeps a velocity that drag steps build up, and a wheel amount that feeds into it while coasting.
 * Both fade with real time, in `hold` or `coast`.
 */
#include "ui/toolkit/controls/motion/momentum.h"

#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/tools/real_time.h"
#include "ui/toolkit/tools/wdgt_math.h"

namespace client {

void Momentum::follow(Vector3 way, float amount, DragEffect effect) {
    velocity = effect == DragEffect::None ? Vector3(0) : velocity + way * (0.01f * amount * 0.67f);
    const UICamera::Pointer touch = UICamera::currentTouch;
    if (touch && !touch->pressStarted) hold();  // it has lifted within this frame
}

void Momentum::turn_wheel(float by) {
    // A negative product means opposite directions: 0.5 left over and a turn of -1 give -1, not
    // -0.5.
    if (wheel_ * by < 0) wheel_ = 0;
    wheel_ += by;
}

bool Momentum::moving(float least) const { return glm::length(velocity) > least || wheel_ != 0; }

void Momentum::hold() {
    wheel_ = 0;
    // The way that the damping returns is dropped: a held thing loses speed without being moved by
    // it.
    WDGTMath::SpringDampen(velocity, kDamping, RealTime::deltaTime());
}

Vector3 Momentum::coast(Vector3 push, float damping) {
    const float seconds = RealTime::deltaTime();
    velocity += push * wheel_;
    wheel_ = WDGTMath::SpringLerp(wheel_, 0.0f, 20, seconds);
    if (std::abs(wheel_) < 0.00001f) wheel_ = 0;  // by itself it never gets there
    const Vector3 way = WDGTMath::SpringDampen(velocity, damping, seconds);
    if (std::isfinite(glm::length(way))) return way;
    // Clears velocity and wheel, or a NaN would carry over into every later frame.
    stop();
    return Vector3(0);
}

}  // namespace client
