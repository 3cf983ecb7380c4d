/*
 * Picks out the bright part of a frame, halves it level by level and adds the levels up again from
 * the smallest to the largest. `record_bloom` fixes the number of levels, sets material values at
 * once and queues the passes in the frame's command list. The temporaries go by names from one
 * shared table.
 */
#include "render/stack/bloom.h"

#include <algorithm>
#include <cmath>

namespace client {
namespace {

using engine::Property;
using engine::Vector4;

enum BloomPass { kPrefilter, kDownsample, kUpsample, kSteadyDownsample };

const Property kBloomTex = "_BloomTex", kThreshold = "_Threshold", kSampleScale = "_SampleScale",
               kBloomSettings = "_Bloom_Settings", kBloomColor = "_Bloom_Color";

struct Level {
    Property down, up;
};

// The table is built at the first call and lives on, so the span stays valid. `count` must not
// exceed `kMostBloomLevels`.
std::span<const Level> first_levels(int count) {
    static const std::vector<Level> all = [] {
        std::vector<Level> made;
        for (int i = 0; i < kMostBloomLevels; ++i) {
            made.push_back(
                {"_BloomMipDown" + std::to_string(i), "_BloomMipUp" + std::to_string(i)});
        }
        return made;
    }();
    return std::span(all).first(std::size_t(count));
}

float gamma_to_linear(float value) {
    return value <= 0.04045f ? value / 12.92f : std::pow((value + 0.055f) / 1.055f, 2.4f);
}

Vector4 threshold_curve(const BloomSettings& settings) {
    const float linear = gamma_to_linear(settings.threshold);
    // The small addend keeps the division below finite when threshold or `softKnee` is 0. A
    // threshold of 0.5 is about 0.214 in linear light, and with a `softKnee` of 0.5 the knee is
    // about 0.107.
    const float knee = linear * settings.softKnee + 0.00001f;
    return {linear, linear - knee, 2 * knee, 0.25f / knee};
}

}  // namespace

float Exp2(float x) { return std::exp(x * 0.6931472f); }

Property record_bloom(const StackFrame& frame, const BloomSettings& settings, BloomPyramid pyramid,
                      engine::Material& bloom, engine::Material& uber) {
    PixelSize size = pyramid.first_level;
    // For 960 x 540 and a diffusion of 7: 9.907 + 7 - 10 = 6.907, so 6 levels and a sample scale
    // of 1.407. The fraction goes into the scale, which softens the step from one level count to
    // the next.
    const float logs = std::log2(float(std::max(size.width, size.height))) +
                       std::min(settings.diffusion, 10.0f) - 10;
    const float whole = std::floor(logs), sample_scale = 0.5f + logs - whole;
    // At least one level, since `levels.back()` and `levels.size() - 1` below need one.
    const auto levels = first_levels(std::clamp(
        engine::number_cast<int>(whole), 1, std::clamp(pyramid.most_levels, 1, kMostBloomLevels)));
    bloom.set(kSampleScale, sample_scale);
    bloom.set(kThreshold, threshold_curve(settings));

    const int later_pass = settings.resolveFlicker ? kSteadyDownsample : kDownsample;
    for (std::size_t i = 0; i < levels.size(); ++i, size = size / 2) {
        frame.take(levels[i].down, size, frame.format);
        frame.take(levels[i].up, size, frame.format);
        frame.BlitFullscreenTriangle(i == 0 ? frame.source : levels[i - 1].down, levels[i].down,
                                     bloom, i == 0 ? kPrefilter : later_pass);
    }
    Property last = levels.back().down;
    // With 6 levels `i` runs from 4 down to 0. With one level the loop is skipped, and `last`
    // stays that level's `down`.
    for (std::size_t i = levels.size() - 1; i-- > 0; last = levels[i].up) {
        frame.buffer.set(kBloomTex, engine::RenderTarget(levels[i].down));
        frame.BlitFullscreenTriangle(last, levels[i].up, bloom, kUpsample);
    }

    // The strength is 0 at an intensity of 0, about 0.07 at 1, and 1 at 10.
    uber.set(kBloomSettings,
             Vector4(sample_scale, Exp2(settings.intensity / 10) - 1, 0, float(levels.size())));
    uber.set(kBloomColor, settings.bloomColor);
    frame.buffer.set(kBloomTex, engine::RenderTarget(last));
    for (const Level& level : levels) {
        if (level.down != last) frame.buffer.give_back_temporary(level.down);
        if (level.up != last) frame.buffer.give_back_temporary(level.up);
    }
    return last;
}

}  // namespace client
