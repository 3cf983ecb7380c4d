/*
 * Adds the rendering classes to the engine's list of classes, all in one function, which has to
 * run before anything looks for them there. The calls sort them into quality checks, screen
 * effects, lighting, screens and helpers of the render stack. The many headers are here for the
 * names in these lists.
 */
#include "render/classes.h"

#include "engine/object/describe.h"
#include "render/effects/blurs/bloom_and_flares.h"
#include "render/effects/blurs/blur_screen_effect.h"
#include "render/effects/blurs/motion_blur_screen_effect.h"
#include "render/effects/blurs/motion_blur_screen_effect_origin_ver.h"
#include "render/effects/blurs/scene_bloom_optimized.h"
#include "render/effects/distortions/mask_screen_distortion_effect.h"
#include "render/effects/distortions/screen_distortion_effect.h"
#include "render/effects/distortions/screen_distortion_effect2.h"
#include "render/effects/distortions/screen_wave_effect.h"
#include "render/effects/gray_screen_effect.h"
#include "render/effects/image_effect_base.h"
#include "render/effects/image_effect_manager.h"
#include "render/effects/shadow_out_line.h"
#include "render/lighting/scene_environment_ctrl.h"
#include "render/lighting/scene_model_light.h"
#include "render/lighting/scene_model_light_k19.h"
#include "render/lighting/shader_global_ctrl.h"
#include "render/lighting/v_light.h"
#include "render/lighting/v_light_manager.h"
#include "render/quality/check_support_stencil.h"
#include "render/quality/check_support_vert_tex_2d_lod.h"
#include "render/quality/hard_ware_quality.h"
#include "render/screens/blur_screen.h"
#include "render/screens/screen_effect_base.h"
#include "render/screens/shader_holder.h"
#include "render/screens/veilcast.h"
#include "render/stack/depth_helper.h"
#include "render/stack/grab_pass_helper.h"
#include "render/stack/hdr_helper.h"
#include "render/stack/light_shaft_param.h"

namespace client {

// A new class needs its header above and its name in one of the lists. Within each list the names
// are in alphabetical order, which makes a gap easy to spot.
void add_render_classes() {
    engine::Classes::add<CheckSupportStencil, CheckSupportVertTex2DLod, HardWareQuality>();
    engine::Classes::add<BloomAndFlares, BlurScreenEffect, GrayScreenEffect, ImageEffectBase,
                         ImageEffectManager, MaskScreenDistortionEffect, MotionBlurScreenEffect,
                         MotionBlurScreenEffectOriginVer, SceneBloomOptimized,
                         ScreenDistortionEffect, ScreenDistortionEffect2, ScreenWaveEffect,
                         ShadowOutLine>();
    // `SceneModelPointLight` has no header of its own name above, and neither has
    // `MyLightShaftsSettings` below: they come with headers named otherwise. So a header that
    // seems to match no class may still be needed.
    engine::Classes::add<SceneEnvironmentCtrl, SceneModelLight, SceneModelLightK19,
                         SceneModelPointLight, ShaderGlobalCtrl, VLight, VLightManager>();
    engine::Classes::add<BlurScreen, ScreenEffectBase, ShaderHolder, Veilcast>();
    engine::Classes::add<DepthHelper, GrabPassHelper, HDRHelper, MyLightShaftsSettings>();
}

}  // namespace client
