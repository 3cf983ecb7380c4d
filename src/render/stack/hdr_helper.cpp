// The stack's life and the order of its frame.
#include "render/stack/hdr_helper.h"

#include "core/log/vlog.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/scene/scene_object.h"
#include "render/divisors.h"
#include "render/effect_shader.h"
#include "render/stack/depth_helper.h"
#include "render/stack/gaussian_blur.h"
#include "render/stack/light_shafts.h"
#include "render/stack/screen_meshes.h"
#include "render/stack/sky_base.h"
#include "render/stack/sky_pass.h"

namespace client {
namespace {

using engine::CameraEvent;
using engine::Keyword;
using engine::Material;
using engine::PixelFormat;
using engine::Property;
using engine::RenderTarget;

const Property kTemp = "_temp", kFocused = "_DOF_OUPTU";
const Property kFullSky = "_skyboxTemp1", kReducedSky = "_skyboxTemp2";
const Keyword kLightShaft = "_LIGHT_SHAFT", kColorGrading = "COLORGRADING";

// A copy of one that is there already: content or another stack has it too, and this stack changes
// and ends its own.
Material* own_material(const engine::Ref<Material>& given, std::string_view shader_name) {
    return given ? engine::make<Material>(given.get()) : make_effect_material(shader_name);
}

}  // namespace

HDRHelper::HDRHelper() = default;
HDRHelper::~HDRHelper() = default;

// ---- Its life ----

void HDRHelper::awake() {
    // The stack's own copy has to be in place before values are set on it, or they would land in
    // the material that content shares.
    lutMat = own_material(lutMat, "V/ScreenEffect/Uber");
    if (openLut) set_color_table();
    bloomMat = own_material(bloomMat, "V/ScreenEffect/Bloom");
    initialise();
}

// Runs in `awake`, and again from `before_cull` for as long as no camera is found, so the copy
// material is made only if it is not there yet.
void HDRHelper::initialise() {
    pyramid_levels_ = maxPyramidSize;
    if (!mMatCopy) mMatCopy = make_effect_material("Hidden/ScreenStack/CopyStd");
    mCamera = object().component<engine::Camera>();
    if (!mCamera) return;
    mCamera->force_intermediate = true;
    bIsMainCamera = object().tag() == "MainCamera";
    if (bIsMainCamera) allow_need_correct_renderers();
}

void HDRHelper::hang() {
    mCMB.hang(mCamera.get(),
              bUseBeforeImageEffect ? CameraEvent::kBeforeEffects : CameraEvent::kAfterEffects);
    // A sky that found its camera when it was switched on hangs there already and is left alone
    // here. `openDynamicSky` being on means that `mCMBSky` holds a buffer.
    if (openDynamicSky && mFailToAddSkyCMB)
        mCMBSky->hang(mCamera.get(), CameraEvent::kBeforeOpaque);
}

void HDRHelper::enable() {
    begin_taking_renderers();
    hang();
}

void HDRHelper::disable() {
    stop_taking_renderers();
    mCMB.take_down();
    // The commands belong to a past frame; `before_cull` records new ones when the stack is on
    // again.
    mCMB->clear();
    if (openDynamicSky && mFailToAddSkyCMB) mCMBSky->take_down();
}

void HDRHelper::end() {
    engine::destroy_now(own_spectrum_.get());
    for (const auto* own : {&mMatCopy, &lutMat, &bloomMat}) engine::destroy_now(own->get());
}

// ---- Switches that do more than store ----

void HDRHelper::set_OpenDepth(bool on) {
    // Without a camera the switch stays as it was, so the caller has to ask again later.
    if (on == openDepth || !mCamera) return;
    if (on && !depthHelper) {
        depthHelper = object().add_component<DepthHelper>();
        // `valid` starts out true and is settled in the helper's `awake`, so it tells something
        // only after that has run. On failure the helper goes and `openDepth` stays false, and a
        // later call tries afresh.
        if (!depthHelper || !depthHelper->valid()) return engine::destroy_now(depthHelper.get());
    }
    // After the first time the helper is only switched, and it keeps its textures in between.
    if (depthHelper) depthHelper->set_enabled(on);
    openDepth = on;
}

void HDRHelper::set_OpenGaussianBlur(bool on) {
    if (std::exchange(openGaussianBlur, on) == on) return;
    // Made at the first switching on, then kept for the next one.
    if (on && !blurMat) blurMat = make_effect_material("V/ScreenEffect/GaussianBlur");
}

bool HDRHelper::IsDOFSupport() { return engine::Device::current().graphics.shader_level > 34; }

void HDRHelper::set_OpenDOF(bool on) {
    if (on == openDOF || !IsDOFSupport()) return;
    if (!DOFShader) DOFShader = find_effect_shader("V/ScreenEffect/DepthOfField");
    // Checked before anything is changed, so a refusal leaves material, camera and switch as they
    // were.
    if (on && !(DOFShader && DOFShader->supported())) return;
    engine::destroy_now(DOFMat.get());
    if (on) DOFMat = engine::make<Material>(DOFShader.get());
    if (auto* camera = object().component<engine::Camera>()) camera->depth_texture = on;
    openDOF = on;
}

void HDRHelper::set_OpenDynamicSky(bool on) {
    if (std::exchange(openDynamicSky, on) == on) return;
    // Remembered so that `hang` can attach the buffer once `before_cull` has found a camera.
    mFailToAddSkyCMB = on && !mCamera;
    if (!on) {
        mCMBSky->take_down();
        return mCMBSky.reset();
    }
    mCMBSky.emplace("draw skybox").hang(mCamera.get(), CameraEvent::kBeforeOpaque);
    if (!mCamera) VLog::LogWarning("[KeyPath] Camera is invalid, can't add sky commanBuffer");
}

// ---- Its frame ----

engine::Mesh* HDRHelper::fullscreenTriangle() { return fullscreen_triangle(); }

engine::Mesh* HDRHelper::borderQUAD() const {
    return mCamera ? new_border_quad(camera_size()) : nullptr;
}

PixelSize HDRHelper::camera_size() const {
    // Fractions are cut off, so an area 0.4 pixels wide would come out as 0; the lower bound keeps
    // it a usable size.
    const engine::Rect area = mCamera->pixel_area();
    return {std::max(int(area.width), 1), std::max(int(area.height), 1)};
}

PixelSize HDRHelper::picture_size() const {
    // With a target texture this is the whole texture, even where the camera's area covers only a
    // part of it.
    const engine::Texture* const target = mCamera->target();
    return target ? PixelSize{target->width(), target->height()} : camera_size();
}

PixelFormat HDRHelper::color_format() const {
    const engine::GraphicsFeatures& device = engine::Device::current().graphics;
    if (!bUseHDR) return PixelFormat::kDefault;
    // This format has no alpha channel, so it is out once alpha is wanted. With the default
    // switches it is the first choice; with `bNeedAlpha` on it is half floats, or the default
    // format where the device lacks them.
    if (!bNeedAlpha && device.packed_float_targets) return PixelFormat::kR11G11B10;
    return device.half_float_targets ? PixelFormat::kArgbHalf : PixelFormat::kDefault;
}

void HDRHelper::before_cull() {
    // `enable` may have run without a camera, so the buffers have to be hung here as soon as there
    // is one.
    if (!mCamera) {
        initialise();
        hang();
        if (!mCamera) return;
    }
    if (mCMBSky) {
        (*mCMBSky)->clear();
        // It only adds to the buffer. Without the clearing before it, the sky passes would pile up
        // from frame to frame.
        RenderSkyBox();
    }

    // With the depth helper, the camera's picture is that one's colour buffer.
    const StackFrame picture{*mCMB, RenderTarget::camera(), picture_size(), color_format()};
    const bool works = can_draw(lutMat.get()) && can_draw(mMatCopy.get());
    mCMB->clear();
    if (works && openGaussianBlur && can_draw(blurMat.get())) {
        // Comes before the copy into `kTemp`, so the effects that follow work on the blurred
        // picture.
        record_gaussian_blur(picture, gb_downSample, gb_iterations, gb_blurSpread, *blurMat);
    }
    if (bIsMainCamera) record_need_correct_renderers();
    if (works) {
        // The uber pass draws into the camera's picture and can't read it at the same time, so it
        // reads this copy.
        picture.take(kTemp, picture.size, picture.format);
        mCMB->copy(picture.source, kTemp, mMatCopy.get(), openNanCheck ? 1 : 0);
        // The effects get the size of the camera's area, while `kTemp` has that of the whole
        // target. For a camera that covers half of a texture the two differ.
        record_effects({*mCMB, kTemp, camera_size(), picture.format});
        mCMB->give_back_temporary(kTemp);
    }
    if (bIsMainCamera) record_hud_renderers();
}

// `frame` is a copy, so changing its source here leaves the caller's own alone, and the caller
// still gives back `kTemp`.
void HDRHelper::record_effects(StackFrame frame) {
    set_uber_values();
    std::optional<Property> bloom;
    // The name is kept because the uber pass reads this temporary; it can be given back only after
    // that pass.
    if (openBloom && can_draw(bloomMat.get())) bloom = RenderBloom(frame);
    // Set each frame, so the keyword also goes off when the switch is on but the sky has no shafts
    // to offer.
    lutMat->set_keyword(kLightShaft, openLightShaft && RenderLightShaft(frame));

    const bool focuses = openDOF && can_draw(DOFMat.get());
    if (focuses) {
        frame.take(kFocused, picture_size(), frame.format);
        record_depth_of_field(frame, *this, *DOFMat, kFocused, picture_size());
        // Bloom and shafts have been recorded from the sharp picture by now; only the uber pass
        // reads the focused one.
        frame.source = kFocused;
    }
    run_uber_pass(frame);
    if (focuses) frame.buffer.give_back_temporary(kFocused);
    if (bloom) frame.buffer.give_back_temporary(*bloom);
}

Property HDRHelper::RenderBloom(const StackFrame& frame) {
    // A camera of 1920 x 1080 with a `bloomScale` of 2 starts the pyramid at 960 x 540.
    const PixelSize first{reduced(frame.size.width, bloomScale),
                          reduced(frame.size.height, bloomScale)};
    return record_bloom(frame, *this, {first, pyramid_levels_}, *bloomMat, *lutMat);
}

// Scenes and other skies have global switches of the same names, which don't count here.
void HDRHelper::run_uber_pass(const StackFrame& frame) {
    constexpr int kUberPass = 0;
    const engine::KeywordSet& theirs = engine::shader_globals().keywords;
    const Keyword shared[]{kLightShaft, kColorGrading};
    // With the globals off, the material's own keywords alone decide for this draw.
    for (const Keyword keyword : shared) frame.buffer.set_keyword(keyword, false);
    frame.BlitFullscreenTriangle(frame.source, RenderTarget::camera(), *lutMat, kUberPass);
    // Puts back the state that was read while recording, so the draws that follow find the
    // switches as the scene had set them.
    for (const Keyword keyword : shared) frame.buffer.set_keyword(keyword, theirs.has(keyword));
}

bool HDRHelper::RenderLightShaft(const StackFrame& frame) {
    const auto look = skyMgr ? skyMgr->look() : std::nullopt;
    // False makes `record_effects` switch the keyword off, and the uber pass then leaves the
    // shafts out.
    if (!look || !can_draw(skyMgr->lightshaftMat.get())) return false;
    const LightShaftParam& param = look->lightShaftParam;
    const ShaftLight sun{
        .shafts = *skyMgr->lightshaftMat,
        .clear = skyMgr->clearlightshaftMat.get(),
        .place = place_in_view(*mCamera, skyMgr->sun.get()),
        .threshold = param.thresholdColorSun.evaluate(look->solarTime),
        .color = param.lightShaftsColorSun.evaluate(look->solarTime),
    };
    record_light_shafts(frame, param, sun, radialBlurIterations, *lutMat);
    return true;
}

void HDRHelper::RenderSkyBox() {
    const auto look = skyMgr ? skyMgr->look() : std::nullopt;
    // It can be called from outside with the sky switched off, when there is no buffer to add to.
    // Without a look nothing is added, and the buffer stays as `before_cull` has cleared it.
    if (!look || !mCMBSky || !mCamera) return;
    const SkyPass pass{
        .full_target = kFullSky,
        .reduced_target = kReducedSky,
        .down_scale = skyRTDownScale,
        .mesh = skyMgr->skyMesh.get(),
        .scale = look->skyboxScale,
        .material = skyMgr->skyMat.get(),
        .blit = skyMgr->blitMat.get(),
    };
    record_sky(**mCMBSky, *mCamera, pass);
}

}  // namespace client
