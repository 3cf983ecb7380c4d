/*
 * Opens an SDL window with an OpenGL ES 3 context and connects it to the engine: clipboard, screen
 * size, gamepads, input method and `Seat`. `tell_events` first follows the engine's wish for text
 * input and then hands each waiting event to `input_` and `gamepads_`. `show` puts a finished
 * picture on the screen, darkened if the light is below 1. SDL has to be running for all of this,
 * so `open` starts it first and the destructor stops it last.
 */
#include "app/desktop/window.h"

#include <SDL.h>

#include <clocale>
#include <string>

#include "engine/application/application.h"
#include "engine/application/device.h"
#include "engine/application/input.h"
#include "engine/application/log.h"
#include "engine/application/text_input.h"

namespace client {
namespace {

using engine::Clipboard;

constexpr int kRestMilliseconds = 100;

std::string system_clipboard() {
    // SDL hands over a copy that the caller must free; the result is made from it before that
    // happens.
    const std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), SDL_free);
    return text ? text.get() : "";
}

// Not every display tells it.
void read_density(SDL_Window* window) {
    float pixels = 0;  // an inch
    const int display = SDL_GetWindowDisplayIndex(window);
    // When the display doesn't tell, the density stays as it was.
    if (SDL_GetDisplayDPI(display, &pixels, nullptr, nullptr) == 0 && pixels > 0) {
        engine::Screen::density = pixels;
    }
}

void open_accelerometer() {
    for (int sensor = 0; sensor < SDL_NumSensors(); ++sensor) {
        // One accelerometer is enough; if one can't be opened, the next is tried.
        if (SDL_SensorGetDeviceType(sensor) == SDL_SENSOR_ACCEL && SDL_SensorOpen(sensor)) return;
    }
}

}  // namespace

std::unique_ptr<Window> Window::open(const char* title, int width, int height) {
    const auto fail = [](const char* what) {
        // The error is read before `made` is destroyed, whose SDL calls could replace it.
        engine::log_info(std::string(what) + ": " + SDL_GetError());
        return nullptr;
    };
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");         // a finger is no mouse
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");  // or compositions end at 32 bytes
    if (SDL_Init(SDL_INIT_VIDEO) != 0) return fail("no display");
    // These attributes count only for windows created after them.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);

    // From here on a failure runs the destructor, which copes with a missing window or context and
    // quits SDL.
    std::unique_ptr<Window> made(new Window);
    made->window_ = SDL_CreateWindow(title, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width,
                                     height, SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE);
    if (!made->window_) return fail("no window");
    made->context_ = SDL_GL_CreateContext(made->window_);
    if (!made->context_) return fail("no OpenGL ES 3 in the window");
    read_density(made->window_);
    // The engine needs a size before the first event about one arrives.
    made->tell_size();
    SDL_StopTextInput();  // it begins switched on
    Clipboard::read = system_clipboard;
    Clipboard::write = [](const std::string& text) { SDL_SetClipboardText(text.c_str()); };
    made->gamepads_.emplace();
    if (SDL_InitSubSystem(SDL_INIT_SENSOR) == 0) open_accelerometer();
    // Comes last, so that nobody can ask a question of a half-made window.
    Seat::current = made.get();
    return made;
}

Window::~Window() {
    Seat::current = nullptr;
    // Left to themselves, these members would end only after the body, and so after `SDL_Quit`.
    // The dimmer also goes while the OpenGL context still exists.
    gamepads_.reset();
    dimmer_.reset();
    Clipboard::read = nullptr;
    Clipboard::write = nullptr;
    if (context_) SDL_GL_DeleteContext(context_);
    if (window_) SDL_DestroyWindow(window_);
    SDL_Quit();
}

int Window::width() const {
    int width = 0;
    // This is in pixels, which on a dense display can be more than the window's own units.
    SDL_GL_GetDrawableSize(window_, &width, nullptr);
    return width;
}

