// From one colour to another, in seconds.
#pragma once

#include "core/math/tween.h"
#include "engine/math.h"

namespace client {

struct ColorFade {
    engine::Color from, to;
    float duration = 0;
    TweenType tweenType = TweenType::Linear;
};

}  // namespace client
