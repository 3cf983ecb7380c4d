// `Desktop`: the place of a phone on this machine: a window or an off-screen picture, and the main
// loop.
//
//     Desktop desktop({.title = "Client", .frames = 300, .screenshot = "out.png"});
//     ... make what the first frame needs ...
//     return desktop.run();
//
// It ends after the last frame, when the window is closed, or when the application quits; without a
// window also when the game can't start or its first map lacks content, and that is a failure. Then
// it raises `Application::quitting`, destroys every object, and closes the window, in this order.
#pragma once

#include <memory>
#include <string>

namespace client {

class FirstMap;
class Window;

struct DesktopSettings {
    std::string title;
    int width = 1280, height = 720;
    bool headless = false;   // draws off screen; so it does without a display
    bool draws = true;       // else nothing, and there is no window either
    int frames = 0;          // 0: as many as there are
    std::string screenshot;  // a PNG file of the last frame
};

class Desktop {
public:
    explicit Desktop(DesktopSettings settings);
    ~Desktop();
    Desktop(const Desktop&) = delete;
    Desktop& operator=(const Desktop&) = delete;

    // Gives the program's exit code.
    int run();

private:
    DesktopSettings settings_;
    Window* window_ = nullptr;     // the graphics device has it
    int events_ = 0, launch_ = 0;  // the numbers of its listeners
    bool given_up_ = false;
    std::unique_ptr<FirstMap> first_map_;  // without a window
};

}  // namespace client
