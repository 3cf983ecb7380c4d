/*
 * Makes the props known to the engine's class registry in a single call. The singleton base of
 * `Scene2DEffectManager` is listed as well, because that class names it as its base when
 * described.
 */
#include "effects/props/classes.h"

#include "effects/props/camera_facing_billboard.h"
#include "effects/props/decals.h"
#include "effects/props/fracturer_helper.h"
#include "effects/props/scene_2d_effect_manager.h"
#include "effects/props/scene_ripple_effect.h"
#include "effects/props/scene_tweens.h"
#include "engine/object/class_info.h"

namespace client {

void add_prop_classes() {
    engine::Classes::add<CameraFacingBillboard, Decals, FracturerHelper, Scene2DEffectManager,
                         SceneChangeAlpha, SceneChangeColor, SceneChangeIntensity,
                         SceneRippleEffect, Singleton<Scene2DEffectManager>>();
}

}  // namespace client
