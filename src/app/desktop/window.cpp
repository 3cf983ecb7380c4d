#include "app/desktop/window.h"

#include <SDL.h>

#include <string>

#include "engine/application/application.h"
#include "engine/application/device.h"
#include "engine/application/input.h"
#include "engine/application/log.h"

namespace client {
namespace {

using engine::Input;
using engine::Key;
using engine::TouchPhase;

constexpr std::pair<SDL_Keycode, Key> kKeys[] = {
    {SDLK_UP, Key::kUp},
    {SDLK_DOWN, Key::kDown},
    {SDLK_RIGHT, Key::kRight},
    {SDLK_LEFT, Key::kLeft},
    {SDLK_INSERT, Key::kInsert},
    {SDLK_HOME, Key::kHome},
    {SDLK_END, Key::kEnd},
    {SDLK_PAGEUP, Key::kPageUp},
    {SDLK_PAGEDOWN, Key::kPageDown},
    {SDLK_RSHIFT, Key::kRightShift},
    {SDLK_LSHIFT, Key::kLeftShift},
    {SDLK_RCTRL, Key::kRightControl},
    {SDLK_LCTRL, Key::kLeftControl},
    {SDLK_RALT, Key::kRightAlt},
    {SDLK_LALT, Key::kLeftAlt},
    {SDLK_CAPSLOCK, Key::kCapsLock},
    {SDLK_KP_ENTER, Key::kKeypadEnter},
    {SDLK_AC_BACK, Key::kEscape},  // a phone's way back
};

Key to_key(SDL_Keycode code) {
    if (code > 0 && code < 128) return Key(code);  // the same numbers
    if (code >= SDLK_F1 && code <= SDLK_F12) return Key(int(Key::kF1) + code - SDLK_F1);
    for (const auto& [known, key] : kKeys) {
        if (known == code) return key;
    }
    return Key::kNone;
}

int to_button(int button) {
    return button == SDL_BUTTON_LEFT     ? 0
           : button == SDL_BUTTON_RIGHT  ? 1
           : button == SDL_BUTTON_MIDDLE ? 2
                                         : button - 1;
}

}  // namespace

std::unique_ptr<Window> Window::open(const char* title, int width, int height) {
    const auto fail = [](const char* what) {
        engine::log_info(std::string(what) + ": " + SDL_GetError());
        return nullptr;
    };
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // a finger is no mouse
    if (SDL_Init(SDL_INIT_VIDEO) != 0) return fail("no display");
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);

    std::unique_ptr<Window> made(new Window);
    made->window_ = SDL_CreateWindow(title, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width,
                                     height, SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE);
    if (!made->window_) return fail("no window");
    made->context_ = SDL_GL_CreateContext(made->window_);
    if (!made->context_) return fail("no OpenGL ES 3 in the window");
    made->tell_size();
    return made;
}

Window::~Window() {
    if (context_) SDL_GL_DeleteContext(context_);
    if (window_) SDL_DestroyWindow(window_);
    SDL_Quit();
}

int Window::width() const {
    int width = 0;
    SDL_GL_GetDrawableSize(window_, &width, nullptr);
    return width;
}

int Window::height() const {
    int height = 0;
    SDL_GL_GetDrawableSize(window_, nullptr, &height);
    return height;
}

void Window::show(int screen_waits) {
    if (screen_waits != screen_waits_) SDL_GL_SetSwapInterval(screen_waits_ = screen_waits);
    SDL_GL_SwapWindow(window_);
}

void Window::tell_size() { engine::Screen::set_size(width(), height()); }

void Window::tell_events() {
    SDL_Event event;
    while (SDL_PollEvent(&event)) tell(event);
}

void Window::tell(const SDL_Event& event) {
    const auto place = [this](float x, float y) { return engine::Vector2(x, float(height()) - y); };
    switch (event.type) {
        case SDL_QUIT:
            return engine::Application::quit();
        case SDL_APP_LOWMEMORY:
            return engine::Application::low_memory();
        case SDL_APP_WILLENTERBACKGROUND:
            return engine::Application::paused(true);
        case SDL_APP_DIDENTERFOREGROUND:
            return engine::Application::paused(false);
        case SDL_WINDOWEVENT:
            if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) tell_size();
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) {
                engine::Application::focused(true);
            }
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) {
                Input::let_go();
                engine::Application::focused(false);
            }
            return;
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            if (!event.key.repeat)
                Input::press(to_key(event.key.keysym.sym), event.type == SDL_KEYDOWN);
            return;
        case SDL_TEXTINPUT:
            return Input::type(event.text.text);
        case SDL_TEXTEDITING:
            return Input::compose(event.edit.text);
        case SDL_MOUSEMOTION:
            return Input::move_pointer(place(float(event.motion.x), float(event.motion.y)));
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            Input::move_pointer(place(float(event.button.x), float(event.button.y)));
            return Input::press_mouse(to_button(event.button.button),
                                      event.type == SDL_MOUSEBUTTONDOWN);
        case SDL_MOUSEWHEEL:
            return Input::turn_wheel("Mouse ScrollWheel", event.wheel.preciseY / 10);
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP: {
            const TouchPhase phase = event.type == SDL_FINGERDOWN ? TouchPhase::kBegan
                                     : event.type == SDL_FINGERUP ? TouchPhase::kEnded
                                                                  : TouchPhase::kMoved;
            return Input::touch(
                int(event.tfinger.fingerId), phase,
                place(event.tfinger.x * float(width()), event.tfinger.y * float(height())), 1,
                event.tfinger.pressure);
        }
        default:
            return;
    }
}

}  // namespace client
