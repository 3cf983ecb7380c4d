// `GrowingRing`: the run of a ring that spreads from a point of the screen, for the effects that
// draw one. It waits out its delay, grows with every frame, not with the time, and ends in the
// frame after it has reached its largest radius.
//
// Its place goes from 0 to 1 over the screen, and sizes are in widths of the screen.
#pragma once

#include "engine/lua/values.h"
#include "engine/math.h"

namespace engine {
class Component;
class Material;
}  // namespace engine

namespace client {

struct GrowingRing {
    engine::Vector2 center{0};
    float first_radius = 0;
    float first_step = 0.01f;  // each frame's is 0.005 more, up to 0.51
    float max_radius = 1.34f;
    float wave_size = 0;  // as the shader takes it
    float delay = 0;      // the seconds that are left
    engine::LuaFunction on_end;

    float radius = first_radius, step = first_step;

    // Takes this frame's time off a delay of more than `none`. True when that brought it there.
    bool count_down(float none);
    // One frame. At the end it switches the effect off, and calls back last.
    void grow(engine::Component& effect);
    // Switches the effect off for good: no delay runs on, and nobody is called.
    void cancel(engine::Component& effect);

    void write(engine::Material& material) const;
};

}  // namespace client
