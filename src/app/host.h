// `Host`: the desktop in place of a phone: a window or an off-screen picture, and the main loop.
//
//     Host host({.title = "Client", .frames = 300, .screenshot = "out.png"});
//     ... make what the first frame needs ...
//     return host.run();
//
// It ends after the last frame, when the window is closed, or when the application quits. Then it
// raises `Application::quitting`, destroys every object, and closes the window, in this order.
#pragma once

#include <string>

namespace client {

class Window;

struct HostSettings {
    std::string title;
    int width = 1280, height = 720;
    bool headless = false;   // draws off screen; so it does without a display
    int frames = 0;          // 0: as many as there are
    std::string screenshot;  // a PNG file of the last frame
};

class Host {
public:
    explicit Host(HostSettings settings);
    ~Host();
    Host(const Host&) = delete;
    Host& operator=(const Host&) = delete;

    // Gives the program's exit code.
    int run();

private:
    bool save_screenshot() const;

    HostSettings settings_;
    Window* window_ = nullptr;  // the graphics device has it
    int events_ = 0;
};

}  // namespace client
