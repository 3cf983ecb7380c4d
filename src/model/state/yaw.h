// `Yaw`: a model's own account of where it faces, in degrees, and of the turn that it has yet to
// make. It is never read back from a transform: whoever steps it turns one by the answer.
#pragma once

#include "engine/math.h"

namespace client {

class Yaw {
public:
    float mRoSpeed = 15;  // degrees in one step, however long the frame

    // The shorter way round; half a turn goes the negative way. A figure's front is its -x. False,
    // and nothing changes, for a direction without x and z.
    bool want(engine::Vector3 direction);
    void want(float degrees);

    float current() const { return mOrg; }
    float rest() const { return mRoAngle; }
    bool turning() const;

    // Each gives the degrees to turn by.
    float step();
    float finish();

    // Somebody else has turned the transform. The turn that is yet to be made follows that.
    void turned(float degrees);

private:
    float mOrg = 0, mWantOrg = 0, mRoAngle = 0;
};

}  // namespace client
