// `GraphicsDevice`: the back end that runs lists of commands. There are two: `Recorder` keeps what
// it is given, `GlesDevice` draws with OpenGL ES 3. `Graphics` holds the one in use.
#pragma once

#include <span>

#include "engine/graphics/commands/draw_context.h"
#include "engine/graphics/textures/texture_2d.h"

namespace engine {

class GraphicsDevice {
public:
    virtual ~GraphicsDevice() = default;

    virtual void run(const CommandList& list, DrawContext& context) = 0;

    // Gets a pass ready to be drawn with these of its keywords, a bit for each. Those that aren't
    // ready are built when they are first drawn, within the frame.
    virtual void build(ShaderPass&, const Shader&, std::uint64_t /*keywords*/) {}

    // Waits until all is drawn. Rows come bottom up; false when there is nothing to read.
    virtual bool read(RenderTexture& from, int x, int y, int width, int height,
                      std::span<Color32> pixels) = 0;

    // Shows the finished picture in the window, if there is one.
    virtual void present(RenderTexture& screen) = 0;

    virtual bool can_draw_into(PixelFormat format) const = 0;
};

}  // namespace engine
