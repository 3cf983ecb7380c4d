// What the stack hands its uber material.
#include "core/log/vlog.h"
#include "engine/application/device.h"
#include "engine/finite.h"
#include "engine/graphics/textures/texture_2d.h"
#include "render/stack/hdr_helper.h"
#include "ui/toolkit/bridge/res_common.h"

namespace client {
namespace {

using engine::Keyword;
using engine::Property;
using engine::Vector4;

const Property kLutTex = "_LutTex", kFadingProgress = "_Fading_Progress",
               kFadingColor = "_Fading_Color", kAberration = "_ChromaticAberration_Amount",
               kSpectrum = "_ChromaticAberration_SpectralLut", kVignetteColor = "_Vignette_Color",
               kVignetteCenter = "_Vignette_Center", kVignetteSettings = "_Vignette_Settings",
               kVignetteMask = "_Vignette_Mask", kVignetteOpacity = "_Vignette_Opacity",
               kVignetteMode = "_Vignette_Mode";

// These two are never switched off again, so no shader should go by them.
const Keyword kAberrationOn = "CHROMATIC_ABERRATION_ON", kVignetteOn = "_VIGNETTE_ON";

// Makes a strip of three texels, red, green and blue. Clamping keeps a lookup beyond an end at red
// or blue instead of wrapping round to the other. The caller has to hold the result.
engine::Texture* make_spectrum() {
    const engine::Color32 colors[]{{255, 0, 0, 255}, {0, 255, 0, 255}, {0, 0, 255, 255}};
    auto* const spectrum = engine::make<engine::Texture2D>(3, 1, engine::TextureFormat::kRgb24);
    spectrum->set_name("Chromatic Aberration Spectrum Lookup");
    spectrum->set_wrap(engine::WrapMode::kClamp);
    spectrum->set_anisotropy(0);
    spectrum->set_pixels(0, 0, 3, 1, colors);
    spectrum->apply();
    return spectrum;
}

}  // namespace

void HDRHelper::set_OpenLut(bool on) {
    // Looked up just on the step from off to on, and before the switch changes.
    if (on && !openLut) set_color_table();
    set_switch(openLut, on);
}

void HDRHelper::set_color_table() {
    // A table that the material already has is kept. If loading failed, the entry stays null and
    // the next switching on tries again.
    if (lutMat && !lutMat->get<engine::Texture*>(kLutTex)) lutMat->set(kLutTex, GetLutTexture());
}

// Loads the table at the first need and keeps it in `lutTexture`. A device with half-float
// textures gets the raw bytes, others the picture from the bundle. A failure isn't remembered, so
// each later call tries again.
engine::Texture* HDRHelper::GetLutTexture() {
    const ResCommon& bridge = ResCommon::instance();
    // Both loaders must be set, though one call uses just one of them.
    if (!lutTexture && bridge.loadTextureFromBytes && bridge.loadTextureFromBundle) {
        const bool half = engine::Device::current().graphics.half_float_textures;
        lutTexture = half ? bridge.loadTextureFromBytes(lutTexBytesPath, 1024, 32,
                                                        engine::TextureFormat::kRgbaHalf)
                          : bridge.loadTextureFromBundle(lutTexPngPath);
        if (!lutTexture) {
            VLog::LogError(
                "[Key-Path] Failed to load lut Texture, useBytes : {0}, bytesPath : {1}, "
                "pngPath : {2}",
                half, lutTexBytesPath, lutTexPngPath);
        }
    }
    // Also reached when the loaders aren't set yet, in which case the message above, with the
    // paths, isn't logged.
    if (!lutTexture) VLog::LogError("[Key-Path] Failed to load lut Texture");
    return lutTexture.get();
}

void HDRHelper::set_OpenLinear(bool on) {
    // Without a material just the field changes. With one, the keywords change at once and don't
    // wait for bChange.
    if (std::exchange(openLinear, on) != on && lutMat) apply_gamma_keywords();
}

// Uses `lutMat` without a test, so callers check it first. The two keywords are set as opposites,
// so exactly one of them is on.
void HDRHelper::apply_gamma_keywords() {
    lutMat->set_keyword("_GAMMACORRECT_ON", openLinear);
    lutMat->set_keyword("_GAMMACORRECT_OFF", !openLinear);
}

// Brings the uber material up to date and needs `lutMat` to be there. Keywords are written after a
// change of the switches, but the numbers on each call, because SetVignetteParam and the settings
// can change them without setting bChange.
void HDRHelper::set_uber_values() {
    // Reads the mark and clears it in one step, so the keywords are written once for a change.
    if (std::exchange(bChange, false)) {
        lutMat->set_keyword("BLOOM", openBloom);
        lutMat->set_keyword("VIGNETTE", openVignette);
        lutMat->set_keyword("CHROMATIC_ABERRATION", openChromaticAberration);
        lutMat->set_keyword("COLORGRADING", openLut);
        lutMat->set_keyword("COLOR_FADING", openColorFading);
        apply_gamma_keywords();
    }
    if (openChromaticAberration) RenderChromaticAberration();
    if (openVignette) RenderVignette();
    if (openColorFading) {
        lutMat->set(kFadingProgress, cf_fadingprogress);
        lutMat->set(kFadingColor, cf_fadingColor);
    }
}

void HDRHelper::RenderChromaticAberration() {
    // The strip is made once and kept in `own_spectrum_`. If `ca_spectralLut` is emptied later,
    // the same strip is put back instead of a new one being made.
    if (!ca_spectralLut) {
        if (!own_spectrum_) own_spectrum_ = make_spectrum();
        ca_spectralLut = own_spectrum_;
    }
    lutMat->set_keyword(kAberrationOn, true);
    // Scales the setting down: an intensity of 1 reaches the shader as 0.05, and 0.5 as 0.025.
    lutMat->set(kAberration, ca_intensity * 0.05f);
    lutMat->set(kSpectrum, ca_spectralLut.get());
}

// Just stores the values; RenderVignette hands them to the material when it next runs. It doesn't
// switch the vignette on, and opacity is clamped there, not here.
void HDRHelper::SetVignetteParam(engine::Vector2 center, Color color, VignetteMode mode,
                                 float strength, float smoothness, float roundness, float opacity,
                                 bool rounded, engine::Texture* mask) {
    vi_center = center;
    vi_color = color;
    vi_mode = mode;
    vi_intensity = strength;
    vi_smoothness = smoothness;
    vi_roundness = roundness;
    vi_opacity = opacity;
    vi_rounded = rounded;
    vi_mask = mask;
}

void HDRHelper::RenderVignette() {
    lutMat->set_keyword(kVignetteOn, true);
    lutMat->set(kVignetteColor, vi_color);
    // The mode decides which values are written. Masked uses the mask and opacity, the other one
    // centre and settings; those of the mode not in use keep what they last had in the material.
    if (vi_mode == VignetteMode::Masked) {
        lutMat->set(kVignetteMode, 1.0f);
        // With no mask set, the material keeps the one it has.
        if (vi_mask) lutMat->set(kVignetteMask, vi_mask.get());
        lutMat->set(kVignetteOpacity, engine::clamp01(vi_opacity));
    } else {
        lutMat->set(kVignetteMode, 0.0f);
        lutMat->set(kVignetteCenter, Vector4(vi_center, 0, 0));
        // An intensity of 0.4 and a smoothness of 0.2 become 1.2 and 1. `vi_rounded` goes in as 1
        // or 0.
        lutMat->set(kVignetteSettings,
                    Vector4(vi_intensity * 3, vi_smoothness * 5, vi_roundness, vi_rounded));
    }
}

}  // namespace client
