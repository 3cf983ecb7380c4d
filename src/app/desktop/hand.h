// `Hand`: plays the game in a player's place, as one of the game's own scripts tells it. Its
// touches, keys and words are SDL's events, and go the way of the real ones, also without a window.
//
//     Hand hand({.script = "tour/tour", .number = 3});
//     const int result = desktop.run();
//     return hand.has_finished() ? result : 1;
//
// When the game's scripts are there, and before `start`, that script runs. It gives a function,
// which gets the hand and the number; what that gives is called as each frame begins:
//
//     return function(hand, number)
//         return function() hand.press(640, 360) end
//     end
//
// Nothing else in scripts knows of the hand. These are its functions, with pixels from the lower
// left:
//
//     press(x, y)  move(x, y)  release(x, y)     one finger
//     key("Return", true)                        goes down, or up, by SDL's names
//     type("words")
//     answer(false)                              to all that the system asks the player from now on
//     focus(on)  pause(on)  low_memory()  resize(width, height)  close()     what else may happen
//     sleep(seconds)                             the next frame comes that much later
//     look()  seen()                             what is drawn between the two (`sights.h`)
//     picture("name")                            of the last frame, if there is a folder for them
//     errors()                                   those that were logged since it was asked last
//     finish()                                   all went well; from now on each error is too many
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "app/desktop/every_frame.h"
#include "app/desktop/sdl_input.h"
#include "app/desktop/sights.h"
#include "engine/lua/values.h"

namespace client {

class Hand {
public:
    struct Settings {
        std::string script;
        double number = 0;
        std::string pictures = {};  // a folder; none are written without
        double frame_time = 0;      // from then on, see `FrameClock`; else the clock stays as it is
    };

    explicit Hand(Settings settings);
    ~Hand();
    Hand(const Hand&) = delete;
    Hand& operator=(const Hand&) = delete;

    // The script has said so, and no error was logged since.
    bool has_finished() const { return finished_ && errors_.empty(); }

private:
    void step();
    engine::LuaTable functions();
    void picture(const std::string& name) const;

    const Settings settings_;
    SdlInput input_;
    engine::LuaFunction every_frame_;
    bool plays_ = false, finished_ = false;
    std::optional<Sights> sights_;
    std::vector<std::string> errors_;
    const int listener_;  // to the log
    EveryFrame frames_{[this] { step(); }};
};

}  // namespace client
