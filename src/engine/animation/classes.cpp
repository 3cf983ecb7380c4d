/*
 * Registers the animation classes and asset kinds, and lets animators hear when something comes
 * into sight.
 */
#include "engine/animation/classes.h"

#include "engine/animation/animation.h"
#include "engine/animation/animator.h"
#include "engine/animation/clip_files.h"
#include "engine/animation/curve.h"
#include "engine/animation/gradient.h"
#include "engine/graphics/cameras/visibility.h"
#include "engine/object/class_info.h"

namespace engine {

void add_animation_classes() {
    Classes::add<AlphaKey, Animation, AnimationClip, Animator, AnimatorController, AnimatorState,
                 ColorKey, Curve, CurveKey, Gradient, OverrideController>();
    add_clip_kinds();
    // The static's initializer runs once, so calling this function again adds no second listener.
    [[maybe_unused]] static const int once = Visibility::came_into_sight.add(Animator::wake_above);
}

}  // namespace engine
