// `SdlInput`: tells the engine's `Input` what SDL's events say of keys, text, mouse, fingers
// and acceleration, and `Application` what they say of focus, memory, rest and end.
#pragma once

#include "engine/application/fingers.h"

union SDL_Event;

namespace client {

class SdlInput {
public:
    // With the window's size in pixels. Frees what the event owns.
    void tell(const SDL_Event& event, engine::Vector2 size);

private:
    engine::Fingers fingers_;
    bool minimised_ = false;  // the window is, and so the game in the background

    void tell_of_window(int event);
};

}  // namespace client
