/*
 * Opens and closes screen effects on the main camera's object for scripts. Most calls go through
 * `switched`, which finds or adds the component, closes one left on a former camera, and hands it
 * back for its arguments. `latest` remembers the effect opened last per class, and `camera_object`
 * the last main camera, so both can still be reached when the main camera changes or is off.
 * `Update` has to run each frame to follow the camera and to start delayed rings.
 */
#include "render/effects/image_effect_manager.h"

#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "render/effects/blurs/bloom_and_flares.h"
#include "render/effects/blurs/blur_screen_effect.h"
#include "render/effects/blurs/motion_blur_screen_effect.h"
#include "render/effects/distortions/mask_screen_distortion_effect.h"
#include "render/effects/distortions/screen_distortion_effect.h"
#include "render/effects/distortions/screen_distortion_effect2.h"
#include "render/effects/distortions/screen_wave_effect.h"
#include "render/effects/gray_screen_effect.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {
namespace {

using engine::LuaFunction;

// The effect of that class that was opened last. By now another camera may be the main one, or
// none.
template <typename Effect>
Ref<Effect>& latest() {
    // One such variable exists per effect class. The `Reset` beside it registers it for clearing
    // with the other static state.
    static Ref<Effect> effect;
    [[maybe_unused]] static const engine::Reset reset{effect};
    return effect;
}

// Ends a run without a callback: the ring is cancelled and the callback dropped before the effect
// is switched off. The steps are chosen at compile time by the member names `ring` and `callBack`,
// so renaming either in an effect silently leaves its step out.
template <typename Effect>
void close(Effect* effect) {
    if (!effect) return;
    if constexpr (requires { effect->ring; }) effect->ring.cancel(*effect);
    if constexpr (requires { effect->callBack; }) effect->callBack = nullptr;
    effect->set_enabled(false);
}

// The main camera's object. While that camera is off it is still this one, which shows the effect
// once it is on again.
SceneObject* camera_object() {
    static Ref<SceneObject> last;
    static const engine::Reset reset{last};
    // Only a camera that is found replaces the remembered one; null leaves it in place.
    if (SceneObject* const now = MainCamera::GetMainCameraSceneObject()) last = now;
    return last.get();
}

// Gives the main camera's effect, or null unless it is open now.
template <typename Effect>
Effect* switched(bool open) {
    SceneObject* const camera = camera_object();
    if (!open) {
        // The effect opened last may sit on a former main camera, so it is closed as well as the
        // present camera's own. This works without any camera, too.
        close(latest<Effect>().get());
        if (camera) close(camera->component<Effect>());
        return nullptr;
    }
    if (!camera) return nullptr;
    Effect* const effect = WDGTTools::AddMissingComponent<Effect>(*camera);
    // After a change of camera, the effect on the former one would otherwise go on beside the new
    // one.
    if (latest<Effect>() != effect) close(latest<Effect>().get());
    latest<Effect>() = effect;
    // Drops the run in progress before the caller starts another, so the replaced callback isn't
    // called.
    if constexpr (requires { effect->ring; }) effect->ring.cancel(*effect);
    // Comes before the caller passes its arguments. A caller may then switch the effect off again,
    // for a delay or a missing shader, and that stays.
    effect->set_enabled(true);
    return effect;
}

// A delayed ring waits switched off, so its own `update` can't be relied on to count; the delay is
// counted here instead. `kNoDelay` is passed in since each ring class has its own threshold.
template <typename RingEffect>
void count_down(const Ref<RingEffect>& effect) {
    if (effect && effect->ring.count_down(RingEffect::kNoDelay)) effect->set_enabled(true);
}

// The main camera's component of that class, which is known by name only; added when it is missing.
engine::Component* debug_view(std::string_view class_name) {
    // Asks for the present main camera and not the remembered one, so nothing is added while there
    // is none.
    SceneObject* const camera = MainCamera::GetMainCameraSceneObject();
    const engine::ClassInfo* const type = engine::Classes::find(class_name);
    if (!camera || !type) return nullptr;
    engine::Component* const there = camera->component(*type);
    return there ? there : camera->add_component(*type);
}

// Both script functions for bloom end here and differ only in `useMobileBloom`, which is set on
// every opening because they share one component.
template <bool useMobileBloom>
void bloom(bool open, int tweakMode, int blendMode, int HDR, float intensity, float threshold,
           int blurIteration, float blurSpread) {
    auto* const effect = switched<BloomAndFlares>(open);
    if (!effect) return;
    effect->SetArg(tweakMode, blendMode, HDR, intensity, threshold, blurIteration, blurSpread);
    effect->useMobileBloom = useMobileBloom;
    if (auto* const camera = effect->object().template component<Camera>()) {
        // Closing returns before this, so the camera keeps the setting of the last opening.
        camera->allow_hdr = blendMode != 0;
    }
}

}  // namespace

