/*
 * Distorts the picture where a mask says so. `update` runs the clock: after the delay it prepares
 * the shaders and the mask camera, once, then starts that camera and fills the material. While the
 * run lasts, `before_render` sends the picture into a texture, which the base class draws back
 * through the material. Switching off gives back the mask, but camera and material stay for the
 * next run until `end`.
 */
#include "render/effects/distortions/mask_screen_distortion_effect.h"

#include "core/log/vlog.h"
#include "engine/application/time.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/graphics.h"
#include "engine/object/describe.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene_object.h"
#include "render/divisors.h"
#include "render/effect_shader.h"
#include "ui/toolkit/bridge/res_common.h"

namespace client {
namespace {

constexpr std::string_view kLayer = "AirWall", kCameraName = "additionalDistortCam";

}  // namespace

int MaskScreenDistortionEffect::SPECIALlAYER() { return engine::Layers::find(kLayer); }

// Rewinds to the delay, even in the middle of a run, and doesn't switch the effect on. The values
// reach the material and the mask camera only when the delay is over.
void MaskScreenDistortionEffect::SetArg(float distortTimeFactor, float distortStrength,
                                        float delayTime, float duration, bool useAlphaMask,
                                        std::string_view noiseTexture, float maskDownSample,
                                        float mainDownSample) {
    mDistortTimeFactor = distortTimeFactor;
    mDistortStrength = distortStrength;
    mDelayTime = delayTime;
    mDuration = duration;
    mUseAlphaMask = useAlphaMask;
    mMaskTexDownSampleCount = maskDownSample;
    mMainTexDownSampleCount = mainDownSample;
    const auto& load = ResCommon::instance().loadTextureFromBundle;
    // Without a loader there is no noise texture, and the run goes on with null.
    mNoiseTexture =
        load ? load(format("model/auxTexture/commonTexture/{0}.kessab", noiseTexture)) : nullptr;
    mCurPassTime = 0;
    mBegined = false;
}

void MaskScreenDistortionEffect::update() {
    // One clock serves both delay and run. With a delay of 2 and a duration of 10 it is set back
    // to 0 at about 2 seconds, and the effect goes off at about 12.
    mCurPassTime += engine::Time::delta();
    if (mBegined) {
        if (mCurPassTime >= mDuration) return set_enabled(false);
        if (mTestMode) write_values();
    } else if (mCurPassTime >= mDelayTime) {
        // Holds a failure as well as a success, so `Init` never runs twice; after a failure, later
        // runs switch off as soon as their delay is over.
        if (!mCanEnable) mCanEnable = Init();
        if (!*mCanEnable) return set_enabled(false);
        mBegined = true;
        mCurPassTime = 0;
        // Goes before `write_values`, which hands the mask texture taken here to the material.
        start_mask_camera();
        write_values();
    }
}

engine::Shader* MaskScreenDistortionEffect::find_shader(std::string_view name) const {
    engine::Shader* const shader =
        mTestMode ? engine::Shader::find(name) : find_effect_shader(name);
    if (!shader) VLog::LogWarning("MaskScreenDistortionEffect {0} shader create failed", name);
    return shader;
}

bool MaskScreenDistortionEffect::Init() {
    engine::Shader* const distortion = find_shader("V/ScreenEffect/MaskScreenDistortionEffect");
    mMaskObjShader = find_shader("V/ScreenEffect/MaskObj");
    // These checks come before anything is made, so a failure leaves no material or camera behind.
    if (!distortion || !mMaskObjShader || !check_effect_layer(kLayer)) return false;
    // `Init` runs once for each effect, so a child of this name isn't its own.
    if (transform().find(kCameraName)) {
        VLog::LogWarning(
            "Already have one MaskScreenDistortionEffect running, not support multiple "
            "MaskScreenDistortionEffect instance!");
        return false;
    }
    mDistortionMaterial = engine::make<engine::Material>(distortion);
    mAdditionalCam = engine::SceneObject::create(kCameraName)->add_component<engine::Camera>();
    // As a child it moves along with the effect's own camera.
    mAdditionalCam->transform().set_parent(&transform(), false);
    return true;
}

void MaskScreenDistortionEffect::start_mask_camera() {
    const auto* const own = object().component<engine::Camera>();
    if (!own || !mAdditionalCam) return set_enabled(false);
    engine::Camera& camera = *mAdditionalCam;
    // Copying comes first, since it would overwrite the settings below.
    camera.copy_from(*own);
    camera.set_clear_mode(engine::ClearMode::kColor);
    // Where nothing on the layer is drawn, the mask stays at zero.
    camera.set_background({0, 0, 0, 0});
    camera.set_layers(engine::Layers::mask({kLayer}));
    // Puts it ahead of the effect's own camera, so that the mask is ready when the picture needs
    // it.
    camera.set_depth(own->depth() - 1);
    camera.depth_texture = false;  // the mask has no depth
    camera.set_target(
        mMaskRT.take(reduced_format(*engine::Graphics::screen(), mMaskTexDownSampleCount)));
    camera.set_enabled(true);
}

void MaskScreenDistortionEffect::write_values() {
    if (!mDistortionMaterial || !mAdditionalCam) return;
    mDistortionMaterial->set("_NoiseTex", mNoiseTexture.get());
    mDistortionMaterial->set("_MaskTex", mMaskRT.get());
    mDistortionMaterial->set("_DistortTimeFactor", mDistortTimeFactor);
    mDistortionMaterial->set("_DistortStrength", mDistortStrength);
    // Null lets the things draw with their own shaders; otherwise the mask shader stands in for
    // them.
    mAdditionalCam->set_replacement(mUseAlphaMask ? nullptr : mMaskObjShader.get());
}

void MaskScreenDistortionEffect::before_render() {
    // During the delay the picture isn't redirected and shows as it is.
    if (mBegined) redirect(mMainTexDownSampleCount, 16);
}

void MaskScreenDistortionEffect::disable() {
    RedirectingEffect::disable();
    mBegined = false;
    if (mAdditionalCam) {
        // The camera lets go of the texture before it goes back to the pool, where another user
        // could take it.
        mAdditionalCam->set_target(nullptr);
        mAdditionalCam->set_enabled(false);
    }
    mMaskRT.give_back();
}

void MaskScreenDistortionEffect::end() {
    // Destroys the whole child object, not just its camera component.
    if (mAdditionalCam) engine::destroy_now(&mAdditionalCam->object());
    RedirectingEffect::end();
}

void MaskScreenDistortionEffect::describe(engine::Describe<MaskScreenDistortionEffect>& c) {
    c.base<RedirectingEffect>().stored<&MaskScreenDistortionEffect::mTestMode>("mTestMode");
}

}  // namespace client
