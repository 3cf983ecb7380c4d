// `Visibility`: tells objects when their renderers become visible to some camera, and when to none.
#pragma once

#include "engine/application/event.h"

namespace engine {

class Renderer;

class Visibility {
public:
    // A camera sees it.
    static void see(Renderer& renderer);

    // All cameras of the frame are done: what none has seen since the last time is out of sight. An
    // object that was switched off in sight hears of it once it is on again.
    static void end_frame();

    // A camera is about to draw one that none saw in the last frame.
    static inline Event<Renderer&> came_into_sight;
};

}  // namespace engine
