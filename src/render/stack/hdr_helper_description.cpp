#include "engine/graphics/meshes/renderer.h"
#include "render/stack/hdr_helper.h"
#include "render/stack/sky_base.h"
#include "ui/toolkit/setting.h"

namespace client {

void HDRHelper::describe(engine::Describe<HDRHelper>& c) {
    using H = HDRHelper;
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
            "VignetteMode", {{"Classic", VignetteMode::Classic}, {"Masked", VignetteMode::Masked}});
    setting<&H::openNanCheck>(c, "openNanCheck");
    setting<&H::lutTexture>(c, "lutTexture");
    setting<&H::lutTexBytesPath>(c, "lutTexBytesPath");
    setting<&H::lutTexPngPath>(c, "lutTexPngPath");
    setting<&H::lutMat>(c, "lutMat");
    setting<&H::bloomMat>(c, "bloomMat");
    setting<&H::blurMat>(c, "blurMat");
    setting<&H::cf_fadingprogress>(c, "cf_fadingprogress");
    setting<&H::cf_fadingColor>(c, "cf_fadingColor");
    setting<&H::intensity>(c, "intensity");
    setting<&H::threshold>(c, "threshold");
    setting<&H::softKnee>(c, "softKnee");
    setting<&H::diffusion>(c, "diffusion");
    setting<&H::anamorphicRatio>(c, "anamorphicRatio");
    setting<&H::bloomScale>(c, "bloomScale");
    setting<&H::bloomColor>(c, "bloomColor");
    setting<&H::maxPyramidSize>(c, "maxPyramidSize");
    setting<&H::skyRTDownScale>(c, "skyRTDownScale");
    setting<&H::radialBlurIterations>(c, "radialBlurIterations");
    setting<&H::skyMgr>(c, "skyMgr");
    setting<&H::ca_spectralLut>(c, "ca_spectralLut");
    setting<&H::ca_intensity>(c, "ca_intensity");
    setting<&H::vi_mode>(c, "vi_mode");
    setting<&H::vi_color>(c, "vi_color");
    setting<&H::vi_center>(c, "vi_center");
    setting<&H::vi_intensity>(c, "vi_intensity");
    setting<&H::vi_smoothness>(c, "vi_smoothness");
    setting<&H::vi_roundness>(c, "vi_roundness");
    setting<&H::vi_opacity>(c, "vi_opacity");
    setting<&H::vi_rounded>(c, "vi_rounded");
    setting<&H::vi_mask>(c, "vi_mask");
    setting<&H::gb_downSample>(c, "gb_downSample");
    setting<&H::gb_iterations>(c, "gb_iterations");
    setting<&H::gb_blurSpread>(c, "gb_blurSpread");
    setting<&H::focalLength>(c, "focalLength");
    setting<&H::focusDistance>(c, "focusDistance");
    setting<&H::blurStrength>(c, "blurStrength");
    setting<&H::aperture>(c, "aperture");
}

}  // namespace client
