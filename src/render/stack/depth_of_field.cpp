/*
 * Turns lens settings into shader values and queues five passes: circle of confusion, reduced
 * copy, blur, smoothing, and the mix with the sharp picture. The material is set at once, while
 * the passes run later with the command list, so it must not be set for another lens before then.
 */
#include "render/stack/depth_of_field.h"

#include "engine/graphics/graphics.h"
#include "render/divisors.h"

namespace client {
namespace {

using engine::PixelFormat;
using engine::Property;

enum DOFPass { CoCCalculation, DownsampleAndPrefilter, BokehSmallKernel, PostFilter, Combine };

// In metres, as is the focal length once `set_lens` has divided it by 1000.
constexpr float k_FilmHeight = 0.024f;

const Property kStrength = "_Strength", kDistance = "_Distance", kLensCoeff = "_LensCoeff",
               kMaxCoC = "_MaxCoC", kRcpMaxCoC = "_RcpMaxCoC", kRcpAspect = "_RcpAspect";
const Property kCoCTex = "_CoCTex", kBlurred = "_DepthOfFieldTex", kTemp = "_DepthOfFieldTemp";

// The widest circle of confusion, as a part of the picture's height.
float CalculateMaxCoCRadius(float screen_height) { return std::min(0.05f, 6 / screen_height); }

void set_lens(engine::Material& material, const LensSettings& lens, PixelSize size) {
    const auto width = float(size.width), height = float(size.height);
    // A focus nearer than the focal length would turn the coefficient below negative, so it is
    // held at `f`; `away_from_zero` then takes care of the difference of 0.
    const float f = lens.focalLength / 1000, focus = std::max(lens.focusDistance, f);
    // The film height grows with the picture: 0.024 at 1080 lines, 0.048 at 2160. The widest
    // circle is 6 pixels, thus 6 / 1080 = 0.0056 of the height, and the limit of 0.05 takes over
    // below 120 lines.
    const float film = k_FilmHeight * height / 1080, widest = CalculateMaxCoCRadius(height);
    material.set(kStrength, lens.blurStrength);
    material.set(kDistance, focus);
    // With the default lens at 1080 lines: 0.0025 / (2 * 5.6 * 9.95 * 0.024), about 0.00093.
    material.set(kLensCoeff,
                 f * f / (2 * away_from_zero(lens.aperture) * away_from_zero(focus - f) * film));
    material.set(kMaxCoC, widest);
    material.set(kRcpMaxCoC, 1 / widest);
    material.set(kRcpAspect, height / width);
}

}  // namespace

void record_depth_of_field(const StackFrame& frame, const LensSettings& lens,
                           engine::Material& material, const engine::RenderTarget& destination,
                           PixelSize destination_size) {
    set_lens(material, lens, frame.size);
    const bool one_channel = engine::Graphics::device().can_draw_into(PixelFormat::kR8);

    frame.buffer.begin_section("DepthOfField");
    frame.take(kCoCTex, destination_size / 2,
               one_channel ? PixelFormat::kR8 : PixelFormat::kDefault);
    frame.BlitFullscreenTriangle({}, kCoCTex, material, CoCCalculation);
    frame.take(kBlurred, frame.size / 4, PixelFormat::kDefault);
    frame.BlitFullscreenTriangle(frame.source, kBlurred, material, DownsampleAndPrefilter);
    frame.take(kTemp, frame.size / 4, PixelFormat::kDefault);
    // The blur goes to `kTemp` and the smoothing brings it back, so no pass reads the target it
    // draws into and the result ends in `kBlurred`.
    frame.BlitFullscreenTriangle(kBlurred, kTemp, material, BokehSmallKernel);
    frame.BlitFullscreenTriangle(kTemp, kBlurred, material, PostFilter);
    frame.buffer.give_back_temporary(kTemp);
    frame.BlitFullscreenTriangle(frame.source, destination, material, Combine);
    // These two are given back only after the mix has been queued, unlike `kTemp`, which is done
    // with before it.
    frame.buffer.give_back_temporary(kBlurred);
    frame.buffer.give_back_temporary(kCoCTex);
    frame.buffer.end_section();
}

}  // namespace client
