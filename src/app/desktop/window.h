// `Window`: the desktop's window. OpenGL draws into it, and it tells the engine what the player and
// the system do: touches, keys, gamepads, the pointer, typed text, size, focus, the wish to quit.
// It lends the engine the system's input method and clipboard, and is the player's `Seat`.
//
// The engine knows one pointer and any number of fingers; a mouse is both the pointer and its
// buttons, a touch screen is fingers.
#pragma once

#include <memory>

#include "app/desktop/sdl_gamepads.h"
#include "app/desktop/sdl_input.h"
#include "app/desktop/seat.h"
#include "engine/graphics/gles/context.h"
#include "engine/graphics/gles/dimmer.h"

struct SDL_Window;
union SDL_Event;

namespace client {

class Window : public engine::gles::Context, public Seat {
public:
    // Null, with the reason in the log, on a machine without display.
    static std::unique_ptr<Window> open(const char* title, int width, int height);
    ~Window() override;

    int width() const override;
    int height() const override;
    void show(int screen_waits) override;

    bool focused() const override;
    bool agrees(const Question& question) override;
    void set_light(float share) override { light_ = share; }

    // Passes on what has happened since the last time.
    void tell_events();

    // While nobody sees it, waits for a tenth of a second or the next event: the game goes on,
    // slowly, so that its connections stay alive.
    void rest_if_minimised();

private:
    Window() = default;
    void tell(const SDL_Event& event);
    void tell_size();
    void follow_input_method();

    SdlInput input_;
    std::optional<SdlGamepads> gamepads_;  // these two end before SDL does
    std::optional<engine::gles::Dimmer> dimmer_;
    float light_ = 1;
    std::optional<engine::Vector2> input_method_at_;
    int screen_waits_ = -1;
    SDL_Window* window_ = nullptr;
    void* context_ = nullptr;
};

}  // namespace client
