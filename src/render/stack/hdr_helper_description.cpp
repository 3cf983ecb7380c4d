/*
 * Publishes the members of HDRHelper to the engine's description under names given as strings, in
 * one chain of calls on the Describe object. An entry with one member pointer names that member
 * itself. An entry with two pairs a member for reading with the set_ method for writing, so a
 * write can do more than assign. The strings stand apart from the C++ names: renaming a member
 * leaves its published name as it was until the string is changed too.
 */
#include "engine/graphics/meshes/renderer.h"
#include "engine/object/describe.h"
#include "render/stack/hdr_helper.h"
#include "render/stack/sky_base.h"

namespace client {

// A switch whose setter does more than assign has to be listed with that setter. Turning on
// OpenLut also looks for a colour table, and OpenRenderHud passes its change on to a flag that the
// stacks share. A pointer to the bare field would skip this work.
void HDRHelper::describe(engine::Describe<HDRHelper>& c) {
    using H = HDRHelper;
    // "OpenLinear" is given twice: `stored` names the bare field, `property` goes through
    // set_OpenLinear. A value written straight to the field doesn't reach the gamma keywords at
    // once; they follow when set_uber_values next finds bChange set. The string beside
    // SetVignetteParam lists its nine parameters in the order of the C++ signature and has to
    // change with it, as the compiler can't compare the two. In the same way, a new VignetteMode
    // value needs its own pair in the enumeration.
    c.base<Component>()
        .stored<&H::bUseBeforeImageEffect>("bUseBeforeImageEffect")
        .stored<&H::openLinear>("OpenLinear")
        .property<&H::resolveFlicker>("resolveFlicker")
        .property<&H::OpenBloom, &H::set_OpenBloom>("OpenBloom")
        .property<&H::OpenLut, &H::set_OpenLut>("OpenLut")
        .property<&H::OpenLinear, &H::set_OpenLinear>("OpenLinear")
        .property<&H::OpenChromaticAberration, &H::set_OpenChromaticAberration>(
            "OpenChromaticAberration")
        .property<&H::OpenVignette, &H::set_OpenVignette>("OpenVignette")
        .property<&H::OpenColorFading, &H::set_OpenColorFading>("OpenColorFading")
        .property<&H::OpenDepth, &H::set_OpenDepth>("OpenDepth")
        .property<&H::OpenGaussianBlur, &H::set_OpenGaussianBlur>("OpenGaussianBlur")
        .property<&H::OpenRenderHud, &H::set_OpenRenderHud>("OpenRenderHud")
        .property<&H::OpenDynamicSky, &H::set_OpenDynamicSky>("OpenDynamicSky")
        .property<&H::OpenLightShaft, &H::set_OpenLightShaft>("OpenLightShaft")
        .property<&H::OpenDOF, &H::set_OpenDOF>("OpenDOF")
        .property<&H::OpenAlpha, &H::set_OpenAlpha>("OpenAlpha")
        .property<&H::UseHDR, &H::set_UseHDR>("UseHDR")
        .property<&H::fullscreenTriangle>("fullscreenTriangle")
        .property<&H::borderQUAD>("borderQUAD")
        .function<&H::SetVignetteParam>(
            "SetVignetteParam",
            "center, color, mode, strength, smoothness, roundness, opacity, rounded, mask")
        .function<&H::AddNeedCorrectRenderList>("AddNeedCorrectRenderList", "renderer")
        .function<&H::RemoveNeedCorrectRenderList>("RemoveNeedCorrectRenderList", "renderer")
        .function<&H::ClearNeedCorrectRenderList>("ClearNeedCorrectRenderList")
        .function<&H::RenderSkyBox>("RenderSkyBox")
        .enumeration<VignetteMode>(
            "VignetteMode", {{"Classic", VignetteMode::Classic}, {"Masked", VignetteMode::Masked}})
        .setting<&H::openNanCheck>("openNanCheck")
        .setting<&H::lutTexture>("lutTexture")
        .setting<&H::lutTexBytesPath>("lutTexBytesPath")
        .setting<&H::lutTexPngPath>("lutTexPngPath")
        .setting<&H::lutMat>("lutMat")
        .setting<&H::bloomMat>("bloomMat")
        .setting<&H::blurMat>("blurMat")
        .setting<&H::cf_fadingprogress>("cf_fadingprogress")
        .setting<&H::cf_fadingColor>("cf_fadingColor")
        .setting<&H::intensity>("intensity")
        .setting<&H::threshold>("threshold")
        .setting<&H::softKnee>("softKnee")
        .setting<&H::diffusion>("diffusion")
        .setting<&H::anamorphicRatio>("anamorphicRatio")
        .setting<&H::bloomScale>("bloomScale")
        .setting<&H::bloomColor>("bloomColor")
        .setting<&H::maxPyramidSize>("maxPyramidSize")
        .setting<&H::skyRTDownScale>("skyRTDownScale")
        .setting<&H::radialBlurIterations>("radialBlurIterations")
        .setting<&H::skyMgr>("skyMgr")
        .setting<&H::ca_spectralLut>("ca_spectralLut")
        .setting<&H::ca_intensity>("ca_intensity")
        .setting<&H::vi_mode>("vi_mode")
        .setting<&H::vi_color>("vi_color")
        .setting<&H::vi_center>("vi_center")
        .setting<&H::vi_intensity>("vi_intensity")
        .setting<&H::vi_smoothness>("vi_smoothness")
        .setting<&H::vi_roundness>("vi_roundness")
        .setting<&H::vi_opacity>("vi_opacity")
        .setting<&H::vi_rounded>("vi_rounded")
        .setting<&H::vi_mask>("vi_mask")
        .setting<&H::gb_downSample>("gb_downSample")
        .setting<&H::gb_iterations>("gb_iterations")
        .setting<&H::gb_blurSpread>("gb_blurSpread")
        .setting<&H::focalLength>("focalLength")
        .setting<&H::focusDistance>("focusDistance")
        .setting<&H::blurStrength>("blurStrength")
        .setting<&H::aperture>("aperture");
}

}  // namespace client