void ImageEffectManager::GrayScreenEffect(bool open) {
    // Closing runs the effect's `disable`, which sets `pulses_left_` to 0; reopened, it is steady
    // and gets a new material.
    switched<client::GrayScreenEffect>(false);  // else a flash would take the gray along as it ends
    if (open) switched<client::GrayScreenEffect>(true);
}

void ImageEffectManager::FadeInGrayScreenEffect(float deltaTime, float intensity, bool flashTwice) {
    const Ref<client::GrayScreenEffect> before = latest<client::GrayScreenEffect>();
    // Has to be read before `switched`, which enables the effect in any case. A flash that
    // interrupts another one over a steady gray still counts as gray, because `steady_afterwards`
    // is set from the first; one that interrupts a plain flash doesn't.
    const bool was_gray = before && before->enabled() && before->is_steady();
    if (auto* const effect = switched<client::GrayScreenEffect>(true)) {
        effect->FadeGrayScreen(deltaTime, intensity, flashTwice);
        effect->steady_afterwards = was_gray;
    }
}

void ImageEffectManager::BlurScreenEffect(bool open, int downSample, int iterations,
                                          float blurSpread) {
    auto* const effect = switched<client::BlurScreenEffect>(open);
    if (!effect) return;
    effect->downSample = downSample;
    effect->iterations = iterations;
    effect->blurSpread = blurSpread;
    // Comes after the settings, so that it finds the new ones.
    effect->Reset();
}

// Doesn't use `switched`, which gives null on closing, while this has to give the effect then too.
// For that it adds the component even when closing.
client::MotionBlurScreenEffect* ImageEffectManager::MotionBlurScreenEffect(bool open) {
    Ref<client::MotionBlurScreenEffect>& effect = latest<client::MotionBlurScreenEffect>();
    // A copy, since `effect` refers to the remembered entry itself and is overwritten below.
    const Ref<client::MotionBlurScreenEffect> before = effect;
    if (SceneObject* const camera = camera_object()) {
        effect = WDGTTools::AddMissingComponent<client::MotionBlurScreenEffect>(*camera);
    }
    // Closes the former effect when asked to, or when the camera has changed. Reopening on the
    // same camera skips this and only resets it.
    if (!open || effect != before) close(before.get());
    // Null is left only if no camera was ever found and nothing is remembered, or if what was
    // remembered is destroyed.
    if (!effect) return nullptr;
    effect->set_enabled(open);
    if (open) effect->Reset();
    return effect.get();
}

client::MotionBlurScreenEffect* ImageEffectManager::PlayMotionBlurScreenEffect(
    SceneObject& rootObject, const std::optional<engine::Curve>& distanceCurve,
    const std::optional<engine::Curve>& strengthCurve, int downSample, float duration) {
    // Isn't noted in `latest`, so closing the main camera's motion blur leaves this one alone,
    // unless both are on the same object.
    auto* const effect = WDGTTools::AddMissingComponent<client::MotionBlurScreenEffect>(rootObject);
    effect->distanceCurve = distanceCurve;
    effect->strengthCurve = strengthCurve;
    effect->DownSampleCount = downSample;
    effect->m_duration = duration;
    effect->fromStory = true;
    effect->Reset();
    return effect;
}

void ImageEffectManager::ScreenDistortionEffect(bool open, Vector2 center, float deltaValue,
                                                float maxValue, float waveSize, float delayTime,
                                                const LuaFunction& endCallBack) {
    auto* const effect = switched<client::ScreenDistortionEffect>(open);
    if (!effect) return;
    effect->Init(center, deltaValue, maxValue, waveSize, delayTime, endCallBack);
    // Undoes the switching on by `switched` if there is a delay. With 0 the ring runs at once;
    // with 0.5 it waits, switched off, until `Update` has counted the delay down.
    effect->set_enabled(delayTime <= effect->kNoDelay);
}

void ImageEffectManager::ScreenDistortionEffect2(bool open, Vector2 center, float curValue,
                                                 float deltaValue, float maxValue, float waveSize,
                                                 float delayTime, float sampleCnt,
                                                 const LuaFunction& endCallBack) {
    auto* const effect = switched<client::ScreenDistortionEffect2>(open);
    if (!effect) return;
    effect->Init(center, curValue, deltaValue, maxValue, waveSize, delayTime, sampleCnt,
                 endCallBack);
    // The threshold is lower here: a delay of 0.005 makes this ring wait, while
    // `ScreenDistortionEffect` would start at once.
    effect->set_enabled(delayTime <= effect->kNoDelay);
}

void ImageEffectManager::MaskScreenDistortionEffect(bool open, float distortTimeFactor,
                                                    float distortStrength, float delayTime,
                                                    float duration, bool useAlphaMask,
                                                    const std::optional<std::string>& noiseTexture,
                                                    float maskDownSample, float mainDownSample) {
    if (auto* const effect = switched<client::MaskScreenDistortionEffect>(open)) {
        effect->SetArg(distortTimeFactor, distortStrength, delayTime, duration, useAlphaMask,
                       noiseTexture.value_or(""), maskDownSample, mainDownSample);
    }
}

