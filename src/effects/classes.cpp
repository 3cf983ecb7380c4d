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
#include "effects/story/classes.h"
#include "engine/object/class_info.h"

namespace client {

void add_effect_classes() {
    add_prop_classes();
    add_story_classes();
    engine::Classes::add<AttachedFX, AttachFxBuildInfo, SceneFx, SceneFxBuildInfo>();
    engine::Classes::add<CSceneFxManager, Singleton<CSceneFxManager>, FxManager,
                         Singleton<FxManager>, PoolManager, Singleton<PoolManager>>();
    engine::Classes::add<BlinkObject, BlinkObjectCustomFrame, Blink2DObject, BlinkObjectRimLight,
                         BackEmission, FlashObject, FadeOutObject, WaveFadeObject,
                         DynamicDisslove>();
    engine::Classes::add<SkillGhost, MotionGhost2, WeaponTrail, GenGuLightFx, ChainLightingFx,
                         DrawBezierLine>();
}

}  // namespace client
