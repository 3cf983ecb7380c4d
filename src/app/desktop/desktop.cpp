/*
 * Runs the client on a desktop, either in a window or without one. The constructor chooses where
 * to draw and installs the graphics device, run() turns out frames until something ends them, and
 * the destructor takes everything down again. Without a window, a failed launch or the first map
 * can also end the run, and the result tells whether it went well.
 */
#include "app/desktop/desktop.h"

#include <chrono>
#include <filesystem>
#include <thread>

#include "app/desktop/phone/desktop_machine.h"
#include "app/desktop/window.h"
#include "app/first_map.h"
#include "app/launch.h"
#include "engine/application/application.h"
#include "engine/application/device.h"
#include "engine/application/log.h"
#include "engine/audio/mixer.h"
#include "engine/graphics/gles/gles_device.h"
#include "engine/graphics/graphics.h"
#include "engine/graphics/screen_capture.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"

namespace client {
namespace {

using Clock = std::chrono::steady_clock;

// Waits until the frame has had the time that the application wants for each.
void keep_pace(Clock::time_point begin) {
    if (engine::Application::target_frame_rate <= 0) return;
    // Counted from the start of the frame, so at 60 a second a frame that took 10 ms waits about
    // 6.7 more, and a late one not at all.
    std::this_thread::sleep_until(
        begin + std::chrono::nanoseconds(1'000'000'000 / engine::Application::target_frame_rate));
}

}  // namespace

Desktop::Desktop(DesktopSettings settings) : settings_(std::move(settings)) {
    std::unique_ptr<engine::gles::Context> context;
    if (!settings_.headless && settings_.draws) {
        auto window = Window::open(settings_.title.c_str(), settings_.width, settings_.height);
        window_ = window.get();
        context = std::move(window);
    }
    if (!window_) engine::Screen::set_size(settings_.width, settings_.height);
    if (!context && settings_.draws) context = engine::gles::open_offscreen();
    auto graphics = engine::GraphicsFeatures::all();
    if (context) {
        auto device = std::make_unique<engine::gles::GlesDevice>(std::move(context));
        graphics = device->features();
        engine::Graphics::set_device(std::move(device));
    }
    engine::Device::current() = device_here(std::move(graphics));
    if (window_) events_ = engine::Frame::events.add([this] { window_->tell_events(); });
    if (window_ && !engine::Mixer::open_device()) engine::log_warning("there is no sound device");
    // With a window, first_map_ stays empty, which is why run() tests it before use.
    if (window_) return;
    launch_ = Launch::failed.add([this] { given_up_ = true; });
    first_map_ = std::make_unique<FirstMap>();
}

Desktop::~Desktop() {
    engine::Frame::events.remove(events_);
    Launch::failed.remove(launch_);
    engine::Scene::clear();
    // A reference to the living list, which shrinks as its last object is destroyed. The graphics
    // device goes last, after the objects that may still use it.
    const auto& kept = engine::Scene::roots();
    while (!kept.empty()) destroy_now(&kept.back()->object());
    engine::Objects::end_frame();
    engine::Mixer::close();
    engine::Graphics::set_device(nullptr);
}

int Desktop::run() {
    for (int frame = 1; !engine::Application::ending() && !given_up_; ++frame) {
        const Clock::time_point begin = Clock::now();
        engine::Frame::run();
        engine::Graphics::present();
        // Frames count from 1, so a setting of 3 ends after the third, and 0 never matches.
        if (frame == settings_.frames || (first_map_ && first_map_->is_given_up())) break;
        keep_pace(begin);
        if (window_) window_->rest_if_minimised();
    }
    const bool failed = given_up_ || (first_map_ && first_map_->lacks_content());
    // With no screenshot asked for, this counts as saved.
    const bool saved = settings_.screenshot.empty() ||
                       engine::ScreenCapture::save(std::filesystem::absolute(settings_.screenshot));
    engine::Application::quit();
    return saved && !failed ? 0 : 1;
}

}  // namespace client
