// `Context`: where OpenGL ES 3 draws: a window, or nothing that anyone sees. It is current from its
// making on, on the thread that made it.
#pragma once

#include <memory>

namespace engine::gles {

class Context {
public:
    virtual ~Context() = default;

    // The window's size in pixels; 0 when there is none.
    virtual int width() const { return 0; }
    virtual int height() const { return 0; }

    // Shows what was drawn into the window, at the earliest so many refreshes of the screen after
    // the last time.
    virtual void show(int /*screen_waits*/) {}
};

// Draws without a window, also on a machine without display and graphics processor. Throws
// `std::runtime_error` when there is no driver for that.
std::unique_ptr<Context> open_offscreen();

}  // namespace engine::gles
