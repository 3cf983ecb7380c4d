/*
 * Lets a Lua script act as the player: each action becomes an SDL event that goes to the hand's
 * own input together with the screen's size, not through SDL's queue. A frame listener drives it
 * by calling `step`, which waits for the game's scripts, loads the player's script once, and from
 * then on calls the function that this gave. Log errors are gathered from construction on, and
 * together with the finish flag they decide the final verdict. The Lua functions hold a pointer to
 * the hand, so they may only be called while it lives.
 */
#include "app/desktop/hand.h"

#include <SDL.h>

#include <filesystem>
#include <utility>

#include "app/desktop/frame_clock.h"
#include "app/desktop/seat.h"
#include "core/text/text.h"
#include "engine/application/device.h"
#include "engine/application/log.h"
#include "engine/application/time.h"
#include "engine/graphics/screen_capture.h"
#include "engine/lua/thunk.h"
#include "script/lua_script_mgr.h"

namespace client {
namespace {

using engine::Screen;

// SDL gives finger positions as fractions from the upper left, while scripts count pixels from the
// lower left. On a screen of 1280 by 720, the point (640, 180) becomes (0.5, 0.75).
SDL_Event touch(SDL_EventType type, float x, float y) {
    SDL_Event event{.type = Uint32(type)};
    event.tfinger.timestamp = Uint32(engine::Time::real() * 1000);
    event.tfinger.x = x / float(Screen::width());
    event.tfinger.y = 1 - y / float(Screen::height());
    event.tfinger.pressure = 1;
    return event;
}

SDL_Event key(const std::string& name, bool down) {
    SDL_Event event{.type = Uint32(down ? SDL_KEYDOWN : SDL_KEYUP)};
    event.key.keysym.sym = SDL_GetKeyFromName(name.c_str());
    return event;
}

SDL_Event window(SDL_WindowEventID what) {
    SDL_Event event{.type = SDL_WINDOWEVENT};
    event.window.event = Uint8(what);
    return event;
}

// Without a current GL window there is nothing to resize, so the engine is told its new size
// directly.
void resize(int width, int height) {
    if (SDL_Window* const window = SDL_GL_GetCurrentWindow()) {
        SDL_SetWindowSize(window, width, height);
    } else {
        Screen::set_size(width, height);
    }
}

// A line also counts by its text, since one of another kind may still carry an error mark.
bool is_error(engine::LogKind kind, const std::string& line) {
    return kind == engine::LogKind::kError || line.find("(Error)") != line.npos ||
           line.find("(Critical)") != line.npos;
}

}  // namespace

Hand::Hand(Settings settings)
    : settings_(std::move(settings)),
      listener_(engine::log_messages().add([this](engine::LogKind kind, const std::string& line) {
          if (is_error(kind, line)) errors_.push_back(line);
      })) {
    if (!settings_.pictures.empty()) std::filesystem::create_directories(settings_.pictures);
}

Hand::~Hand() { engine::log_messages().remove(listener_); }

void Hand::step() {
    if (plays_) return every_frame_.call();
    LuaScriptMgr* const scripts = LuaScriptMgr::Instance();
    if (!scripts || !scripts->IsFuncExists("start")) return;
    // Set before the script runs, so that a script which fails or gives nothing isn't loaded again
    // in the next frame.
    plays_ = true;
    if (settings_.frame_time > 0) FrameClock::set(settings_.frame_time);
    const LuaScriptMgr::Results given = scripts->DoFile(settings_.script);
    if (!given || given->empty()) return;
    const auto play = given->front().as<engine::LuaFunction>().value_or(engine::LuaFunction());
    // The outer function is called once, with the table and the number; what it returns is kept
    // for the frames to come.
    every_frame_ = play.call<engine::LuaFunction>(functions(), settings_.number);
}

void Hand::picture(const std::string& name) const {
    if (settings_.pictures.empty()) return;
    engine::ScreenCapture::save(std::filesystem::absolute(settings_.pictures) / (name + ".png"));
}

engine::LuaTable Hand::functions() {
    const engine::LuaTable hand = engine::LuaTable::make();
    const auto tell = [this](const SDL_Event& event) {
        input_.tell(event, engine::Vector2(Screen::width(), Screen::height()));
    };
    // Wrapping in `std::function` turns each lambda into a type that states its arguments and
    // result.
    const auto add = [&hand]<typename F>(std::string_view name, F function) {
        hand.set(name, std::function(function));
    };
    add("press", [=](float x, float y) { tell(touch(SDL_FINGERDOWN, x, y)); });
    add("move", [=](float x, float y) { tell(touch(SDL_FINGERMOTION, x, y)); });
    add("release", [=](float x, float y) { tell(touch(SDL_FINGERUP, x, y)); });
    add("key", [=](std::string name, bool down) { tell(key(name, down)); });
    add("type", [=](std::string words) {
        // Sends one event per character, as the text field of an SDL event is small and fixed. The
        // copy leaves out the last byte, which is zero from the initialization and ends the
        // string.
        for (std::string_view left = words; !left.empty();) {
            const std::string_view character = first_character(left);
            SDL_Event event{.type = SDL_TEXTINPUT};
            character.copy(event.text.text, sizeof event.text.text - 1);
            tell(event);
            left.remove_prefix(character.size());
        }
    });
    add("answer", [](bool yes) { Seat::answer = yes; });
    add("focus", [=](bool on) {
        tell(window(on ? SDL_WINDOWEVENT_FOCUS_GAINED : SDL_WINDOWEVENT_FOCUS_LOST));
    });
    add("pause", [=](bool on) {
        tell({.type = Uint32(on ? SDL_APP_WILLENTERBACKGROUND : SDL_APP_DIDENTERFOREGROUND)});
    });
    add("low_memory", [=] { tell({.type = SDL_APP_LOWMEMORY}); });
    add("close", [=] { tell({.type = SDL_QUIT}); });
    add("resize", [](int width, int height) { resize(width, height); });
    add("sleep", [](double seconds) { FrameClock::skip(seconds); });
    add("look", [this] { sights_.emplace(); });
    add("seen", [this] {
        // Without a `look` before it, the answer is an empty list. The lines are copied out before
        // the reset ends the watch.
        const std::set<std::string> lines = sights_ ? sights_->lines() : std::set<std::string>();
        sights_.reset();
        return std::vector<std::string>(lines.begin(), lines.end());
    });
    add("picture", [this](std::string name) { picture(name); });
    add("errors", [this] { return std::exchange(errors_, {}); });
    add("finish", [this] {
        finished_ = true;
        // Forgets earlier errors, so that only those logged after this call spoil the result.
        errors_.clear();
    });
    return hand;
}

}  // namespace client
