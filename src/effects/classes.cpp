/*
 * Registers the effect classes with the engine through `engine::Classes::add`.
 * `add_effect_classes` is the one entry point: it adds the shadow classes, lets `add_prop_classes`
 * and `add_story_classes` add theirs, then goes on to attached and scene effects, the managers and
 * the classes from `effects/model`.
 */
#include "effects/classes.h"

#include "effects/attached_fx.h"
#include "effects/manager/fx_manager.h"
#include "effects/model/afterimages.h"
#include "effects/model/blinks.h"
#include "effects/model/chain_lighting_fx.h"
#include "effects/model/draw_bezier_line.h"
#include "effects/model/fades.h"
#include "effects/model/gen_gu_light_fx.h"
#include "effects/model/pulses.h"
#include "effects/model/weapon_trail.h"
#include "effects/pool_manager.h"
#include "effects/props/classes.h"
#include "effects/scene_fx.h"
#include "effects/shadow/avatar_shadow_blur.h"
#include "effects/shadow/character_plane_shadow.h"
#include "effects/shadow/character_shadow.h"
#include "effects/shadow/mesh_tree.h"
#include "effects/shadow/projection_shadow_map.h"
#include "effects/shadow/v_mesh_projector.h"
#include "effects/story/classes.h"
#include "engine/object/class_info.h"

namespace client {

void add_effect_classes() {
    engine::Classes::add<AvatarShadowBlur, CharacterPlaneShadow, CharacterShadow, MeshTree,
                         ProjectionShadowMap, VMeshProjector>();
    add_prop_classes();
    add_story_classes();
    // `AttachFxBuildInfo` goes in beside `AttachedFX` because scripts fill one and pass it to
    // `AttachFx`.
    engine::Classes::add<AttachedFX, AttachFxBuildInfo, SceneFx, SceneFxBuildInfo>();
    // `Singleton<T>` is a separate type for each `T`, so each manager listed here brings its own
    // instantiation.
    engine::Classes::add<CSceneFxManager, Singleton<CSceneFxManager>, FxManager,
                         Singleton<FxManager>, PoolManager, Singleton<PoolManager>>();
    engine::Classes::add<BlinkObject, BlinkObjectCustomFrame, Blink2DObject, BlinkObjectRimLight,
                         BackEmission, FlashObject, FadeOutObject, WaveFadeObject,
                         DynamicDisslove>();
    engine::Classes::add<SkillGhost, MotionGhost2, WeaponTrail, GenGuLightFx, ChainLightingFx,
                         DrawBezierLine>();
}

}  // namespace client
