// `Dimmer`: darkens the finished picture of a window, as a screen with less light would show it.
// It lives within a `Context`, and leaves OpenGL's state as it found it.
#pragma once

namespace engine::gles {

class Dimmer {
public:
    Dimmer();
    ~Dimmer();
    Dimmer(const Dimmer&) = delete;
    Dimmer& operator=(const Dimmer&) = delete;

    // What is bound for drawing, of that size, keeps that share of its light.
    void dim(int width, int height, float light) const;

private:
    unsigned program_, no_vertices_ = 0;
};

}  // namespace engine::gles
