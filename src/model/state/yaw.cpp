/*
 * Works out the shorter turn to a wanted angle and hands it out in steps, keeping angle, target
 * and rest in agreement.
 */
#include "model/state/yaw.h"

#include <cmath>
#include <utility>

#include "engine/rotations.h"

namespace client {

bool Yaw::want(engine::Vector3 direction) {
    const engine::Vector3 forward = engine::direction_of({direction.z, 0, -direction.x});
    if (forward.x == 0 && forward.z == 0) return false;
    want(engine::to_euler(engine::look_rotation(forward)).y);
    return true;
}

// From 350 to 10 the difference of -340 becomes 20. One correction is enough for differences from
// -540 up to, but not including, 540.
void Yaw::want(float degrees) {
    if (!std::isfinite(degrees)) degrees = mOrg;
    mWantOrg = degrees;
    mRoAngle = mWantOrg - mOrg;
    if (mRoAngle >= 180) mRoAngle -= 360;
    if (mRoAngle < -180) mRoAngle += 360;
}

bool Yaw::turning() const { return std::abs(mRoAngle) > 0.001f; }

float Yaw::step() {
    // A rest of 40 at speed 15 gives 15, 15 and 10; the last lands exactly on the target.
    if (!(std::abs(mRoAngle) > mRoSpeed)) return finish();
    const float degrees = mRoAngle > 0 ? mRoSpeed : -mRoSpeed;
    mRoAngle -= degrees;
    mOrg += degrees;
    if (degrees > 0 && mOrg > 360) mOrg -= 360;
    if (degrees < 0 && mOrg < 0) mOrg += 360;
    return degrees;
}

float Yaw::finish() {
    mOrg = mWantOrg;
    return std::exchange(mRoAngle, 0.0f);
}

void Yaw::turned(float degrees) {
    mOrg = std::fmod(mOrg + degrees, 360.0f);
    if (mOrg < 0) mOrg += 360;
    mWantOrg = mOrg + mRoAngle;
}

}  // namespace client