int Window::height() const {
    int height = 0;
    SDL_GL_GetDrawableSize(window_, nullptr, &height);
    return height;
}

void Window::show(int screen_waits) {
    // The interval is set only when it changes; the initial -1 makes a first 0 or 1 count as a
    // change.
    if (screen_waits != screen_waits_) SDL_GL_SetSwapInterval(screen_waits_ = screen_waits);
    if (light_ < 1) {
        if (!dimmer_) dimmer_.emplace();
        // Comes right before the swap, so that it covers everything drawn in the frame.
        dimmer_->dim(width(), height(), light_);
    }
    SDL_GL_SwapWindow(window_);
}

bool Window::focused() const { return SDL_GetWindowFlags(window_) & SDL_WINDOW_INPUT_FOCUS; }

bool Window::agrees(const Question& question) {
    constexpr int kNo = 0, kYes = 1;
    const SDL_MessageBoxButtonData buttons[] = {
        {SDL_MESSAGEBOX_BUTTON_ESCAPEKEY_DEFAULT, kNo, question.no.c_str()},
        {SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT, kYes, question.yes.c_str()}};
    // An empty `no` skips the first button: 2 - 1 = 1 button, taken from `buttons + 1`. Otherwise
    // both are shown.
    const int first = question.no.empty() ? 1 : 0;
    const SDL_MessageBoxData box{SDL_MESSAGEBOX_INFORMATION,
                                 window_,
                                 SDL_GetWindowTitle(window_),
                                 question.text.c_str(),
                                 int(std::size(buttons)) - first,
                                 buttons + first,
                                 nullptr};
    // This stays if the box can't be shown, and closing it without a button gives -1, so only a
    // real yes returns true.
    int chosen = kNo;
    // SDL writes it in the user's locale, or in the program's if that isn't installed.
    std::setlocale(LC_CTYPE, "C.UTF-8");
    if (SDL_ShowMessageBox(&box, &chosen) != 0) {
        engine::log_warning(std::string("no message box: ") + SDL_GetError());
    }
    std::setlocale(LC_CTYPE, "C");
    return chosen == kYes;
}

void Window::tell_size() { engine::Screen::set_size(width(), height()); }

void Window::rest_if_minimised() {
    // Without an event to fill, SDL leaves what it finds in the queue, and `tell_events` still
    // gets it.
    if (SDL_GetWindowFlags(window_) & SDL_WINDOW_MINIMIZED)
        SDL_WaitEventTimeout(nullptr, kRestMilliseconds);
}

void Window::follow_input_method() {
    const std::optional<engine::Vector2> wanted = engine::InputMethod::wanted_at;
    // Stores the new wish and compares the old one. While nothing changes it returns here, so a
    // composition isn't broken off in each frame.
    if (std::exchange(input_method_at_, wanted) == wanted) return;
    SDL_StopTextInput();  // what was being composed belongs to the field before
    engine::Input::compose("");
    if (!wanted) return;
    // Turned back to SDL's count from the top: 100 in a height of 720 becomes 620. The system only
    // needs a spot near which to show its suggestions, hence 1 by 1.
    const SDL_Rect field{engine::number_cast<int>(wanted->x),
                         engine::number_cast<int>(float(height()) - wanted->y), 1, 1};
    SDL_StartTextInput();
    SDL_SetTextInputRect(&field);
}

void Window::tell_events() {
    follow_input_method();
    SDL_ShowCursor(engine::Input::pointer_visible ? SDL_ENABLE : SDL_DISABLE);
    SDL_Event event;
    while (SDL_PollEvent(&event)) tell(event);
}

void Window::tell(const SDL_Event& event) {
    // This may free the event's text, so what comes after it must not read that.
    input_.tell(event, engine::Vector2(width(), height()));
    gamepads_->tell(event);
    // This event comes for every change of size, whether the player or the program caused it.
    if (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) {
        tell_size();
    }
}

}  // namespace client
