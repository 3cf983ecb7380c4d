// Directions, and the turns between them. None needs unit vectors. One that is almost zero, shorter
// than 0.00001, or isn't finite has no direction, and gives no turn.
#pragma once

#include "engine/math.h"

namespace engine {

// Of length 1, or zero.
Vector3 direction_of(Vector3 vector);
Vector4 direction_of(Vector4 vector);

// Turns `from` into `to` along the shortest way. Between opposite ones that is half a turn about
// up, or what is nearest to it; about right where they are vertical.
Quaternion rotation_between(Vector3 from, Vector3 to);

Quaternion rotation_around(Vector3 axis, float degrees);

// So much of a rotation, 0 to 1, the short way round.
Quaternion share_of(Quaternion rotation, float share);

}  // namespace engine