void ImageEffectManager::ScreenWaveEffect(bool open, float sampleCnt, Vector2 center,
                                          float distanceFactor, float timeFactor, float totalFactor,
                                          float waveWidth) {
    if (auto* const effect = switched<client::ScreenWaveEffect>(open)) {
        // `Init` switches the effect off if its material can't be made, so nothing may enable it
        // after this.
        effect->Init(sampleCnt, center, distanceFactor, timeFactor, totalFactor, waveWidth);
    }
}

void ImageEffectManager::OpenOverDrawMode(bool open) {
    engine::Component* const view = debug_view("OverDraw");
    if (!view) return;
    // The class is known by name only, so its function is looked up by name as well; without one,
    // nothing is called. The component is added even when `open` is false.
    const engine::Handler* const handler = view->class_info().handler("SetEnableOverDraw");
    if (handler) handler->call(view, open);
}

void ImageEffectManager::OpenMipMapVisual(bool open) {
    if (engine::Component* const view = debug_view("MipmapVisualization")) view->set_enabled(open);
}

void ImageEffectManager::Update() {
    // Done in every frame, whether or not an effect is open, so that one opened later, while the
    // camera is off, still finds its object.
    camera_object();  // notes which one it is, before a script switches it off
    count_down(latest<client::ScreenDistortionEffect>());
    count_down(latest<client::ScreenDistortionEffect2>());
}

// Reaches only what derives from `ImageEffectBase`. `ScreenDistortionEffect2` and
// `ScreenWaveEffect` derive from `RedirectingEffect` and stay. A destroyed effect is added anew
// when it is next opened, and so moves behind those that stayed.
void ImageEffectManager::clearEffect() {
    SceneObject* const camera = camera_object();
    if (!camera) return;
    // At once: a script may open one of them again in this frame.
    for (ImageEffectBase* effect : camera->components<ImageEffectBase>()) {
        engine::destroy_now(effect);
    }
}

// Lists what scripts can call, with the parameter names in the order of the C++ parameters; a
// change to a signature needs its text changed too. The grid functions aren't among them.
void ImageEffectManager::describe(engine::Describe<ImageEffectManager>& c) {
    c.function<&GetMainCamera>("GetMainCamera")
        .function<&GetMainCameraSceneObject>("GetMainCameraSceneObject")
        .function<&IsCameraMainValid>("IsCameraMainValid")
        .function<&clearEffect>("clearEffect")
        .function<&GrayScreenEffect>("GrayScreenEffect", "open")
        .function<&FadeInGrayScreenEffect>("FadeInGrayScreenEffect",
                                           "deltaTime, intensity, flashTwice")
        .function<&BlurScreenEffect>("BlurScreenEffect", "open, downSample, iterations, blurSpread")
        .function<&MotionBlurScreenEffect>("MotionBlurScreenEffect", "open")
        .function<&ScreenDistortionEffect>(
            "ScreenDistortionEffect",
            "open, center, deltaValue, maxValue, waveSize, delayTime, endCallBack()")
        .function<&ScreenDistortionEffect2>("ScreenDistortionEffect2",
                                            "open, center, curValue, deltaValue, maxValue, "
                                            "waveSize, delayTime, sampleCnt, endCallBack()")
        .function<[](bool open, Vector2 center, float deltaValue, float maxValue, float waveSize,
                     float delayTime, const LuaFunction& endCallBack) {
            // The form with seven arguments, under the same name as the one with nine. A divisor
            // of 2 halves both sides: 1920 x 1080 is drawn as 960 x 540, a quarter of the pixels.
            ScreenDistortionEffect2(open, center, 0.1f, deltaValue, maxValue, waveSize, delayTime,
                                    2, endCallBack);
        }>("ScreenDistortionEffect2",
           "open, center, deltaValue, maxValue, waveSize, delayTime, endCallBack()")
        .function<&MaskScreenDistortionEffect>(
            "MaskScreenDistortionEffect",
            "open, distortTimeFactor, distortStrength, delayTime, duration, useAlphaMask, "
            "noiseTexture, maskDownSample, mainDownSample")
        .function<&ScreenWaveEffect>(
            "ScreenWaveEffect",
            "open, sampleCnt, center, distanceFactor, timeFactor, totalFactor, waveWidth")
        .function<&bloom<false>>(
            "BloomAndFlare",
            "open, tweakMode, blendMode, hdr, intensity, threshold, blurIteration, blurSpread")
        .function<&bloom<true>>(
            "BloomAndFlareUseCircleBloom",
            "open, tweakMode, blendMode, hdr, intensity, threshold, blurIteration, blurSpread")
        .function<&OpenOverDrawMode>("OpenOverDrawMode", "open")
        .function<&OpenMipMapVisual>("OpenMipMapVisual", "open")
        .function<&Update>("Update");
}

}  // namespace client
