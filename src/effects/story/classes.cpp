/*
 * Registers the story's driver, hooks, events, effects and timeline classes with the engine in a
 * single call, which must come before anything looks one of them up.
 */
#include "effects/story/classes.h"

#include "effects/story/cinema_cutscene_mgr.h"
#include "effects/story/cinema_image_effects.h"
#include "effects/story/cinema_material_effects.h"
#include "effects/story/cinema_screen_covers.h"
#include "effects/story/effect_events.h"
#include "effects/story/story_hooks.h"
#include "effects/story/timeline_events.h"
#include "effects/story/timeline_helper.h"
#include "engine/object/class_info.h"

namespace client {

// A new class that content or scripts should find has to join one of these lists.
// `CinemaImageEffect` and `CinemaMaterialEffect` are left out, as they only serve as bases, which
// their subclasses name in `describe`.
void add_story_classes() {
    engine::Classes::add<CinemaCutsceneMgr, CinemaGUIBehavior, ImageEffectDelegate,
                         ModelEffectDelegate>();
    engine::Classes::add<BlinkEffectEvent, CinemaCommonEvent, ClosePanelEvent, FadeFromBlack,
                         FadeToBlack, ModelCommonEffect, ModelDissolveEvent, ModelFadeOutEvent,
                         MotionScreenBlurEvent, ScreenBloomEvent, ShowPanelEvent, UIEffectEvent>();
    engine::Classes::add<CinemaBlinkObject, CinemaBloomOptimized, CinemaDisolveEffect,
                         CinemaFadeInOut, CinemaFadeOutObject, CinemaMotionBlur, CinemaUIEffect>();
    engine::Classes::add<TimelineHelper, TLColorFadingEventAsset, TLDOFEventAsset, TLEventProxy,
                         TLLuaEventAsset, TLScreenEffectEventAsset>();
}

}  // namespace client
