// Bloom: spreads what is bright over a chain of ever smaller targets, and adds them up again.
#pragma once

#include "render/stack/stack_frame.h"

namespace client {

// More than the largest texture can have.
inline constexpr int kMostBloomLevels = 16;

struct BloomSettings {
    float intensity = 1;
    float threshold = 0.5f;  // in gamma space
    float softKnee = 0.5f;   // the width of the soft step, as a part of the threshold
    float diffusion = 7;     // up to 10; each 1 less is a level less
    engine::Color bloomColor{1, 1, 1, 1};
    bool resolveFlicker = false;
};

struct BloomPyramid {
    PixelSize first_level;
    int most_levels;  // counts as 1 to `kMostBloomLevels`
};

// Records the pyramid over the frame's source, in the frame's format, and leaves it as the global
// "_BloomTex", with its strength and colour in the uber material. The caller gives back the
// temporary whose name is returned.
engine::Property record_bloom(const StackFrame& frame, const BloomSettings& settings,
                              BloomPyramid pyramid, engine::Material& bloom,
                              engine::Material& uber);

float Exp2(float x);

}  // namespace client
