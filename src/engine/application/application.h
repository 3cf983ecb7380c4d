// `Application`: what the host tells the running game, and where the game keeps its files.
//
//     Application::low_memory.add([] { drop_caches(); });
//     read_file(Application::folders.persistent + "/settings.json");
//
// The back end (a window, the phone's activity, a test) raises the events while the frame begins;
// listeners are called at once, on the main thread.
#pragma once

#include <string>

#include "engine/application/event.h"
#include "engine/reset.h"

namespace engine {

template <typename T>
class Describe;

class Application {
public:
    static inline Event<bool> paused;   // true when the game goes to the background
    static inline Event<bool> focused;  // true when it gets the player's input
    static inline Event<> low_memory;
    static inline Event<> quitting;

    // Raises `paused`. Both this and `quit` then save the preferences: a phone ends a paused game
    // without a word.
    static void pause(bool to_background);

    // Raises `quitting`, once. The main loop ends with the frame.
    static void quit();
    static bool ending() { return ending_; }
    // Quits, and ends the process before anything else runs. Behind `quit`, or from somebody who
    // listens to `quitting`, all listeners hear once more.
    [[noreturn]] static void exit(int code);

    // Without a slash at the end.
    struct Folders {
        std::string persistent;  // survives updates of the game
        std::string packaged;    // what came with the game; only to be read
        std::string temporary;   // may be emptied while the game isn't running
    };
    static inline Folders folders{".", ".", "."};

    static inline int target_frame_rate = 0;  // 0 for as fast as the screen
    static inline bool screen_may_sleep = true;

    static void describe(Describe<Application>& c);

private:
    static void end();

    static inline bool ending_ = false;
    static const Reset reset_;
};

}  // namespace engine
