#include "engine/graphics/meshes/renderer.h"
#include "render/stack/hdr_helper.h"
#include "render/stack/sky_base.h"
#include "render/stored_property.h"

namespace client {

void HDRHelper::describe(engine::Describe<HDRHelper>& c) {
    using H = HDRHelper;
    c.base<Component>()
        .stored<&H::bUseBeforeImageEffect>("bUseBeforeImageEffect")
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
        .function<&H::SetVignetteParam>("SetVignetteParam")
        .function<&H::AddNeedCorrectRenderList>("AddNeedCorrectRenderList")
        .function<&H::RemoveNeedCorrectRenderList>("RemoveNeedCorrectRenderList")
        .function<&H::ClearNeedCorrectRenderList>("ClearNeedCorrectRenderList")
        .function<&H::RenderSkyBox>("RenderSkyBox")
        .enumeration<VignetteMode>(
            "VignetteMode", {{"Classic", VignetteMode::Classic}, {"Masked", VignetteMode::Masked}});
    stored_property<&H::openNanCheck>(c, "openNanCheck");
    stored_property<&H::lutTexture>(c, "lutTexture");
    stored_property<&H::lutTexBytesPath>(c, "lutTexBytesPath");
    stored_property<&H::lutTexPngPath>(c, "lutTexPngPath");
    stored_property<&H::lutMat>(c, "lutMat");
    stored_property<&H::bloomMat>(c, "bloomMat");
    stored_property<&H::blurMat>(c, "blurMat");
    stored_property<&H::cf_fadingprogress>(c, "cf_fadingprogress");
    stored_property<&H::cf_fadingColor>(c, "cf_fadingColor");
    stored_property<&H::intensity>(c, "intensity");
    stored_property<&H::threshold>(c, "threshold");
    stored_property<&H::softKnee>(c, "softKnee");
    stored_property<&H::diffusion>(c, "diffusion");
    stored_property<&H::anamorphicRatio>(c, "anamorphicRatio");
    stored_property<&H::bloomScale>(c, "bloomScale");
    stored_property<&H::bloomColor>(c, "bloomColor");
    stored_property<&H::maxPyramidSize>(c, "maxPyramidSize");
    stored_property<&H::skyRTDownScale>(c, "skyRTDownScale");
    stored_property<&H::radialBlurIterations>(c, "radialBlurIterations");
    stored_property<&H::skyMgr>(c, "skyMgr");
    stored_property<&H::ca_spectralLut>(c, "ca_spectralLut");
    stored_property<&H::ca_intensity>(c, "ca_intensity");
    stored_property<&H::vi_mode>(c, "vi_mode");
    stored_property<&H::vi_color>(c, "vi_color");
    stored_property<&H::vi_center>(c, "vi_center");
    stored_property<&H::vi_intensity>(c, "vi_intensity");
    stored_property<&H::vi_smoothness>(c, "vi_smoothness");
    stored_property<&H::vi_roundness>(c, "vi_roundness");
    stored_property<&H::vi_opacity>(c, "vi_opacity");
    stored_property<&H::vi_rounded>(c, "vi_rounded");
    stored_property<&H::vi_mask>(c, "vi_mask");
    stored_property<&H::gb_downSample>(c, "gb_downSample");
    stored_property<&H::gb_iterations>(c, "gb_iterations");
    stored_property<&H::gb_blurSpread>(c, "gb_blurSpread");
    stored_property<&H::focalLength>(c, "focalLength");
    stored_property<&H::focusDistance>(c, "focusDistance");
    stored_property<&H::blurStrength>(c, "blurStrength");
    stored_property<&H::aperture>(c, "aperture");
}

}  // namespace client
