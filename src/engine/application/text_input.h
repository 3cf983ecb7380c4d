// What entering text needs of the system, beside the keys and texts of `Input`: its input method,
// its clipboard, and on a phone its keyboard on the screen.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/math.h"

namespace engine {

// The input method is on only while a text field asks for it. The back end follows `wanted_at`.
struct InputMethod {
    // Where its window belongs, in pixels from the bottom left.
    static inline std::optional<Vector2> wanted_at;
};

// The system's once a back end has set both hooks; until then one in memory.
class Clipboard {
public:
    static std::string text();
    static void set_text(const std::string& text);

    static inline std::function<std::string()> read;
    static inline std::function<void(const std::string&)> write;
};

// The phone's application installs one; a desktop has none. It edits one line of text by itself,
// in the default layout and without correcting it. Main thread.
class ScreenKeyboard {
public:
    enum class Status {
        kHidden,  // not up yet, or put away by something else than the player
        kActive,
        kDone,
        kCanceled,
    };

    virtual ~ScreenKeyboard() = default;

    virtual void open(std::string_view text, bool secure) = 0;
    virtual void close() = 0;
    virtual Status status() = 0;  // since the last `open`
    virtual std::string text() = 0;
    virtual void set_text(std::string_view text) = 0;

    bool hides_text = false;  // the next `open` shows no line of its own above the keys

    static ScreenKeyboard* current();  // null without one
    static void install(std::unique_ptr<ScreenKeyboard> keyboard);
};

}  // namespace engine
