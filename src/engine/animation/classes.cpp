#include "engine/animation/classes.h"

#include "engine/animation/curve.h"
#include "engine/animation/gradient.h"
#include "engine/object/describe.h"

namespace engine {

void add_animation_classes() { Classes::add<AlphaKey, ColorKey, Curve, CurveKey, Gradient>(); }

}  // namespace engine
