/*
 * Copies the picture into a smaller buffer, blurs it there between two buffers, and copies it back
 * over the source.
 */
#include "render/stack/gaussian_blur.h"

#include <algorithm>

#include "render/divisors.h"

namespace client {
namespace {

const engine::Property kBuffer1 = "Gaussian_Buffer1", kBuffer2 = "Gaussian_Buffer2",
                       kBlurSpread = "_BlurSpread";

}  // namespace

void record_gaussian_blur(const StackFrame& frame, int downSample, int iterations, float spread,
                          engine::Material& material) {
    engine::CommandList& buffer = frame.buffer;
    frame.take(kBuffer1, frame.size / downSample, engine::PixelFormat::kDefault);
    frame.take(kBuffer2, frame.size / downSample, engine::PixelFormat::kDefault);
    buffer.copy(frame.source, kBuffer1);
    // With 0 iterations the picture still goes down to the small size and up again, which alone
    // softens it.
    for (int i = 0; i < std::min(iterations, kMostBlurIterations); ++i) {
        material.set(kBlurSpread, 1 + float(i) * spread);
        // Pass 0 goes over to the second buffer and pass 1 comes back, so the result is in
        // `kBuffer1` after any number of iterations.
        buffer.copy(kBuffer1, kBuffer2, &material, 0);
        buffer.copy(kBuffer2, kBuffer1, &material, 1);
    }
    buffer.copy(kBuffer1, frame.source);
    buffer.give_back_temporary(kBuffer1);
    buffer.give_back_temporary(kBuffer2);
}

}  // namespace client
