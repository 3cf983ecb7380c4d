// `StackFrame`: what the steps of post-processing know of the frame that they are recorded for.
//
//     const StackFrame frame{*buffer, "_temp", {1920, 1080}, PixelFormat::kR11G11B10};
//     const Property glow = record_bloom(frame, settings, {{960, 540}, 10}, *bloom, *uber);
//
// Each step is a function over this record and plain values, so any component can put a stack of
// its own together from them. They record commands and set materials, and keep nothing.
#pragma once

#include "engine/graphics/commands/command_list.h"

namespace client {

struct PixelSize {
    int width = 1, height = 1;

    PixelSize operator/(int divisor) const;  // as `reduced` divides
    bool operator==(const PixelSize&) const = default;
};

struct StackFrame {
    engine::CommandList& buffer;
    engine::RenderTarget source;  // the picture so far
    PixelSize size;               // the camera's
    engine::PixelFormat format;   // of temporaries that hold the picture's whole range

    // A bilinear temporary without depth.
    void take(engine::Property name, PixelSize its_size, engine::PixelFormat pixels) const {
        buffer.take_temporary(name, {its_size.width, its_size.height, 0, pixels});
    }

    // One pass over the whole destination, which sees `from` as the global "_MainTex".
    void BlitFullscreenTriangle(const engine::RenderTarget& from, const engine::RenderTarget& to,
                                engine::Material& material, int pass) const;
};

// The engine's format for values above 1, or the default one where the device has none.
engine::PixelFormat default_hdr_format();

}  // namespace client
